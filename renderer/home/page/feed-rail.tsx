import CalendarDays from 'lucide-react/icons/calendar-days';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { memo } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { FeedCalendar } from '../calendar/feed-calendar.tsx';
import type { CalendarLayout } from '../calendar/geometry.ts';
import type { HomeFeedRail, OnHomeAction } from '../records.ts';
import { FeedListeningControl } from './feed-listening-control.tsx';
import styles from './feed-rail.module.css';

export interface FeedRailProps {
  rail: HomeFeedRail;
  onAction: OnHomeAction;
  layout?: CalendarLayout;
}

/** The day's calendar, or the way to what was heard, and the listening control. */
export const FeedRail = memo(({ rail, onAction, layout = 'rail' }: FeedRailProps) => {
  const { calendar, calendarTitle, calendarDetail, hasUnreadRecaps, listening } = rail;
  return (
    <aside className={styles.rail} data-inline={layout !== 'rail' || undefined} data-calendar={calendar ? true : undefined}>
      {calendar ? (
        <FeedCalendar calendar={calendar} layout={layout} onAction={onAction} />
      ) : (
        <button type="button" className={styles.entrance} onClick={() => onAction({ type: 'openCalendar' })}>
          <CalendarDays {...iconStroke(20)} aria-hidden />
          <span className={styles.texts}>
            <span>{calendarTitle}</span>
            {calendarDetail && <span className={styles.detail}>{calendarDetail}</span>}
          </span>
          {hasUnreadRecaps && <span className={styles.unread} />}
          <ChevronRight {...iconStroke(16)} aria-hidden />
        </button>
      )}
      {listening && <FeedListeningControl state={listening} onAction={onAction} />}
    </aside>
  );
});

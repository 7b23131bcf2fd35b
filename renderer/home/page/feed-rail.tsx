import CalendarDays from 'lucide-react/icons/calendar-days';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { memo } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { FeedCalendar } from '../calendar/feed-calendar.tsx';
import type { HomeFeedRail, OnHomeAction } from '../records.ts';
import { FeedListeningControl } from './feed-listening-control.tsx';
import styles from './feed-rail.module.css';

export interface FeedRailProps {
  rail: HomeFeedRail;
  onAction: OnHomeAction;
  /** Above the list, where there is no room beside it. */
  inline?: boolean;
}

/** The day's calendar, or the way to what was heard, and the listening control. */
export const FeedRail = memo(({ rail, onAction, inline = false }: FeedRailProps) => {
  const { calendar, calendarTitle, calendarDetail, hasUnreadRecaps, listening } = rail;
  return (
    <aside className={styles.rail} data-inline={inline || undefined} data-calendar={calendar ? true : undefined}>
      {calendar ? (
        <FeedCalendar calendar={calendar} layout={inline ? 'inline' : 'rail'} onAction={onAction} />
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

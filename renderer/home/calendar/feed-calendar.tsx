import ArrowRight from 'lucide-react/icons/arrow-right';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { type CSSProperties, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { writeDay } from '../../../common/i18n/day-of-month.ts';
import { connectorBrandIcon } from '../../ui/brands/connector-icons.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { DayTitle } from '../../ui/day-title.tsx';
import type { OnHomeAction } from '../records.ts';
import type { BlockMenuProps } from './block-menu.tsx';
import { CalendarEvent } from './calendar-event.tsx';
import styles from './feed-calendar.module.css';
import { type CalendarLayout, GRID_TOP, hourHeight, placeCalendarEvents, RAIL_HOUR } from './geometry.ts';
import type { HomeCalendarCard } from './present-day.ts';

export interface FeedCalendarProps {
  calendar: HomeCalendarCard;
  onAction: OnHomeAction;
  layout?: CalendarLayout;
  documentSide?: BlockMenuProps['documentSide'];
}

/** One day: its meetings, and beside them what was listened to. */
export function FeedCalendar({ calendar, onAction, layout = 'rail', documentSide = 'bottom' }: FeedCalendarProps) {
  const { day, month, columnTitles, notice, allDayTitle, allDayEvents = [], status, recapTitle } = calendar;
  const { t, i18n } = useTranslation();
  const [card, setCard] = useState<HTMLElement | null>(null);
  /** Who presses "Today" on that day wants to come back to the present. */
  const [todayPresses, setTodayPresses] = useState(0);
  const shared = { calendar, onAction, layout, documentSide, card };
  const dayLabel = t('forYou.calendar.dayLabel', { day: writeDay(day, i18n.language), month });
  return (
    <section ref={setCard} className={styles.card} data-layout={layout} aria-label={dayLabel}>
      <header className={styles.heading}>
        <h2>
          <DayTitle day={day} month={month} />
        </h2>
        <IconButton
          label={calendar.previousLabel}
          variant="ghost"
          size="xs"
          shape="circle"
          onClick={() => onAction({ type: 'calendarDay', direction: -1 })}
        >
          <ChevronLeft {...iconStroke(12)} aria-hidden />
        </IconButton>
        <button
          type="button"
          className={styles.today}
          onClick={() => {
            setTodayPresses(todayPresses + 1);
            onAction({ type: 'calendarToday' });
          }}
        >
          {calendar.todayLabel}
        </button>
        <IconButton
          label={calendar.nextLabel}
          variant="ghost"
          size="xs"
          shape="circle"
          onClick={() => onAction({ type: 'calendarDay', direction: 1 })}
        >
          <ChevronRight {...iconStroke(12)} aria-hidden />
        </IconButton>
      </header>
      <div className={styles.columns}>
        {columnTitles.map((title) => (
          <span key={title}>{title}</span>
        ))}
      </div>
      {notice && (
        <p className={styles.notice} role="status">
          {notice}
        </p>
      )}
      {allDayEvents.length > 0 && (
        <div className={styles.allDay}>
          <span>{allDayTitle}</span>
          <div>
            {allDayEvents.map((block) => (
              <CalendarEvent key={block.id} {...shared} block={block} allDay />
            ))}
          </div>
        </div>
      )}
      {status ? (
        <div className={styles.status} role={status.kind === 'failed' ? 'alert' : 'status'}>
          {status.message}
          {status.kind === 'failed' && (
            <Button size="compact" shape="pill" onClick={() => onAction({ type: 'retryCalendar' })}>
              {status.retryLabel}
            </Button>
          )}
        </div>
      ) : (
        <Hours {...shared} todayPresses={todayPresses} />
      )}
      <button type="button" className={styles.recaps} onClick={() => onAction({ type: 'openCalendar' })}>
        {recapTitle}
        <ArrowRight {...iconStroke(14)} aria-hidden />
      </button>
    </section>
  );
}

const COLUMNS = [0, 1] as const;

interface HoursProps extends Required<FeedCalendarProps> {
  card: HTMLElement | null;
  todayPresses: number;
}

function Hours({ todayPresses, ...shared }: HoursProps) {
  const { calendar, layout } = shared;
  const { day, month, hours, events, nowOffset, initialOffset = 0, connect } = calendar;
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const placements = useMemo(() => placeCalendarEvents(events, layout), [events, layout]);
  const height = hourHeight(layout);
  const scale = height / RAIL_HOUR;
  const now = nowOffset === null ? null : GRID_TOP + (nowOffset - GRID_TOP) * scale;

  const isToday = now !== null;
  /** Where the hours were put last: whoever has scrolled away from there stays where they are. */
  const putAt = useRef<number>(undefined);
  const showBeginning = useEffectEvent((hours: HTMLElement) => {
    hours.scrollTop = now === null ? initialOffset * scale : Math.max(0, now - hours.clientHeight / 3);
    putAt.current = hours.scrollTop;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these begins anew
  useLayoutEffect(() => {
    if (viewport) showBeginning(viewport);
  }, [viewport, day, month, initialOffset, isToday, scale, todayPresses]);
  useEffect(() => {
    if (!viewport || !globalThis.ResizeObserver) return;
    // A lower window would leave the present below the edge.
    const observer = new ResizeObserver(() => viewport.scrollTop === putAt.current && showBeginning(viewport));
    observer.observe(viewport);
    return () => observer.disconnect();
  }, [viewport]);

  return (
    <div className={styles.body} data-unconnected={connect ? true : undefined}>
      <div ref={setViewport} className={styles.hours}>
        <div
          className={styles.timeline}
          style={{ height: (hours.length - 1) * height + 2 * GRID_TOP, '--hour': `${height}px` } as CSSProperties}
        >
          {hours.map(({ time, period }, hour) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: an hour is its place
            <div key={hour} className={styles.hour} style={{ top: hour * height }} aria-hidden>
              <span>
                {time} {period}
              </span>
            </div>
          ))}
          <div className={styles.blocks}>
            {COLUMNS.map((column) => (
              <div key={column} className={styles.column}>
                {events
                  .filter((block) => block.column === column)
                  .map((block) => (
                    <CalendarEvent key={block.id} {...shared} block={block} placement={placements.get(block.id)} hours={viewport} />
                  ))}
              </div>
            ))}
          </div>
          {now !== null && <div className={styles.now} style={{ top: now - 2.5 }} />}
        </div>
      </div>
      {connect && <ConnectCalendar connect={connect} onAction={shared.onAction} />}
    </div>
  );
}

function ConnectCalendar({ connect, onAction }: { connect: NonNullable<HomeCalendarCard['connect']>; onAction: OnHomeAction }) {
  const { icons = [], message, actionTitle } = connect;
  const [broken, setBroken] = useState<readonly string[]>([]);
  return (
    <div className={styles.connect}>
      <div className={styles.icons}>
        {icons
          .filter(({ id }) => !broken.includes(id))
          .map(({ id, imageUrl }) => {
            const Glyph = connectorBrandIcon(id);
            if (!imageUrl && Glyph) return <Glyph key={id} />;
            return <img key={id} src={imageUrl} alt="" onError={() => setBroken((others) => [...others, id])} />;
          })}
      </div>
      <p>{message}</p>
      <Button variant="primary" size="compact" shape="pill" onClick={() => onAction({ type: 'connectCalendar' })}>
        {actionTitle}
      </Button>
    </div>
  );
}

import AudioLines from 'lucide-react/icons/audio-lines';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import CircleAlert from 'lucide-react/icons/circle-alert';
import FileText from 'lucide-react/icons/file-text';
import { type CSSProperties, Fragment, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { DayTitle } from '../ui/day-title.tsx';
import { useScrollEdgeFade } from '../ui/surfaces/scroll-edge-fade.ts';
import { SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import styles from './agenda-card.module.css';
import type { AgendaDayModel, AgendaEvent } from './agenda-day.ts';
import {
  type CalendarFile,
  type CalendarFileActions,
  calendarFiles,
  fileLayout,
  markFilesOverflow,
  markScrollableEdges,
  restingSlot,
  rowLayout,
} from './calendar-files.ts';
import { FileTooltip, type FileTooltipState, useFileTooltip } from './file-tooltip.tsx';
import { CalendarPicture, FileSheet } from './sheet.tsx';
import { useAgendaScroll } from './use-agenda-scroll.ts';

export interface ForYouCalendarCardProps extends CalendarFileActions {
  day: AgendaDayModel;
  loading?: boolean;
  failed?: boolean;
  /** A later read has failed: what is shown may be old. */
  refreshFailed?: boolean;
  isToday?: boolean;
  retrying?: boolean;
  onRetry?: (() => void) | undefined;
  onToday?: (() => void) | undefined;
  onPreviousDay?: (() => void) | undefined;
  onNextDay?: (() => void) | undefined;
}

/** The meetings of a day, each with its preparation and its recaps. */
export function ForYouCalendarCard(props: ForYouCalendarCardProps) {
  const { day, loading = false, failed = false, refreshFailed = false, isToday = true, retrying = false, onRetry } = props;
  const { t } = useTranslation();
  const { events, calendarStatus, date } = day;
  const { ref: list, edges, onScroll: followEdges } = useScrollEdgeFade(day);
  const { noteScroll, reset } = useAgendaScroll({ list, day, isToday, isPending: loading || failed, onMoved: followEdges });
  const [, setTodayPresses] = useState(0);
  const tooltip = useFileTooltip();
  const { hide } = tooltip;
  // biome-ignore lint/correctness/useExhaustiveDependencies: its file has gone with the day
  useEffect(hide, [hide, date]);

  const hasSyncProblem = calendarStatus !== 'ok';
  const isEmpty = !loading && !failed && events.length === 0;
  const isIllustrated = !loading && (failed || (isEmpty && !hasSyncProblem));
  const { onToday, onPreviousDay, onNextDay } = props;
  return (
    <section className={styles.card} aria-label={t('forYou.calendar.title')}>
      <header className={styles.heading}>
        <h2>
          <DayTitle day={day.day} month={day.month} />
        </h2>
        {onPreviousDay && onNextDay && (
          <>
            <IconButton label={t('forYou.calendar.previousDay')} variant="ghost" size="xs" shape="circle" onClick={onPreviousDay}>
              <ChevronLeft {...iconStroke(14)} aria-hidden />
            </IconButton>
            <button
              type="button"
              className={styles.today}
              onClick={() => {
                reset();
                setTodayPresses((presses) => presses + 1);
                onToday?.();
              }}
            >
              {t('common.today')}
            </button>
            <IconButton label={t('forYou.calendar.nextDay')} variant="ghost" size="xs" shape="circle" onClick={onNextDay}>
              <ChevronRight {...iconStroke(14)} aria-hidden />
            </IconButton>
          </>
        )}
      </header>
      {!loading && (hasSyncProblem || refreshFailed) && (
        <div className={styles.warning} role="status">
          <span>{t(hasSyncProblem ? 'forYou.calendar.syncFailed' : 'forYou.calendar.unavailable')}</span>
          {onRetry && (
            <button type="button" disabled={retrying} onClick={onRetry}>
              {t(retrying ? 'forYou.calendar.syncing' : 'common.retry')}
            </button>
          )}
        </div>
      )}
      <div
        ref={list}
        className={styles.list}
        data-fade-top={edges.top || undefined}
        data-fade-bottom={edges.bottom || undefined}
        data-illustrated-state={isIllustrated || undefined}
        onScroll={() => {
          noteScroll();
          followEdges();
          hide();
        }}
      >
        {loading && [0, 1, 2].map((row) => <LoadingRow key={row} />)}
        {!loading && failed && <CalendarState message={t('forYou.calendar.unavailable')} onRetry={onRetry} />}
        {!loading && !failed && events.map((event, index) => <Event key={event.id} {...props} {...{ event, index, tooltip }} />)}
        {isEmpty && !hasSyncProblem && (
          <CalendarState message={t(isToday ? 'forYou.calendar.noEvents' : 'forYou.calendar.noEventsOnDay')} />
        )}
      </div>
      <FileTooltip tooltip={tooltip} />
    </section>
  );
}

const LoadingRow = () => (
  <div className={styles.event} data-loading aria-hidden>
    <span className={styles.indicator} />
    <div className={styles.text}>
      <SkeletonLine width="62%" height={20} />
      <SkeletonLine width="42%" height={18} />
    </div>
  </div>
);

function CalendarState({ message, onRetry }: { message: string; onRetry?: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <div className={styles.state} role="status">
      <CalendarPicture />
      <p>{message}</p>
      {onRetry && (
        <Button size="compact" shape="pill" onClick={onRetry}>
          {t('common.retry')}
        </Button>
      )}
    </div>
  );
}

interface NowLineProps {
  slot: 'first' | 'between' | 'during';
  progress?: number;
}

const NowLine = ({ slot, progress = 0 }: NowLineProps) => (
  <span
    className={styles.now}
    data-calendar-now-line={slot}
    style={slot === 'during' ? { top: `${Math.min(1, Math.max(0, progress)) * 100}%` } : undefined}
    aria-hidden
  />
);

interface EventProps extends ForYouCalendarCardProps {
  event: AgendaEvent;
  index: number;
  tooltip: FileTooltipState;
}

function Event({ event, index, tooltip, day: { nowLineSlot, nowLineProgress }, ...actions }: EventProps) {
  const { t } = useTranslation();
  const { id, title, isStandalone, canPrepare, prepResourceId, prepPending, prepFailure, recaps, recapping } = event;
  const { onPrepare } = actions;
  const files = calendarFiles(event, actions);
  const isAtLine = nowLineSlot === index;
  const offersPreparation = !prepResourceId && !prepPending && !prepFailure && canPrepare && onPrepare;
  const markOverflow = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    if (files.length > 0) markFilesOverflow(currentTarget, files.length);
  };
  return (
    <Fragment>
      {isAtLine && nowLineProgress === undefined && (
        <div className={styles.slot} data-slot={index === 0 ? 'first' : 'between'}>
          <NowLine slot={index === 0 ? 'first' : 'between'} />
        </div>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only measures whether its files have room */}
      <div
        className={styles.event}
        data-calendar-event-id={id}
        data-recap-pending={recapping || recaps.some(({ status }) => status === 'processing') || undefined}
        data-listening-only={isStandalone || undefined}
        data-can-prepare={offersPreparation ? true : undefined}
        data-has-files={files.length > 0 || undefined}
        data-over={(nowLineSlot !== null && index < nowLineSlot) || undefined}
        style={files.length > 0 ? rowLayout(files) : undefined}
        onPointerEnter={markOverflow}
        onFocus={markOverflow}
      >
        {isAtLine && nowLineProgress !== undefined && <NowLine slot="during" progress={nowLineProgress} />}
        <span className={styles.indicator} aria-hidden />
        <div className={styles.text}>
          <h3>{title}</h3>
          <EventDetail event={event} />
          {offersPreparation && (
            <Button
              size="compact"
              shape="pill"
              className={styles.prepare}
              aria-label={t('forYou.calendar.prepareMeeting', { title })}
              onClick={() => onPrepare(id)}
            >
              {t('forYou.calendar.prepare')}
            </Button>
          )}
        </div>
        {files.length > 0 && <Files files={files} tooltip={tooltip} />}
      </div>
    </Fragment>
  );
}

function EventDetail({ event: { timeLabel, recapping, inProgress, startsSoon, countdownMinutes } }: { event: AgendaEvent }) {
  const { t } = useTranslation();
  const state = recapping
    ? t('forYou.calendar.recapping')
    : inProgress
      ? t('forYou.calendar.inProgress')
      : startsSoon
        ? t('forYou.calendar.startingSoon')
        : countdownMinutes !== null && t('forYou.calendar.inMinutes', { count: countdownMinutes });
  return (
    <p>
      {timeLabel}
      {state && (
        <>
          <span className={styles.separator} aria-hidden>
            ·
          </span>
          <span className={styles.stateLabel}>{state}</span>
        </>
      )}
    </p>
  );
}

function Files({ files, tooltip }: { files: readonly CalendarFile[]; tooltip: FileTooltipState }) {
  const { schedule, hide, dismissSoon } = tooltip;
  return (
    <div
      className={styles.files}
      onScroll={({ currentTarget }) => {
        markScrollableEdges(currentTarget);
        hide();
      }}
      onTransitionEnd={({ currentTarget }) => markScrollableEdges(currentTarget)}
    >
      <div className={styles.track}>
        {files.map((file, index) => (
          <button
            key={file.key}
            type="button"
            className={styles.file}
            style={fileLayout(files, index)}
            data-kind={file.kind}
            data-deep={restingSlot(files, index) === undefined || undefined}
            aria-label={file.ariaLabel}
            aria-disabled={!file.onOpen || undefined}
            onClick={() => {
              hide();
              file.onOpen?.();
            }}
            onPointerEnter={({ currentTarget }) => schedule(currentTarget, file)}
            onFocus={({ currentTarget }) => schedule(currentTarget, file)}
            onPointerLeave={dismissSoon}
            onBlur={dismissSoon}
            onKeyDown={({ key }) => key === 'Escape' && hide()}
          >
            <FileSheet hollow={Boolean(file.failure)} />
            <FileFace file={file} />
          </button>
        ))}
        <span className={styles.end} aria-hidden />
      </div>
    </div>
  );
}

function FileFace({ file: { kind, failure } }: { file: CalendarFile }) {
  if (kind === 'pending' || kind === 'recapPending') return <Spinner size={12} className={styles.working} />;
  const Icon = failure ? CircleAlert : kind === 'recap' ? AudioLines : FileText;
  return (
    <span className={styles.face} aria-hidden>
      {[100, 84, 58].map((width) => (
        <span key={width} style={{ width: `${width}%` } as CSSProperties} />
      ))}
      <Icon {...iconStroke(12)} />
    </span>
  );
}

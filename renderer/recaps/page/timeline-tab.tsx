import ChevronUp from 'lucide-react/icons/chevron-up';
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { FocusState } from '../../listening/focus-state.tsx';
import { ListeningTimelineEntries, type TimelineRowActions } from '../../timeline/timeline-entries.tsx';
import { useTimelineFeedback } from '../../timeline/timeline-feedback.ts';
import type { TimelineRow } from '../../timeline/timeline-rows.ts';
import type { TimelineVM } from '../../timeline/use-listening-timeline.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { formatClock } from '../../ui/dates.ts';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { RecapTimelineEnd } from '../recap-timeline.ts';
import styles from './timeline-tab.module.css';

/** The row at which the timeline is to begin. */
export interface TimelineLocation {
  /** Undefined for the start. */
  readonly seq: number | undefined;
  readonly onSettled: () => void;
}

export interface RecapTimelineProps extends Omit<TimelineRowActions, 'onReply'> {
  timeline: TimelineVM;
  end: RecapTimelineEnd | null;
  ownerChatId: number;
  onRetry: () => void;
  onLoadOlder: () => void;
  location?: TimelineLocation | undefined;
}

/** What happened during the listening, from its beginning on, and what came after its end. */
export function RecapTimeline({ timeline, end, ownerChatId, onRetry, onLoadOlder, location, ...openers }: RecapTimelineProps) {
  const { t } = useTranslation();
  const { status, rows, loadingOlder, canLoadOlder } = timeline;
  const feedback = useTimelineFeedback(rows, ownerChatId);
  const section = useRef<HTMLElement>(null);
  const isSettled = status !== 'loading' && status !== 'error' && !loadingOlder;
  useEffect(() => {
    if (!location || !isSettled) return;
    section.current?.querySelector(`[data-timeline-seq="${location.seq}"]`)?.scrollIntoView({ block: 'center' });
    location.onSettled();
  }, [location, isSettled]);
  if (status === 'loading') return <TimelineSkeleton />;
  if (status === 'error') return <FocusState message={t('listening.workspace.timelineFailed')} onRetry={onRetry} />;
  if (status === 'empty') return <FocusState message={t('listening.workspace.timelineEmpty')} />;

  const { before, after } = splitAtEnd(rows, end);
  const entries = (rowsOfPart: readonly TimelineRow[]) => (
    <ListeningTimelineEntries rows={rowsOfPart} feedback={feedback} timelineRows={rows} ownerChatId={ownerChatId} {...openers} />
  );
  return (
    <section ref={section} className={styles.timeline} aria-label={t('listening.workspace.timeline')} data-text-selectable="true">
      {loadingOlder && rows.length > 0 && (
        <p className={styles.loadingOlder}>
          <Spinner size={12} />
          {t('listening.workspace.loadingOlder')}
        </p>
      )}
      {canLoadOlder && (
        <Button size="compact" className={styles.loadOlder} onClick={onLoadOlder}>
          <ChevronUp {...iconStroke(14)} aria-hidden />
          {t('common.loadMore')}
        </Button>
      )}
      {entries(before)}
      {end && rows.length > 0 && <TimelineEnd {...end} />}
      {entries(after)}
    </section>
  );
}

/** The end is known to the second, and what came within that second belongs to the listening. A chapter counts by its beginning. */
export function splitAtEnd(rows: readonly TimelineRow[], end: RecapTimelineEnd | null) {
  const lastMs = end ? end.endMs + 999 : Number.POSITIVE_INFINITY;
  const isBefore = (row: TimelineRow) => ((row.kind === 'chapter' && row.startedAt) || row.createdAt) <= lastMs;
  return { before: rows.filter(isBefore), after: rows.filter((row) => !isBefore(row)) };
}

function TimelineEnd({ kind, endMs }: RecapTimelineEnd) {
  const { t } = useTranslation();
  const end = new Date(endMs);
  return (
    <p className={styles.end} data-recap-timeline-end={kind}>
      {t(kind === 'session' ? 'recap.timeline.endSession' : 'recap.timeline.endEpisode')}
      <time dateTime={end.toISOString()}>{formatClock(end)}</time>
    </p>
  );
}

const TimelineSkeleton = () => (
  <div className={styles.skeleton} aria-busy>
    <SkeletonRow width="88%" />
    <SkeletonRow width="72%" />
    <SkeletonRow width="88%" />
    <SkeletonRow width="72%" />
  </div>
);

const SkeletonRow = ({ width }: { width: string }) => (
  <SkeletonStack
    lines={[
      { width: '28%', height: 12 },
      { width, height: 14 },
    ]}
  />
);

import type { ParseKeys } from 'i18next';
import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import Circle from 'lucide-react/icons/circle';
import Lightbulb from 'lucide-react/icons/lightbulb';
import ListChecks from 'lucide-react/icons/list-checks';
import Sparkle from 'lucide-react/icons/sparkle';
import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ScrollToBottomButton, useScrollToBottomPresence } from '../../chat/feed/scroll-buttons.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { formatClock } from '../../ui/dates.ts';
import { useScrollPinnedToBottom } from '../../ui/scroll-pin.ts';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { FocusState } from '../focus-state.tsx';
import styles from './focus-timeline.module.css';
import type { TimelineRow } from './timeline-rows.ts';
import type { TimelineVM } from './use-listening-timeline.ts';

export interface ListeningFocusTimelineProps {
  timeline: TimelineVM;
  /** More may come. */
  live: boolean;
  onRetry: () => void;
}

/** What a listening has brought forth, the newest last. It follows what comes, unless the user reads further up. */
export const ListeningFocusTimeline = memo(({ timeline, live, onRetry }: ListeningFocusTimelineProps) => {
  const { t } = useTranslation();
  const { status, rows } = timeline;
  const contentKey = rows.map((row) => `${row.id}:${textOf(row).length}:${isPending(row)}`).join('|');
  const { scrollerRef, onScroll, awayFromLiveEdge, scrollToBottom } = useScrollPinnedToBottom({ contentKey, preserveOnResize: true });
  const presence = useScrollToBottomPresence(awayFromLiveEdge);

  return (
    <section className={styles.timeline} aria-label={t('listening.workspace.timeline')}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it */}
      <div ref={scrollerRef} className={styles.scroller} tabIndex={0} data-text-selectable="true" aria-live="polite" onScroll={onScroll}>
        <div className={styles.rows}>{content()}</div>
      </div>
      <ScrollToBottomButton
        presence={presence}
        className={styles.toLatest ?? ''}
        label={t('listening.workspace.scrollToLatest')}
        onClick={scrollToBottom}
      />
    </section>
  );

  function content(): ReactNode {
    if (status === 'error') return <FocusState message={t('listening.workspace.timelineFailed')} onRetry={onRetry} />;
    if (rows.length > 0) return rows.map((row) => <Row key={row.id} row={row} />);
    if (status === 'loading') return <TimelineSkeleton />;
    return <FocusState message={t(live ? 'listening.workspace.timelineListening' : 'listening.workspace.timelineEmpty')} />;
  }
});

const MARKS = {
  listening_message: Lightbulb,
  chapter: Circle,
  capture: BookmarkPlus,
  task: ListChecks,
  todo: ListChecks,
};

const KIND_KEYS: Readonly<Record<string, ParseKeys>> = {
  listening_message: 'listening.workspace.insight',
  chapter: 'listening.workspace.chapter',
  capture: 'listening.workspace.quickCapture',
  recap: 'listening.artifacts.recapSoFar',
  task: 'listening.workspace.actionSpotter',
  todo: 'listening.workspace.actionSpotter',
};

const isPending = (row: TimelineRow) => row.kind === 'capture' && row.capture.pending;

function textOf(row: TimelineRow): string {
  if (row.kind === 'listening_message') return row.text || row.statusLine || row.outputTitle || row.title;
  if (row.kind === 'chapter') return row.chapterTitle || row.title;
  if (row.kind === 'recap') return row.recap.title || row.title;
  return (row.kind === 'capture' && (row.capture.excerpt || row.capture.title)) || row.title;
}

const Row = memo(({ row }: { row: TimelineRow }) => {
  const { t } = useTranslation();
  const { kind, createdAt } = row;
  const kindKey = KIND_KEYS[kind];
  const text = textOf(row);
  const Mark = MARKS[kind as keyof typeof MARKS] ?? Sparkle;
  return (
    <article className={styles.row} data-kind={kind} aria-busy={isPending(row) || undefined}>
      <Mark {...iconStroke(16)} aria-hidden />
      <p className={styles.source}>
        {kindKey && <span>{t(kindKey)}</span>}
        <time>{formatClock(new Date(createdAt))}</time>
      </p>
      {text && <p className={styles.text}>{text}</p>}
      {!text && isPending(row) && <SkeletonLine width="60%" height={22} />}
    </article>
  );
});

const SKELETON_WIDTHS = ['88%', '72%', '88%'];

const TimelineSkeleton = () => (
  <div className={styles.skeleton} aria-busy>
    {SKELETON_WIDTHS.map((width, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name
      <SkeletonStack key={index} lines={[{ width: '28%' }, { width }]} />
    ))}
  </div>
);

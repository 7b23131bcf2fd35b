/*
 * Works out the state of a listening's timeline view: which rows stand, whether placeholders,
 * ghost or header apply, and when older rows are to be loaded. The rows come filtered from the
 * timeline prop, and much of the rest follows from them. Their ids and size keys form the content
 * key for the pinning to the bottom, while their number and the scroll position decide on loading
 * older ones.
 */
import { memo, type ReactNode, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ScrollToBottomButton, useScrollToBottomPresence } from '../../chat/feed/scroll-buttons.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { useFloatingPanelDismiss } from '../../ui/panels/use-floating-panel-dismiss.ts';
import { useScrollPinnedToBottom } from '../../ui/scroll-pin.ts';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { usePresence } from '../../ui/transitions/presence.ts';
import { useTimelineDockAnchor } from './dock-anchor.ts';
import styles from './focus-timeline.module.css';
import { ListeningTimelineHeader, ListeningTimelineIntro } from './intro.tsx';
import { HEADER_MARK_SIZE, INTRO_MARK_SIZE, ListeningRoutineMarks } from './routine-marks.tsx';
import { listeningRoutinesActive, PENDING_ROUTINES, type RoutineRoster } from './routine-roster.ts';
import { placeholderRows, stoppedTimelineRows, timelineRowSizeKey, visibleTimelineRows } from './row-filters.ts';
import { ListeningTimelineEntries, type TimelineRowActions } from './timeline-entries.tsx';
import { useTimelineFeedback } from './timeline-feedback.ts';
import type { TimelineMessageRow } from './timeline-rows.ts';
import { TimelineState } from './timeline-state.tsx';
import { useArrivedRowKeys } from './use-arrived-row-keys.ts';
import { useAutoLoadOlderTimeline } from './use-auto-load-older.ts';
import type { TimelineVM } from './use-listening-timeline.ts';
import { TimelineWorkingLine } from './working-line.tsx';

export interface ListeningFocusTimelineProps extends TimelineRowActions {
  timeline: TimelineVM;
  /** The chat of the listening. */
  ownerChatId: number | null;
  /** More may come. */
  live: boolean;
  /** "floating": in the small window, without anything about routines. */
  presentation?: 'workspace' | 'floating';
  routines?: RoutineRoster;
  /** What the user has opened from the routines' marks. */
  dockPanel?: { readonly kind: 'chat' | 'list'; readonly content: ReactNode } | undefined;
  onRetry: () => void;
  onLoadOlder: () => void;
}

/** Whoever scrolls up to here wants to see more. */
const LOAD_OLDER_ZONE_PX = 200;
/** So few may not fill the view, in which case nobody could scroll. */
const FEW_ROWS = 10;
/** Menus and dialogs that belong to the panel, but stand elsewhere in the page. */
const DOCK_PANEL_PORTALS = '[role="menu"], [role="dialog"], [role="alertdialog"], [role="listbox"]';
/**
 * One shared array, so that the placeholders keep their identity as long as nothing is live.
 */
const NO_PLACEHOLDERS: readonly TimelineMessageRow[] = [];

/** What a listening has brought forth, the newest last. It follows what comes, unless the user reads further up. */
export const ListeningFocusTimeline = memo((props: ListeningFocusTimelineProps) => {
  const { timeline, ownerChatId, live, presentation = 'workspace', routines: roster = PENDING_ROUTINES, dockPanel } = props;
  const { onRetry, onLoadOlder, onReply, onOpenSidekick, onOpenCapture, onOpenRecap } = props;
  const { status, olderBeforeSeq, loadingOlder, canLoadOlder } = timeline;
  const { t } = useTranslation();
  const isWorkspace = presentation === 'workspace';

  // Placeholders are derived from the visible rows, before stoppedTimelineRows has worked on them.
  // Both lists stay the same arrays until the rows or live change.
  const { rows, placeholders } = useMemo(() => {
    const visible = visibleTimelineRows(timeline.rows);
    return { rows: stoppedTimelineRows(visible), placeholders: live ? placeholderRows(visible) : NO_PLACEHOLDERS };
  }, [timeline.rows, live]);
  const hasOutput = rows.length > 0;
  const hasLiveFeed = live && (hasOutput || placeholders.length > 0);
  // With no rows yet, this holds in the workspace for loading, ready and empty alike, but an error
  // ends it.
  const showGhost = live && isWorkspace && !hasOutput && status !== 'error';
  const isAnyoneListening = listeningRoutinesActive(roster).length > 0;
  const showHeader = live && isWorkspace && hasOutput && isAnyoneListening;

  // Two rows a and b in a live feed give true|a:…|b:…, so a row that is added, removed, moved or
  // given another size key changes the string, and so does the start or end of the live feed.
  const contentKey = `${hasLiveFeed}|${rows.map((row) => `${row.id}:${timelineRowSizeKey(row)}`).join('|')}`;
  const { scrollerRef, onScroll, awayFromLiveEdge, scrollToBottom } = useScrollPinnedToBottom({ contentKey, preserveOnResize: true });
  const toLatest = useScrollToBottomPresence(awayFromLiveEdge);
  const isInTopZone = useRef(false);
  const scroll = () => {
    onScroll();
    const isIn = (scrollerRef.current?.scrollTop ?? 0) < LOAD_OLDER_ZONE_PX;
    // Loads on entering the zone, not at each scroll event within it: moving from 250 to 150
    // pixels calls onLoadOlder, moving on to 100 does not. The user must leave the zone before it
    // can fire again.
    if (isIn && !isInTopZone.current && hasOutput && canLoadOlder) onLoadOlder();
    isInTopZone.current = isIn;
  };
  // Nine rows still count as unfilled, ten do not. No rows at all count only while the ghost
  // shows.
  const isUnfilled = showGhost || (hasOutput && rows.length < FEW_ROWS);
  const isStalled = useAutoLoadOlderTimeline(isUnfilled && canLoadOlder, olderBeforeSeq, onLoadOlder);

  const hasArrived = useArrivedRowKeys(
    useMemo(() => rows.map(({ id }) => id), [rows]),
    live && status !== 'loading',
  );
  // Outside the workspace the feedback gets null in place of the chat.
  const feedback = useTimelineFeedback(rows, isWorkspace ? ownerChatId : null);

  const section = useRef<HTMLElement>(null);
  const intro = usePresence(showGhost, 'listeningIntro');
  // True while the intro is still mounted although the ghost is no longer wanted, for instance
  // once the first row has come.
  const isRevealing = intro.mounted && !showGhost;

  return (
    <section
      ref={section}
      className={styles.timeline}
      aria-label={t('listening.workspace.timeline')}
      data-listening-focus="timeline"
      data-presentation={presentation}
      data-header={showHeader || undefined}
    >
      <Routines />
    </section>
  );
});

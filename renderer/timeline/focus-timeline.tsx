import { type CSSProperties, memo, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ScrollToBottomButton, useScrollToBottomPresence } from '../chat/feed/scroll-buttons.tsx';
import { FocusState } from '../listening/focus-state.tsx';
import { Spinner } from '../ui/controls/spinner.tsx';
import { useFloatingPanelDismiss } from '../ui/panels/use-floating-panel-dismiss.ts';
import { useScrollPinnedToBottom } from '../ui/scroll-pin.ts';
import { SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { usePresence } from '../ui/transitions/presence.ts';
import { useTimelineDockAnchor } from './dock-anchor.ts';
import styles from './focus-timeline.module.css';
import { ListeningTimelineHeader, ListeningTimelineIntro } from './intro.tsx';
import { HEADER_MARK_SIZE, INTRO_MARK_SIZE, ListeningRoutineMarks } from './routine-marks.tsx';
import { listeningRoutinesActive, PENDING_ROUTINES, type RoutineRoster } from './routine-roster.ts';
import { placeholderRows, stoppedTimelineRows, timelineRowSizeKey, visibleTimelineRows } from './row-filters.ts';
import { ListeningTimelineEntries, type TimelineRowActions } from './timeline-entries.tsx';
import { useTimelineFeedback } from './timeline-feedback.ts';
import type { TimelineMessageRow } from './timeline-rows.ts';
import { useArrivedRowKeys } from './use-arrived-rows.ts';
import { useAutoLoadOlderTimeline } from './use-auto-load-older.ts';
import type { TimelineVM } from './use-listening-timeline.ts';
import { useSteadyRows } from './use-steady-rows.ts';
import { TimelineWorkingLine } from './working-line.tsx';

export interface ListeningFocusTimelineProps extends TimelineRowActions {
  timeline: TimelineVM;
  /** The chat of the listening. */
  ownerChatId: number | null;
  /** The listening goes on, so more rows may come. */
  live: boolean;
  /** "floating": in the small window, without anything about routines. */
  presentation?: 'workspace' | 'floating';
  routines?: RoutineRoster;
  /** What the user has opened from the routines' marks. */
  dockPanel?: { readonly kind: 'chat' | 'list'; readonly content: ReactNode } | undefined;
  onRetry: () => void;
  onLoadOlder: () => void;
}

/** Older rows load when the user has scrolled this close to the oldest one. */
const LOAD_OLDER_ZONE_PX = 200;
/** Fewer rows may not fill the view, which then can't be scrolled: older ones load by themselves. */
const FEW_ROWS = 10;
/** Menus and dialogs that belong to the panel, but stand elsewhere in the page. */
const DOCK_PANEL_PORTALS = '[role="menu"], [role="dialog"], [role="alertdialog"], [role="listbox"]';
/** Between the marks and what they open. */
const DOCK_PANEL_GAP = 8;
const NO_PLACEHOLDERS: readonly TimelineMessageRow[] = [];

/** What a listening has brought forth, the newest last. It follows what comes, unless the user reads further up. */
export const ListeningFocusTimeline = memo((props: ListeningFocusTimelineProps) => {
  const { timeline, ownerChatId, live, presentation = 'workspace', routines: roster = PENDING_ROUTINES, dockPanel } = props;
  const { onRetry, onLoadOlder, onReply, onOpenSidekick, onOpenCapture, onOpenRecap } = props;
  const { status, olderBeforeSeq, loadingOlder, canLoadOlder } = timeline;
  const { t } = useTranslation();
  const isWorkspace = presentation === 'workspace';

  const { rows: steadyRows, ...aim } = useSteadyRows(timeline.rows);
  const { rows, placeholders } = useMemo(() => {
    const visible = visibleTimelineRows(steadyRows);
    return { rows: stoppedTimelineRows(visible), placeholders: live ? placeholderRows(visible) : NO_PLACEHOLDERS };
  }, [steadyRows, live]);
  const hasOutput = rows.length > 0;
  const hasLiveFeed = live && (hasOutput || placeholders.length > 0);
  const showGhost = live && isWorkspace && !hasOutput && status !== 'error';
  const isAnyoneListening = listeningRoutinesActive(roster).length > 0;
  const showHeader = live && isWorkspace && hasOutput && isAnyoneListening;

  const contentKey = `${hasLiveFeed}|${rows.map((row) => `${row.id}:${timelineRowSizeKey(row)}`).join('|')}`;
  const { scrollerRef, onScroll, awayFromLiveEdge, scrollToBottom } = useScrollPinnedToBottom({ contentKey, preserveOnResize: true });
  const toLatest = useScrollToBottomPresence(awayFromLiveEdge);
  const isInTopZone = useRef(false);
  const scroll = () => {
    onScroll();
    const isIn = (scrollerRef.current?.scrollTop ?? 0) < LOAD_OLDER_ZONE_PX;
    if (isIn && !isInTopZone.current && hasOutput && canLoadOlder) onLoadOlder();
    isInTopZone.current = isIn;
  };
  const isUnfilled = showGhost || (hasOutput && rows.length < FEW_ROWS);
  const isStalled = useAutoLoadOlderTimeline(isUnfilled && canLoadOlder, olderBeforeSeq, onLoadOlder);

  const hasArrived = useArrivedRowKeys(
    useMemo(() => rows.map(({ id }) => id), [rows]),
    live && status !== 'loading',
  );
  const feedback = useTimelineFeedback(rows, isWorkspace ? ownerChatId : null);

  const section = useRef<HTMLElement>(null);
  const intro = usePresence(showGhost, 'listeningIntro');
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  const anchor = useTimelineDockAnchor(section, slot);
  const markSize = showHeader ? HEADER_MARK_SIZE : INTRO_MARK_SIZE;
  const { headings, panel } = useDockPanelDismiss(dockPanel !== undefined, roster.onCloseDockPanel);

  return (
    <section
      ref={section}
      className={styles.timeline}
      aria-label={t('listening.workspace.timeline')}
      data-listening-focus="timeline"
      data-presentation={presentation}
      data-header={showHeader || undefined}
    >
      <div ref={headings} className={styles.headings}>
        {intro.mounted && (
          <ListeningTimelineIntro
            roster={roster}
            presence={showGhost ? intro.state : 'leaving'}
            onTransitionEnd={intro.onTransitionEnd}
            dockSlotRef={showGhost ? setSlot : null}
            dockWidth={anchor?.width}
          />
        )}
        {showHeader && <ListeningTimelineHeader paused={roster.paused} dockSlotRef={setSlot} />}
        {anchor && (showGhost || showHeader) && isAnyoneListening && (
          <div className={styles.dock} style={{ left: anchor.left, top: anchor.top }}>
            <ListeningRoutineMarks
              roster={roster}
              size={markSize}
              maxWidth={anchor.width}
              // While the rows take the intro's place, the marks fly up.
              moving={intro.mounted && !showGhost}
            />
          </div>
        )}
      </div>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll it */}
      <div ref={scrollerRef} className={styles.scroller} tabIndex={0} data-text-selectable="true" aria-live="polite" onScroll={scroll}>
        <div className={styles.rows} {...aim}>
          {content()}
        </div>
      </div>
      <ScrollToBottomButton
        presence={toLatest}
        className={styles.toLatest ?? ''}
        label={t('listening.workspace.scrollToLatest')}
        onClick={scrollToBottom}
      />
      {dockPanel && (
        <div
          ref={panel}
          key={dockPanel.kind}
          className={styles.dockPanel}
          data-surface
          data-panel={dockPanel.kind}
          style={{ '--dock-panel-top': `${anchor ? anchor.top + markSize / 2 + DOCK_PANEL_GAP : DOCK_PANEL_GAP}px` } as CSSProperties}
        >
          {dockPanel.content}
        </div>
      )}
    </section>
  );

  function content(): ReactNode {
    if (status === 'loading' && !showGhost && !hasLiveFeed) return <TimelineSkeleton />;
    if (status === 'error') return <FocusState message={t('listening.workspace.timelineFailed')} onRetry={onRetry} />;
    const onLoadMore = canLoadOlder ? onLoadOlder : undefined;
    if (!live && !hasOutput) {
      const message = t(loadingOlder ? 'listening.workspace.loadingOlder' : 'listening.workspace.timelineEmpty');
      return <FocusState message={message} onLoadMore={onLoadMore} />;
    }
    return (
      <>
        {statusLine(onLoadMore)}
        <ListeningTimelineEntries
          rows={rows}
          isArrival={awayFromLiveEdge || loadingOlder ? undefined : hasArrived}
          feedback={feedback}
          timelineRows={rows}
          ownerChatId={ownerChatId}
          onReply={live ? onReply : undefined}
          onOpenSidekick={onOpenSidekick}
          onOpenCapture={onOpenCapture}
          onOpenRecap={onOpenRecap}
        />
        {live && <TimelineWorkingLine placeholders={showGhost ? NO_PLACEHOLDERS : placeholders} />}
      </>
    );
  }

  /** Above the rows: what is known of older ones. */
  function statusLine(onLoadMore: (() => void) | undefined): ReactNode {
    if (isStalled) return <FocusState onLoadMore={onLoadOlder} />;
    if (showGhost) return null;
    if (live && !hasOutput && (canLoadOlder || loadingOlder || !hasLiveFeed)) {
      const message = t(loadingOlder ? 'listening.workspace.loadingOlder' : 'listening.workspace.timelineListening');
      return <FocusState message={message} onLoadMore={onLoadMore} />;
    }
    if (!loadingOlder) return null;
    return (
      <p className={styles.loadingOlder}>
        <Spinner size={12} />
        {t('listening.workspace.loadingOlder')}
      </p>
    );
  }
});

/** Closes the panel below the marks on a press elsewhere and on Escape, which gives the focus back to what has opened it. */
function useDockPanelDismiss(open: boolean, onClose: () => void) {
  const headings = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const opener = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (open) opener.current = document.activeElement instanceof HTMLElement ? document.activeElement : null;
  }, [open]);
  useFloatingPanelDismiss({
    open,
    triggerRef: opener,
    panelRef: panel,
    onClose,
    ownedPortalSelector: DOCK_PANEL_PORTALS,
    // A press on a mark closes its own panel or opens another one.
    alternateTriggerRef: headings,
  });
  return { headings, panel };
}

const SKELETON_WIDTHS = ['88%', '72%', '88%'];

const TimelineSkeleton = () => (
  <div className={styles.skeleton} aria-busy>
    {SKELETON_WIDTHS.map((width, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have no other name
      <SkeletonStack key={index} lines={[{ width: '28%' }, { width }]} />
    ))}
  </div>
);

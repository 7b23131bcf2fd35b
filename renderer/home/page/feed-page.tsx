import RotateCw from 'lucide-react/icons/rotate-cw';
import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { ZeluLogo } from '../../ui/zelu-logo.tsx';
import { useLatest } from '../../use-latest.ts';
import { useSteadyRecord } from '../../use-steady-record.ts';
import { useScrollingByKeys } from '../../workspace/page-focus.ts';
import type { HomeFeedPageState, HomeFeedRow, HomeItemMenu, HomePagination, OnHomeAction } from '../records.ts';
import onSky from '../sky/on-sky.module.css';
import { WatercolorSky } from '../sky/watercolor-sky.tsx';
import { observeFeedVisibility } from '../visit/feed-visibility.ts';
import { useHomeFeedVisit } from '../visit/visit-boundary.tsx';
import { FeedFilter } from './feed-filter.tsx';
import { FeedGuideBanner } from './feed-guide-banner.tsx';
import { FeedItem } from './feed-item.tsx';
import { FeedLoadMore } from './feed-load-more.tsx';
import styles from './feed-page.module.css';
import { FeedPinnedBar } from './feed-pinned-bar.tsx';
import { FeedRail } from './feed-rail.tsx';
import { FeedStatus } from './feed-status.tsx';
import { FeedSuggestionBlock } from './feed-suggestion-block.tsx';
import { useArrival } from './use-arrival.ts';
import { useFeedScroll, useForwardedWheel, useRailLayout } from './use-feed-layout.ts';

export interface ForYouFeedPageProps {
  state: HomeFeedPageState;
  onAction: OnHomeAction;
  /** Absent where the list has no further page. */
  pagination?: HomePagination | undefined;
  /** The time that the sky behind the page shows, and the one from which it travels there. */
  sky?: { readonly time: Date; readonly from?: Date | null } | undefined;
}

/** What is new for the user, with the day's calendar and the listening control beside it. */
export function ForYouFeedPage({ state, onAction, pagination, sky }: ForYouFeedPageProps) {
  const { greeting, filter, pinned, status, rows, rail, newContentTitle, newContentLoading, endTitle, scrollResetId } = state;
  const page = useRef<HTMLDivElement>(null);
  const column = useRef<HTMLDivElement>(null);
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const latestAction = useLatest(onAction);
  const act = useCallback<OnHomeAction>((action) => latestAction.current(action), [latestAction]);
  const menu = useSteadyRecord(state.menu);

  const layout = useRailLayout(page);
  const isInline = layout !== 'rail';
  useForwardedWheel(page, scroller);
  // It reads where the rows stand before the list jumps to its top.
  const expectArrival = useArrival(column, { scrollResetId, isLoading: newContentLoading });
  const { isScrolled, onScroll } = useFeedScroll(scroller, scrollResetId);
  useScrollingByKeys(
    useMemo(() => ({ current: scroller }), [scroller]),
    // The button "Retry" goes with the focus.
    status?.kind,
  );

  const { visibilityRevision } = state;
  const visit = useHomeFeedVisit();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows are looked for anew
  useEffect(() => {
    if (!scroller || !visit) return;
    return observeFeedVisibility(scroller, {
      onMeasured: (id, measurement) => visit.measure(id, measurement),
      onVisible: (id, visibleMs) => visit.observe(id, { visibleMs }),
    });
  }, [scroller, visit, visibilityRevision]);

  const showNewContent = () => {
    if (newContentLoading) return;
    expectArrival();
    // The button goes, and keys then scroll the new list.
    scroller?.focus({ preventScroll: true });
    scroller?.scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
    onAction({ type: 'tapNewContent' });
  };

  const hasEnded = !pagination && !status && endTitle !== null;
  return (
    <div
      ref={page}
      className={classNames(styles.page, onSky.texts)}
      data-home-feed
      data-inline-rail={isInline || undefined}
      data-scrolled={isScrolled || undefined}
    >
      {sky && <WatercolorSky className={styles.sky} time={sky.time} from={sky.from ?? null} />}
      <header className={styles.heading}>
        <h1>{greeting}</h1>
        <FeedFilter filter={filter} onSelect={(filterId) => onAction({ type: 'selectFilter', filterId })} />
        {newContentTitle && (
          <Button
            variant="primary"
            size="compact"
            shape="pill"
            className={styles.newContent}
            aria-busy={newContentLoading || undefined}
            onClick={showNewContent}
          >
            {newContentLoading ? <Spinner size={14} /> : <RotateCw {...iconStroke(14)} aria-hidden />}
            {newContentTitle}
          </Button>
        )}
      </header>
      <div ref={setScroller} className={styles.scroller} tabIndex={-1} onScroll={onScroll}>
        <div className={styles.columns}>
          {/* When the bar of tasks goes with the focus in it, the group's next part gets that. */}
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form */}
          <div ref={column} className={styles.list} role="group">
            {isInline && <FeedRail rail={rail} onAction={act} layout={layout} />}
            {pinned && <FeedPinnedBar bar={pinned} onAction={act} />}
            {status?.kind === 'empty' && <FeedRows rows={rows.filter(({ kind }) => kind === 'banner')} menu={menu} onAction={act} />}
            {status ? <FeedStatus status={status} onAction={act} /> : <FeedRows {...{ rows, menu, hasEnded }} onAction={act} />}
            {pagination && scroller && <FeedLoadMore pagination={pagination} scroller={scroller} />}
            {hasEnded && (
              <p className={styles.end}>
                <ZeluLogo aria-hidden />
                {endTitle}
              </p>
            )}
          </div>
          {!isInline && <FeedRail rail={rail} onAction={act} />}
        </div>
      </div>
    </div>
  );
}

interface RowProps<Row> {
  row: Row;
  menu: HomeItemMenu;
  onAction: OnHomeAction;
}

interface FeedRowsProps extends Omit<RowProps<HomeFeedRow>, 'row'> {
  rows: readonly HomeFeedRow[];
  /** The end of the list follows, which needs no line above it. */
  hasEnded?: boolean;
}

const FeedRows = memo(({ rows, menu, hasEnded = false, onAction }: FeedRowsProps) => (
  <ul className={styles.rows}>
    {rows.map((row, index) => (
      <SeparatedRow key={row.key} row={row} menu={menu} isLast={hasEnded && index === rows.length - 1} onAction={onAction} />
    ))}
  </ul>
));

/** Whoever animates or counts the rows finds them by their marks. */
const SeparatedRow = memo(({ row, menu, isLast, onAction }: RowProps<HomeFeedRow> & { isLast: boolean }) => (
  <li>
    <div className={styles.row} data-home-item-id={row.key} data-home-row-key={row.key}>
      <Row row={row} menu={menu} onAction={onAction} />
    </div>
    {!isLast && <hr className={styles.rule} data-home-row-key={`${row.key}:rule`} />}
  </li>
));

export function Row({ row, menu, onAction }: RowProps<HomeFeedRow>) {
  switch (row.kind) {
    case 'item':
      return <FeedItem item={row.item} menu={menu} onAction={onAction} />;
    case 'suggestions':
      return <FeedSuggestionBlock block={row.block} onAdopt={(suggestionId) => onAction({ type: 'adoptSuggestion', suggestionId })} />;
    case 'banner':
      return <FeedGuideBanner banner={row.banner} onAction={onAction} />;
  }
}

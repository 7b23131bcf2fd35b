import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextPlace } from '../../files/editing/text-place.ts';
import { FocusState } from '../../listening/focus-state.tsx';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { useScrollPinnedToBottom } from '../../ui/scroll-pin.ts';
import { SkeletonLine, SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import { useDeferredLoading } from '../../ui/transitions/body-status.ts';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import { WorkspacePanelActions } from '../../ui/workspace/panel-actions.tsx';
import { useScrollingByKeys } from '../../workspace/page-focus.ts';
import type { RecapHeader, RecapStoreState } from '../recap-state.ts';
import styles from './recap-detail.module.css';
import { RECAP_PAGE_TABS, type RecapPageTab } from './recap-tabs.ts';

export interface RecapDetailProps extends Pick<RecapStoreState, 'content' | 'transcript'> {
  tab: RecapPageTab;
  onTabChange: (tab: RecapPageTab) => void;
  onRetry: () => void;
  textPlace: TextPlace;
  /** Draws the tab that shows. */
  children: ReactNode;
}

/** A recap to read: its title, and one of its tabs at a time. */
export function RecapDetail({ content, transcript, tab, onTabChange, onRetry, textPlace, children }: RecapDetailProps) {
  const { t } = useTranslation();
  const isLoading = content.status === 'loading';
  const [wasLoaded, setWasLoaded] = useState(!isLoading);
  if (!isLoading && !wasLoaded) setWasLoaded(true);
  // The transcript shows by itself that it loads.
  const [beginsWithTranscript] = useState(tab === 'transcript');
  const isFirstLoad = !wasLoaded && !beginsWithTranscript;
  const isSkeletonDue = useDeferredLoading(isFirstLoad);

  const isFollowed = tab === 'transcript' && transcript.live;
  const { scrollerRef, onScroll } = useScrollPinnedToBottom({
    contentKey: transcript.segments.at(-1)?.key ?? '',
    followEnabled: isFollowed,
  });

  useLayoutEffect(() => {
    if (scrollerRef.current) textPlace.restore(scrollerRef.current);
  }, [scrollerRef, textPlace]);

  // Where only the recap couldn't be written, the other tabs have all that there is.
  const hasFailed = content.status === 'error' && content.shellStatus !== 'failed';
  useScrollingByKeys(scrollerRef, hasFailed);

  if (hasFailed) {
    return (
      <div className={styles.page}>
        <div className={styles.column} data-failed="true">
          <FocusState message={t('recap.loadFailed')} onRetry={onRetry} />
        </div>
      </div>
    );
  }
  return (
    <div
      ref={scrollerRef}
      className={styles.page}
      tabIndex={-1}
      data-tab={tab}
      data-text-selectable="true"
      onScroll={({ currentTarget }) => {
        onScroll();
        if (tab === 'summary') textPlace.note(currentTarget);
        else textPlace.forget();
      }}
    >
      {isFirstLoad && <WorkspacePanelActions hideTitle />}
      <CrossFade phaseKey={isFirstLoad ? 'loading' : 'ready'}>
        {isFirstLoad ? (
          isSkeletonDue && <RecapSkeleton />
        ) : (
          <div className={styles.column}>
            <RecapPageHeader {...content.header} />
            <RecapTabs tab={tab} onTabChange={onTabChange}>
              {children}
            </RecapTabs>
          </div>
        )}
      </CrossFade>
    </div>
  );
}

const RecapPageHeader = ({ title, meta }: RecapHeader) => (
  <header className={styles.header}>
    <h1>
      <PageTitle>{title}</PageTitle>
    </h1>
    {meta.length > 0 && <p>{meta.join(' · ')}</p>}
  </header>
);

const ID_PREFIX = 'recap';

function RecapTabs({ tab, onTabChange, children }: Pick<RecapDetailProps, 'tab' | 'onTabChange' | 'children'>) {
  const { t } = useTranslation();
  const panel = useRef<HTMLDivElement>(null);
  useBeginningOfTab(panel, tab);
  return (
    <>
      <StickyFilterBar className={styles.tabs}>
        <SegmentedTabs
          tabs={RECAP_PAGE_TABS.map((id) => ({ id, label: t(`recap.tab.${id}`) }))}
          activeId={tab}
          label={t('recap.tabs.label')}
          semantics="tablist"
          rovingFocus
          size="sm"
          appearance="outlined"
          idPrefix={ID_PREFIX}
          scrollable
          onChange={(id) => id !== tab && onTabChange(id)}
        />
      </StickyFilterBar>
      <div
        ref={panel}
        role="tabpanel"
        id={`${ID_PREFIX}-tabpanel-${tab}`}
        aria-labelledby={`${ID_PREFIX}-tab-${tab}`}
        className={styles.panel}
      >
        {children}
      </div>
    </>
  );
}

/** Shows another tab from its beginning, also when the last one was scrolled down. The row of tabs stays where it is. */
function useBeginningOfTab(panel: { readonly current: HTMLElement | null }, tab: RecapPageTab): void {
  const last = useRef(tab);
  useLayoutEffect(() => {
    if (last.current === tab) return;
    last.current = tab;
    const align = () => {
      const scroller = panel.current?.closest('[data-tab]');
      const bar = panel.current?.previousElementSibling;
      if (!scroller || !panel.current || !bar) return;
      const hidden = bar.getBoundingClientRect().bottom - panel.current.getBoundingClientRect().top;
      if (hidden > 0) scroller.scrollTop -= hidden;
    };
    align();
    // Rows that get their size only once they are in sight have moved it by then.
    const frame = requestAnimationFrame(align);
    return () => cancelAnimationFrame(frame);
  }, [panel, tab]);
}

/** In the places of title, meta line and text. */
const RecapSkeleton = () => (
  <div className={styles.column} aria-busy>
    <div className={styles.headerSkeleton}>
      <SkeletonLine width="40%" height={24} radius="lg" />
      <SkeletonLine width="26%" height={20} />
    </div>
    <SkeletonStack
      gap={2}
      lines={[
        { width: '88%', height: 20 },
        { width: '62%', height: 20 },
      ]}
    />
  </div>
);

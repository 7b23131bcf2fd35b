import { type ComponentType, type ReactNode, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useContextMenu } from '../ui/menus/context-menu.tsx';
import { PageHeader } from '../ui/surfaces/page-header.tsx';
import { DetailPageActions } from '../ui/workspace/detail-page-actions.tsx';
import { useLatest } from '../use-latest.ts';
import type { MemoryPageTarget, MemorySection as SectionId } from '../workspace/navigation/targets.ts';
import { useScrollingByKeys } from '../workspace/page-focus.ts';
import { EMPTY_MEMORY, type MemorySectionData } from './memory-data.ts';
import { MemoryOverview } from './memory-overview.tsx';
import styles from './memory-section.module.css';
import { type MemoryNav, MemorySectionContext, type MemorySectionValue } from './section-context.ts';

const MEMORY_SECTION_TITLE_KEY = {
  overview: 'memory.title',
  about: 'memory.section.about',
  files: 'memory.section.files',
  people: 'memory.section.people',
  recaps: 'memory.section.recaps',
  skills: 'memory.section.skills',
  topics: 'memory.section.topics',
} as const;

export interface MemorySectionProps extends Pick<MemorySectionValue, 'recentRecaps' | 'people'> {
  section: SectionId;
  data?: MemorySectionData;
  onOpenRoute?: (target: MemoryPageTarget) => void;
  contentNode?: ReactNode;
  /** A component in place of `contentNode`. */
  content?: ComponentType;
  headerActions?: ReactNode;
  /** Decides alone whether a record is shown. Without it, the view inside says so. */
  detailActive?: boolean;
  loading?: boolean;
}

/** The frame of every page of the memory: its column, its heading, and the tools of the record that it shows. */
export function MemorySection({
  section,
  data = EMPTY_MEMORY,
  onOpenRoute,
  contentNode,
  content: Content,
  headerActions,
  detailActive,
  loading = false,
  recentRecaps,
  people,
}: MemorySectionProps) {
  const [nav, setNav] = useState<MemoryNav>({ level: 'list' });
  const { open: openMenu, node: menu } = useContextMenu();
  const openRoute = useLatest(onOpenRoute);
  const context = useMemo<MemorySectionValue>(() => {
    const openTarget = (target: MemoryPageTarget) => openRoute.current?.(target);
    return { data, section, openSection: openTarget, openTarget, setNav, openMenu, loading, recentRecaps, people };
  }, [data, section, openRoute, openMenu, loading, recentRecaps, people]);

  const isOverview = section === 'overview';
  const isDetail = !isOverview && (detailActive ?? nav.level === 'detail');
  const page = useRef<HTMLDivElement>(null);
  useScrollingByKeys(page, isDetail);
  return (
    <MemorySectionContext value={context}>
      <div ref={page} className={styles.page} tabIndex={-1} data-memory-directory={isDetail ? undefined : true}>
        <div
          className={styles.column}
          data-detail-section={isDetail ? section : undefined}
          data-fill-height={(nav.level === 'detail' && nav.fillHeight) || undefined}
        >
          {isDetail ? <DetailTools nav={nav} /> : <SectionHeading section={section} actions={headerActions} />}
          <div className={styles.body}>{isOverview ? <MemoryOverview /> : (contentNode ?? (Content && <Content />))}</div>
        </div>
      </div>
      {menu}
    </MemorySectionContext>
  );
}

function SectionHeading({ section, actions }: { section: SectionId; actions: ReactNode }) {
  const { t } = useTranslation();
  return (
    <PageHeader
      title={t(MEMORY_SECTION_TITLE_KEY[section])}
      actions={actions}
      wrapActions={section !== 'overview' && !actions}
      className={styles.heading}
    />
  );
}

function DetailTools({ nav }: { nav: MemoryNav }) {
  if (nav.level === 'list') return null;
  const { actions, level: _level, title: _title, fillHeight: _fillHeight, ...tools } = nav;
  return <DetailPageActions {...tools}>{actions}</DetailPageActions>;
}

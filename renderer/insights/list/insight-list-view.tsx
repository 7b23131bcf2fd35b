import { useTranslation } from 'react-i18next';
import { Markdown } from '../../content/markdown/markdown.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SegmentedTabs } from '../../ui/controls/segmented-tabs.tsx';
import { EmptyState } from '../../ui/messages/state-message.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { StickyFilterBar } from '../../ui/surfaces/sticky-filter-bar.tsx';
import { insightIconForType, insightToneForType } from '../insight-types.ts';
import styles from './insight-list.module.css';
import type { InsightListItem, InsightListSection, InsightListTab } from './insight-list.ts';

export interface InsightListViewProps {
  tabs: readonly InsightListTab[];
  activeTab: string;
  onTabChange: (id: string) => void;
  sections: readonly InsightListSection[];
  onOpenInsight: (insight: InsightListItem) => void;
  emptyText: string;
}

export function InsightListView({ tabs, activeTab, onTabChange, sections, onOpenInsight, emptyText }: InsightListViewProps) {
  const { t } = useTranslation();
  const filled = sections.filter(({ items }) => items.length > 0);
  return (
    <>
      {tabs.length >= 2 && (
        <StickyFilterBar className={styles.tabs}>
          <SegmentedTabs
            tabs={tabs.map(({ id, label, count }) => ({ id, label: `${label} ${count}` }))}
            activeId={activeTab}
            label={t('forYou.insights.title')}
            semantics="tablist"
            size="sm"
            appearance="outlined"
            scrollable
            rovingFocus
            onChange={onTabChange}
          />
        </StickyFilterBar>
      )}
      {filled.map(({ id, label, items }) => (
        <section key={id} className={styles.section}>
          {label && <SectionHeader title={label} size="md" />}
          <ul className={styles.cards}>
            {items.map((insight) => (
              <li key={insight.id}>
                <InsightListCard insight={insight} onOpen={onOpenInsight} />
              </li>
            ))}
          </ul>
        </section>
      ))}
      {filled.length === 0 && (
        <div className={styles.empty}>
          <EmptyState title={emptyText} text={t('forYou.insightList.emptyDescription')} />
        </div>
      )}
    </>
  );
}

export interface InsightListCardProps {
  insight: InsightListItem;
  onOpen: (insight: InsightListItem) => void;
}

export function InsightListCard({ insight, onOpen }: InsightListCardProps) {
  const { t } = useTranslation();
  const { type, label, title, body, dateLabel, sourceCount = 0 } = insight;
  const Icon = insightIconForType(type);
  return (
    <Card as="article" border="none" interactive onOpen={() => onOpen(insight)} openLabel={title} className={styles.card}>
      <p className={styles.type} style={{ color: insightToneForType(type).accent }}>
        <Icon {...iconStroke(16)} aria-hidden />
        {label}
      </p>
      <h3>{title}</h3>
      {body && <Markdown className={styles.body} text={body} appear={false} selectable={false} strikeThrough={false} />}
      {(dateLabel || sourceCount > 0) && (
        <p className={styles.meta}>
          {dateLabel && <span>{dateLabel}</span>}
          {dateLabel && sourceCount > 0 && <span aria-hidden>{'•'}</span>}
          {sourceCount > 0 && <span>{t('forYou.insightDetail.basedOnSource', { count: sourceCount })}</span>}
        </p>
      )}
    </Card>
  );
}

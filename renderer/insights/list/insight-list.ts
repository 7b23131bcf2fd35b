import { i18n } from '../../../common/i18n/i18n.ts';
import type { InsightCard } from '../../../common/insights.ts';
import type { HomeInsight } from '../home-insight.ts';
import { insightDateLabel } from '../insight-date.ts';
import { INSIGHT_TYPE_ORDER, insightIconName, insightTypeLabel } from '../insight-types.ts';

/** What the list of insights shows of the server's answers. */

export interface InsightListItem extends HomeInsight {
  readonly dateLabel: string;
  readonly sourceCount?: number;
}

/** No type is called so. */
export const ALL_INSIGHT_TAB = '*';

export interface InsightListTab {
  readonly id: string;
  readonly label: string;
  readonly count: number;
}

export interface InsightListSection {
  readonly id: 'current' | 'history';
  readonly label?: string;
  readonly items: readonly InsightListItem[];
}

/** The known types always have a tab. Others follow as they occur. */
export function insightListTabs(active: readonly InsightCard[]): readonly InsightListTab[] {
  const types = new Set([...INSIGHT_TYPE_ORDER, ...active.map(({ type }) => type)]);
  return [
    { id: ALL_INSIGHT_TAB, label: i18n.t('forYou.insightList.tabAll'), count: active.length },
    ...[...types].map((id) => ({
      id,
      label: insightTypeLabel(id, id),
      count: active.filter(({ type }) => type === id).length,
    })),
  ];
}

export const matchesInsightTab = (tab: string) => (card: Pick<InsightCard, 'type'>) => tab === ALL_INSIGHT_TAB || card.type === tab;

export function insightListSections(
  active: readonly InsightCard[],
  archived: readonly InsightCard[],
  tab: string,
): readonly InsightListSection[] {
  const itemsOf = (cards: readonly InsightCard[]) => cards.filter(matchesInsightTab(tab)).map(mapInsightCardToListItem);
  return [
    { id: 'current', items: itemsOf(active) },
    { id: 'history', label: i18n.t('forYou.insightList.history'), items: itemsOf(archived) },
  ];
}

export function mapInsightCardToListItem(card: InsightCard): InsightListItem {
  const { id, type, type_label, title, why_now, created_at, time_label, source, read, tags } = card;
  const summary = card.summary?.trim() ?? '';
  return {
    ...{ id, type, title },
    label: insightTypeLabel(type, type_label),
    icon: insightIconName(type),
    body: why_now?.content?.trim() || summary,
    ...(summary && { summary }),
    tags: tags ?? [],
    isRead: read,
    dateLabel: insightDateLabel(created_at, time_label),
    ...(source?.count && { sourceCount: source.count }),
  };
}

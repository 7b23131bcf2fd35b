import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import type { InsightCard } from '../../../common/insights.ts';
import { ALL_INSIGHT_TAB, insightListSections, insightListTabs, mapInsightCardToListItem } from './insight-list.ts';

beforeAll(() => void setupI18n());

const card = (id: string, type: string, more: Partial<InsightCard> = {}): InsightCard => ({
  ...{ id, type, title: id, summary: '', display_revision: 1, read: false },
  ...more,
});

it('has a tab for each known type and for what else is there, counting only what is new', () => {
  const active = [card('a', 'signals'), card('b', 'risks'), card('c', 'signals')];
  const archived = [card('d', 'deep_think'), card('e', 'gone')];
  expect(insightListTabs(active).map(({ label, count }) => `${label} ${count}`)).toEqual([
    ...['All 3', 'Deep think 0', 'Next action 0', 'Signals 2', 'risks 1'],
  ]);
  const shown = (tab: string) => insightListSections(active, archived, tab).map(({ items }) => items.map(({ id }) => id).join(''));
  expect(shown(ALL_INSIGHT_TAB)).toEqual(['abc', 'de']);
  expect(shown('deep_think')).toEqual(['', 'd']);
});

it('says why an insight matters now, or else what it is', () => {
  const bodyOf = (content: string) => mapInsightCardToListItem(card('a', 'x', { summary: ' Sum ', why_now: { content } })).body;
  expect([bodyOf(' Now '), bodyOf(' ')]).toEqual(['Now', 'Sum']);
  const { dateLabel, label } = mapInsightCardToListItem(card('a', 'risks', { type_label: 'Risks', time_label: ' Today ' }));
  expect([dateLabel, label]).toEqual(['Today', 'Risks']);
});

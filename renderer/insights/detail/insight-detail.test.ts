import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import type { InsightDetail } from '../../../common/insights.ts';
import { mapBlock, mapInsightDetail } from './insight-detail.ts';
import { buildInsightActionHandoff } from './insight-handoff.ts';
import { listeningChatIdFromRef, resolveInsightSourceTarget, viewSource } from './insight-sources.ts';

beforeAll(() => void setupI18n());

const answer = (more: object = {}): InsightDetail => ({
  ...{ id: 'i1', type: 'deep_think', title: 'Which day?', summary: '', display_revision: 1 },
  ...{ thinking: [], related_topics: [], sources: [] },
  ...more,
});
const meeting = { type: 'listening', label: 'Budget check-in', ref: 'lst-42' };
const site = { type: 'public', label: ' ', ref: 'https://www.press.example/a' };

it('counts the sources that it lists, and those that the server only knows of', () => {
  const counts = (more: object) => {
    const { sources, sourceCount } = mapInsightDetail(answer(more)).detail;
    return [sources.length, sourceCount];
  };
  expect(counts({ source: { primary: meeting, count: 0 } })).toEqual([1, 1]);
  expect(counts({ sources: [meeting, site, { ...meeting, ref: 42 }], source: { count: 5 } })).toEqual([2, 5]);
  expect(counts({ sources: 'none' })).toEqual([0, 0]);
});

it('names each text by its path, and leaves out what lies too deep', () => {
  const text = { style: 'text', content: 'a' };
  const nested = (depth: number): object => (depth === 0 ? text : { style: 'section', blocks: [text, nested(depth - 1)] });
  const block = mapBlock({ ...(nested(5) as { style: string }), items: [{ content: 'b' }], tone: 'loud' }, '/thinking/2', 0);
  expect(block.items).toEqual([{ content: 'b', fieldPath: '/thinking/2/items/0/content' }]);
  expect(block).not.toHaveProperty('tone');
  const deepest = block.blocks?.[1]?.blocks?.[1]?.blocks?.[1];
  expect(deepest).toEqual({ style: 'section' });
  expect(block.blocks?.[1]?.blocks?.[0]?.fieldPath).toBe('/thinking/2/blocks/1/blocks/0/content');
});

it('takes as cover the first picture right inside a part of the reasoning, or else that of the first source', () => {
  const picture = (url: string, source_ref = '') => ({ style: 'image', image_url: url, source_ref });
  const source = { primary: { ...meeting, thumbnail_url: 'thumb' }, count: 1 };
  const coverOf = (thinking: object[], more: object = {}) => {
    const { imageUrl, caption } = mapInsightDetail(answer({ thinking, source, sources: [meeting, site], ...more })).detail.cover ?? {};
    return [imageUrl, caption];
  };
  expect(coverOf([picture('top'), { style: 'section', blocks: [{ style: 'section', blocks: [picture('deep')] }] }])).toEqual([
    'thumb',
    'Budget check-in',
  ]);
  expect(coverOf([{ style: 'section', blocks: [picture(''), picture('a', site.ref)] }])).toEqual(['a', 'press.example']);
  expect(coverOf([{ style: 'section', blocks: [picture('a', 'other')] }])).toEqual(['a', 'Budget check-in']);
  expect(coverOf([], { source: null })).toEqual([undefined, undefined]);
});

it.each([
  [' 42 ', 42],
  ['lst-42', 42],
  ['meeting:42', 42],
  ['listening_42', 42],
  ['chat42', 42],
  ['Meeting:5', undefined],
  ['lst-0', undefined],
  ['12345678901', undefined],
])('reads the listening of %s', (ref, id) => expect(listeningChatIdFromRef(ref)).toBe(id));

it('opens only what has a place', () => {
  const target = (type: string, ref: string) => resolveInsightSourceTarget({ type, label: '', ref });
  expect(target('meeting', 'lst-42')).toMatchObject({ target: { routeId: 'recap', listeningChatId: 42, source: 'insight' } });
  expect(target('public', site.ref)).toEqual({ kind: 'external', url: site.ref });
  for (const [type, ref] of [
    ['public', 'javascript:alert(1)'],
    ['topic', ''],
    ['task', ''],
    ['chat', '42'],
    ['memory', 'm1'],
  ] as const)
    expect(target(type, ref)).toBeUndefined();
  expect(viewSource({ ...site, publisher: 'Press' })).toMatchObject({ subtitle: 'Web · Press', canOpen: true });
});

it('has next steps also where the server sends none', () => {
  const stepsOf = (more: object) => mapInsightDetail(answer(more)).detail.nextActions.map(({ id }) => id);
  expect(stepsOf({ next_actions: [{ label: 'a' }, { id: 'x', label: 'b' }], actions: ['c'] })).toEqual(['action:0', 'x']);
  expect(stepsOf({ actions: ['c', 'd'] })).toEqual(['action:0', 'action:1']);
  const { handoffs } = mapInsightDetail(answer());
  expect([...handoffs].map(([id, { text }]) => [id, text])).toEqual([
    ['generic:0', 'Go deeper on this topic: Which day?'],
    ['generic:1', 'Make it concrete: Which day?'],
  ]);
});

it('tells the assistant what "this" is', () => {
  const topic = { id: 't1', name: 'Launch' };
  const full = answer({
    ...{ type_label: 'Deep think', summary: 'Two days.', hero: { content: 'Ask Ana.' }, why_now: { content: 'It is May.' } },
    ...{ primary_topic: topic, related_topics: [topic, { id: 't2', name: 'Press' }] },
    sources: [meeting, { type: 'task', label: 'Book', ref: 'k1' }, { type: 'topic', label: 'Press', ref: 't2' }],
  });
  const action = {
    id: 'a1',
    label: 'Ask',
    message: 'Ask Ana about it',
    handoff_context: { kind: 'x', insight_id: 7, action_id: 'a2', day: 1 },
  };
  const { text, options } = buildInsightActionHandoff(full, action);
  const { view, ...refer } = options.refer ?? {};
  expect([text, options.newSession]).toEqual(['Ask Ana about it', true]);
  expect(refer).toEqual({
    quoted_text: 'Insight: Which day?\nSummary: Two days.\nRecommended: Ask Ana.\nWhy now: It is May.\nAction: Ask Ana about it',
    ...{ resource_ids: [], topic_ids: ['t1', 't2'], task_ids: ['k1'] },
  });
  expect(view).toMatchObject({ page: 'insight_action', snapshot: { kind: 'insight_action', insight_id: 'i1', action_id: 'a2', day: 1 } });
  expect(options.hiddenText).toContain('- related_topics: Launch (t1), Press (t2)\n- sources: Budget check-in (listening: lst-42); ');

  const bare = buildInsightActionHandoff(answer({ title: '' }), { id: 'a', label: 'b', message: 'b' }).options.hiddenText?.split('\n');
  expect(bare).toHaveLength(12);
  expect(bare?.slice(2, 9)).toEqual(['', 'User-visible request: b', '', 'Insight context:', '- insight_id: i1', '', 'What to do:']);
});

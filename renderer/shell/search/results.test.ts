import type { TFunction } from 'i18next';
import { expect, it } from 'vitest';
import english from '../../../common/i18n/tables/en.json' with { type: 'json' };
import { buildPaletteResults, type PaletteAnswers, type PaletteInput, paletteHighlightParts } from './results.ts';

const t = ((key: keyof typeof english) => english[key]) as TFunction;

const build = (query: string, data: PaletteAnswers = {}, more?: Partial<PaletteInput>) =>
  buildPaletteResults({ query, debouncedQuery: query.trim(), serverEnabled: true, data, t, ...more });
const keys = (...input: Parameters<typeof build>) => build(...input).map(({ key }) => key.replace('command:', '/'));

const files = (...titles: string[]) => ({ files: titles.map((title) => ({ file_id: title, title })) });
const topics = [
  { id: 'one', title: 'Hiring' },
  { id: 'two', title: 'Trips', summary: 'All to Lisbon' },
];
const people = [{ id: 'ana', name: 'Ana', headline: 'Leads design in Lisbon' }];
const recents = files('a', 'b', 'c', 'd', 'e', 'f', 'g', 'h');

const PLACES = ['for-you', 'sidekick', 'memory', 'memory.listening-recap', 'memory.file', 'memory.topic', 'memory.people', 'memory.skill'];
const ALL_PLACES = [...PLACES, 'memory.about-you'].map((id) => `/${id}`);

it.each<[string, string[], ...Parameters<typeof build>]>([
  ['nothing typed and no server: all places', ALL_PLACES, '', {}, { serverEnabled: false }],
  [
    'nothing typed: what is new, by turns',
    ['file:a', 'topic:one', 'person:ana', 'file:b', 'topic:two'],
    '',
    { files: files('a', 'b'), topics, people },
  ],
  [
    'nothing typed: nine at most',
    ['file:a', 'topic:one', 'file:b', 'topic:two', ...'cdefg'.replace(/./g, ' file:$&').trim().split(' ')],
    '',
    { files: recents, topics },
  ],
  ['a text that was just typed: places only', ['/memory.listening-recap'], 'recaps', { files: files('a') }, { debouncedQuery: 'rec' }],
  ['a text that is part of the name of a place', ALL_PLACES.slice(2), 'memory'],
  ['signs that a pattern would understand', [], '.*', { files: files() }],
  ['found things above places', ['file:Notes', '/memory.file'], 'documents', { files: files('Notes') }],
  [
    'all kinds in their order',
    ['about-you', 'person:ana', 'search:memory.file:7', 'file:a', 'topic:one', 'topic:two'],
    ' LISBON ',
    {
      aboutYou: { markdown: '# Lisbon\nI like Lisbon.\n- Tea\n * Often in Lisbon' },
      people,
      memorySearch: { results: [{ result_id: '7', object_ref: { file_id: 'x' } }] },
      files: files('a'),
      topics,
    },
  ],
  [
    'neither files nor topics answered: only what holds the text itself',
    ['search:memory.topic:2'],
    'lisbon',
    {
      memorySearch: {
        results: [
          { result_id: '1', title: 'Other' },
          { result_id: '2', matched_scope: 'topic', snippet: 'In Lisbon' },
        ],
      },
    },
  ],
  [
    'the same file from two sources',
    ['search:memory.file:7'],
    'budget',
    { memorySearch: { results: [{ result_id: '7', object_ref: { file_id: 'a' } }] }, files: files('a') },
  ],
])('lists for %s', (_, expected, ...input) => expect(keys(...input)).toEqual(expected));

it.each([
  [
    { matched_scope: 'event', source: { artifact_id: 'a' } },
    { routeId: 'memory.file', fileId: 'a' },
  ],
  [{ matched_scope: 'event' }, undefined],
  [
    { matched_scope: 'person', object_ref: { object_id: 'p' } },
    { routeId: 'memory.people', personId: 'p' },
  ],
  [
    { matched_scope: 'skill', result_id: 's' },
    { routeId: 'memory.skill', skillId: 's' },
  ],
  [{ matched_scope: 'about_you' }, { routeId: 'memory.about-you', profileId: 'search-0' }],
  ['nonsense', { routeId: 'memory.file', fileId: 'search-0' }],
])('opens what the memory has found: %j', (result, target) => {
  expect(build('zzz', { memorySearch: { results: [result] }, files: {} })[0]?.target).toEqual(target);
});

it('says of the document about the user the point that fits', () => {
  const [row] = build('lisbon', { files: {}, aboutYou: { markdown: 'Lisbon\n- Tea\n * Often in Lisbon' } });
  expect(row).toMatchObject({ title: 'About you', description: 'Often in Lisbon' });
});

it.each([
  ['C++ and c++', 'c++', ['', 'C++', ' and ', 'c++', '']],
  ['a.b (1)', ' (1) ', ['a.b ', '(1)', '']],
  ['Plans', '', ['Plans']],
])('marks in “%s” what “%s” finds', (text, query, parts) => {
  expect(paletteHighlightParts(text, query)).toEqual(parts.map((text, index) => ({ text, matched: index % 2 === 1 })));
});

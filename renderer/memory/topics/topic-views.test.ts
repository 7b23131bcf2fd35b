/*
 * Checks how loose answers of the service become topic rows, details, timelines and paged records.
 * The cases pass partial or malformed records to the mapping functions and compare what a page
 * would get. Details are mapped against a fixed noon, while the list takes the real clock. The
 * i18n instance is shared by the cases, so its language goes back to English after each of them.
 */
import { afterEach, beforeAll, expect, it } from 'vitest';
import { i18n, setupI18n } from '../../../common/i18n/i18n.ts';
import { localizedServerRelativeText } from './relative-text.ts';
import { mapMomentGroups } from './topic-moments.ts';
import {
  injectTopicSectionItems,
  mapTopicDetail,
  mapTopicList,
  type TopicDetailOptions,
  topicSectionCursor,
  topicSectionItems,
} from './topic-views.ts';

beforeAll(() => void setupI18n());
afterEach(() => void i18n.changeLanguage('en'));

/**
 * Months count from 0, so 4 is May. This and the moments below are in local time, so the days come
 * out alike in whatever time zone the tests run.
 */
const NOW = new Date(2026, 4, 6, 12).getTime();
/**
 * In seconds, as the service gives them, while NOW is in milliseconds.
 */
const at = (day: number, hour = 9, minute = 30) => new Date(2026, 4, day, hour, minute).getTime() / 1000;
const detail = (record: unknown, options: Partial<TopicDetailOptions> = {}) =>
  mapTopicDetail(record, { activeTab: 'summary', fallbackTitle: '', status: 'ready', locale: 'en-US', now: NOW, ...options });
/**
 * Narrows the content to the summary, so the cases can read its fields without a cast.
 */
const summaryOf = (summary: object) => {
  const { content } = detail({ summary });
  return content?.kind === 'summary' ? content.summary : undefined;
};

// 2.5 tasks count as 2 and -1 as 0, and 3 files with 2 artifacts make 5. The second topic has no
// id and gets one from the page key and its index. The last update of the first isn't compared,
// because it depends on the real clock.
it('lists topics, whatever the service leaves out', () => {
  const topics = [
    { topic_id: ' a ', title: 'Lisbon', is_new: true, last_active_at: at(6, 11), task_count: 2.5, file_count: 3, artifact_count: 2 },
    { badge: 'Hot', last_update_text: '3 hrs ago', task_count: -1 },
  ];
  expect(mapTopicList({ topics }, 'en-US')).toMatchObject([
    { id: 'a', title: 'Lisbon', badge: 'New', taskCount: 2, fileCount: 5 },
    { id: 'topic-first-1', title: 'Untitled topic', badge: 'Hot', lastUpdate: '3h ago', taskCount: 0, fileCount: 0 },
  ]);
});

// The text is passed with spaces around it, which have to go. A wording that isn't recognised,
// such as “about 3 hours ago”, comes back otherwise unchanged.
it.each([
  ['Just now', 'Just now'],
  ['a moment ago', 'Just now'],
  ['Yesterday', 'Yesterday'],
  ['3 hrs ago', 'vor 3 Std.'],
  ['about 3 hours ago', 'about 3 hours ago'],
])('says “%s” as “%s”', (text, shown) => expect(localizedServerRelativeText(` ${text} `, 'de')).toBe(shown));

// Case doesn't matter, the first of two equal keys wins with its count, and “people” is unknown.
// The count “3” is text and therefore left out.
it('has each known tab once, or the usual ones', () => {
  const keys = (tabs: unknown) => detail({ tabs }).tabs.map(({ key, count }) => [key, count]);
  expect(keys([{ key: 'Task', count: 2 }, { key: 'task' }, { key: 'people' }, { key: 'files', count: '3' }])).toEqual([
    ['task', 2],
    ['files', undefined],
  ]);
  expect(keys([{ key: 'people' }]).map(([key]) => key)).toEqual(['summary', 'task', 'files']);
});

// The title falls from the header to the fallback and then to the general word.
it('keeps the header while it has no content to show', () => {
  const record = { header: { title: 'Lisbon' }, summary: { open_questions: ['Who?'] } };
  expect(detail(record, { status: 'loading' })).toMatchObject({ header: { title: 'Lisbon' }, content: undefined });
  expect([detail(undefined, { fallbackTitle: 'Trip' }), detail(undefined)].map(({ header }) => header.title)).toEqual(['Trip', 'Topic']);
});

// Each case leaves the source before it without points. A blank recent summary gives way to the
// bullets, of which 7 and the empty text are dropped; a title alone makes no update.
it.each<[string, object, string | undefined, string[] | undefined]>([
  ['the newest', { recent_update: { title: 'Now', summary: '- One\n\n2. Two' }, bullets: ['Old'] }, 'Now', ['One', 'Two']],
  ['points', { recent_update: { summary: ' ' }, bullets: ['One', 7, ''] }, 'Overview', ['One']],
  ['how it stands', { current_summary: 'One\n• Two' }, 'Overview', ['One', 'Two']],
  ['nothing', { recent_update: { title: 'Now' } }, undefined, undefined],
])('sums up by %s', (_, summary, title, bullets) => {
  expect(summaryOf(summary)?.recentUpdate).toEqual(title && { title, bullets });
});

// The moment without a title is dropped, so there is no May 6. “b” has no timestamp and goes by
// its month and day. “d” happened at 8:30 but shows its display time, 9:30 pm, and still comes
// after “a”. Moments without any day go last, each in a group of its own.
it('puts moments under their days, the newest first', () => {
  const groups = mapMomentGroups([
    { title: 'a', occurred_at: at(4) },
    { title: 'b', month: 'May', day: '1' },
    { title: 'c', occurred_at: at(5, 21) },
    { title: '', occurred_at: at(6) },
    { title: 'd', occurred_at: at(4, 8), display_time: '9:30PM' },
    { title: 'e', display_time: '14:05' },
    { title: 'f', display_time: 'noon' },
  ]);
  expect(groups.map(({ label, items }) => [label, ...items.map(({ title, time, period }) => `${title} ${time} ${period}`)])).toEqual([
    ['May 5', 'c 9:30 pm'],
    ['May 4', 'a 9:30 am', 'd 9:30 pm'],
    ['May 1', 'b  '],
    ['Updates', 'e 2:05 pm'],
    ['Updates', 'f noon '],
  ]);
});

// No locale is passed here, so the label follows the language of i18n alone.
it('says the day as the language of the page does', async () => {
  const labels = [];
  for (const language of ['en-GB', 'de']) {
    await i18n.changeLanguage(language);
    labels.push(mapMomentGroups([{ title: 'a', occurred_at: at(4) }])[0]?.label);
  }
  expect(labels).toEqual(['May 4', '4. Mai']);
});

// Entries without a title are left out. The task without an id is named after its index, and
// “blocked”, which the status table doesn't have, becomes “active”.
it('lists tasks and files that have a title', () => {
  const tasks = {
    items: [{ id: '1', task_id: 't', title: 'Book', status: 'Canceled' }, { title: 'Call', status: 'blocked' }, { id: '3' }],
  };
  expect(detail({ tasks }, { activeTab: 'task' }).content).toMatchObject({
    tasks: [
      { id: '1', taskId: 't', status: 'cancelled' },
      { id: 'task-1', taskId: undefined, status: 'active' },
    ],
  });
  // May 5 is the day before NOW.
  const files = { items: [{ id: '1', file_id: 'f', title: 'a.md', occurred_at: at(5) }, { file_id: 'g' }] };
  expect(detail({ files }, { activeTab: 'files' }).content).toMatchObject({ files: [{ id: '1', fileId: 'f', time: 'Yesterday' }] });
});

// The three places hold the same section, so one expectation fits each tab.
it.each(['summary', 'chronicle', 'task', 'files'] as const)('puts further pages into the tab “%s”', (tab) => {
  const section = { items: [1], next_cursor: 'c' };
  const record = { summary: { progress_recap: section }, tasks: section, files: section };
  expect([topicSectionCursor(record, tab), topicSectionCursor({}, tab)]).toEqual(['c', null]);
  expect(topicSectionItems(injectTopicSectionItems(record, tab, [2]), tab)).toEqual([1, 2]);
  // With nothing to add, the very same object has to come back, not an equal copy.
  expect(injectTopicSectionItems(record, tab, [])).toBe(record);
});

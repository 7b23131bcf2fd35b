// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { announceAccountChange } from '../../store.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { peopleListQuery } from './people-list.ts';
import { mapPersonDocument, personNameFromMarkdown } from './person-document.ts';
import { personEdit } from './person-edit.ts';

/** How pages read people from the service, and write what the user makes of their documents. */

interface Answer {
  readonly status?: number;
  readonly code?: number;
  readonly data: unknown;
}

let asked: Record<string, unknown>[];
let answer: (body: Record<string, unknown>) => Answer;

beforeEach(() => {
  asked = [];
  vi.stubGlobal('zelu', {});
  configureZeluServerSdk({
    baseUrl: 'http://agent.test/',
    fetch: async (address, init) => {
      const body = JSON.parse(String(init?.body));
      const { pathname } = new URL(String(address));
      if (pathname.endsWith('edit')) asked.push(body);
      const { status = 200, code = 0, data } = answer(body);
      return Response.json({ code, message: code ? 'refused' : '', data }, { status });
    },
  });
});
afterEach(() => {
  announceAccountChange();
  toastQueue.clear();
});

// The list

const page = (ids: readonly string[], next_cursor: string | null, more = {}) => ({
  people: { items: ids.map((person_id) => ({ person_id, display_name: ` ${person_id} ` })), next_cursor },
  ...more,
});

it.each([
  ['reads all pages, and lists nobody twice', [page(['a', 'b'], '1'), page(['b', '', 'c'], null)], ['a', 'b', 'c']],
  ['ends with a page that leads to itself', [page(['a'], '1'), page(['b'], '1'), page(['c'], null)], ['a', 'b']],
  ['takes what is no list for an empty one', ['?'], []],
])('%s', async (_, pages: readonly unknown[], ids) => {
  let reads = 0;
  answer = () => ({ data: pages[reads++] });
  const { available, people } = await peopleListQuery();
  expect([available, people.map(({ name }) => name)]).toEqual([true, ids]);
});

it('shows nobody while the service can’t tell people apart, whatever it has answered before', async () => {
  answer = ({ cursor }) => (cursor ? { code: 50000, data: { authoritative_graph_read: false } } : { data: page(['a'], '1') });
  expect(await peopleListQuery()).toMatchObject({ available: false, people: [] });
  answer = () => ({ code: 50000, data: null });
  await expect(peopleListQuery()).rejects.toThrow();
});

// A document

it.each([
  ['#  Anna Weber  \n## About', 'Anna Weber'],
  ['## About\n\n# Anna #', 'Anna'],
  ['# C#', 'C#'],
  ['## About', ''],
  ['# \nAnna', ''],
])('finds in %j the name "%s"', (markdown, name) => expect(personNameFromMarkdown(markdown)).toBe(name));

const stored = (markdown: string, more = {}) => ({
  ...{ person_id: 'p', rev: '1', display_name: 'Anna', headline: 'Leads design', markdown, sections: [], entries: [] },
  ...more,
});
const MARKDOWN = '# Anna\n\n## About\n\n- Likes tea\n';

/** Opens the document and answers its editor. */
async function open(markdown = MARKDOWN, more = {}) {
  const edit = personEdit(1, 'p');
  await edit.start(mapPersonDocument(stored(markdown, more)));
  const editing = edit.getSnapshot().draft?.editing;
  if (editing?.kind !== 'document') throw new Error('It has another editor');
  return { edit, title: editing.title };
}
const change = (record: object) => ({ action: 'replace', person_id: 'p', rev: '1', ...record });
const notices = () => toastQueue.getSnapshot().map(({ content }) => content);

it('sends of name and headline only what was changed', async () => {
  answer = ({ text }) => ({ data: stored(`${text}`) });
  const { edit } = await open();
  edit.headline.set(' Leads design ');
  await edit.save();
  expect([asked, edit.getSnapshot().draft]).toEqual([[], null]);

  await open();
  edit.headline.set('');
  await edit.save();
  const { title } = await open();
  title.set('Anna Weber');
  await edit.save();
  expect(asked).toEqual([
    change({ text: MARKDOWN, headline: '' }),
    change({ text: MARKDOWN.replace('Anna', 'Anna Weber'), title: 'Anna Weber' }),
  ]);
});

it.each([
  ['has a name', MARKDOWN],
  ['has none', '## About\n\n- Likes tea\n'],
])('calls nobody "Untitled" whose title was left empty, and who %s', async (_, markdown) => {
  answer = ({ text }) => ({ data: stored(`${text}`) });
  const { edit, title } = await open(markdown);
  title.set(' ');
  edit.headline.set('Leads all');
  await edit.save();
  expect(asked).toEqual([change({ text: markdown, headline: 'Leads all' })]);
});

it('keeps the editor open with lines that the service can’t place', async () => {
  answer = ({ text }) => ({ data: { ...stored(`${text}`), ambiguous_lines: ['Lost', ' '] } });
  const { edit, title } = await open();
  title.set('Ann');
  await edit.save();
  expect([edit.getSnapshot().saving, title.getSnapshot(), notices()]).toEqual([
    false,
    'Ann',
    [expect.objectContaining({ tone: 'warning', description: 'Lost' })],
  ]);
});

it('opens the latest version that a refusal brings along, and keeps the headline that was typed', async () => {
  const latest = stored('# Anna\n\n## About\n\n- Likes coffee\n', { rev: '2' });
  answer = () => ({ status: 409, code: 20005, data: { page: latest } });
  const { edit, title } = await open();
  title.set('Ann');
  edit.headline.set('Leads all');
  await edit.save();
  await expect.poll(() => edit.getSnapshot().draft?.rev).toBe('2');
  expect([edit.headline.getSnapshot(), edit.getSnapshot().progress.isChanged, asked.length]).toEqual(['Leads all', true, 1]);
});

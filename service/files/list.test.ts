import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { TimelineCapture } from '../../common/services/timeline.ts';
import { ServiceContext } from '../context.ts';
import { listFiles } from './list.ts';
import { FILE_SORTS, type FileTab } from './listed-files.ts';

let directory: string;
let context: ServiceContext;
let ada: number;
let grace: number;

beforeEach(async () => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-list-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  const { accounts } = context.identity;
  [ada, grace] = ['ada', 'grace'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account) as [number, number];
  await add('The budget.md', '# Plans\n\nWe fly to Lisbon in May.\n\nThe office is near the river.');
  await add('Café.txt', 'Open on Sundays.');
  await add('Collected on Lisbon.md', 'All that was said.', ada, 'artifacts');
  await add('Photo.png', Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0));
  await add('Lisbon of another.md', 'Lisbon', grace);
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const add = (name: string, content: string | Uint8Array, account = ada, source = 'uploads') =>
  context.files.add(account, { name, type: name.split('.').at(-1) ?? '', source, source_id: '0', tag: '', content: Buffer.from(content) });

const list = (query: string, limit = 9, cursor?: string) => listFiles(context, ada, { query, limit, cursor });
const names = (query: string) => list(query).files.map(({ title }) => title);

it.each([
  ['', ['Photo.png', 'Collected on Lisbon.md', 'Café.txt', 'The budget.md']],
  ['river', ['The budget.md']],
  ['lisb', ['Collected on Lisbon.md', 'The budget.md']],
  ['lisbon office', ['The budget.md']],
  ['budget flight', ['The budget.md']],
  ['cafe', ['Café.txt']],
  ['the', ['The budget.md']],
  ['photo "river', []],
])('finds by “%s” what has it in name or text, the newest first', (query, expected) => {
  expect(names(query)).toEqual(expected);
});

it('shows of a text the place that was looked for', () => {
  const summary = (query: string) => list(query).files.at(-1)?.summary;
  expect([summary('river'), summary('budget')]).toEqual(['The office is near the river.', 'Plans We fly to Lisbon in May.']);
});

it('leaves out the heading that a file is named after', async () => {
  await add('Trip to Porto.md', '# Trip to Porto\n\nThe train leaves at nine.');
  expect(list('porto').files[0]?.summary).toBe('The train leaves at nine.');
});

it.each(FILE_SORTS)('lists everything once in the order %s, page by page, while others are added and deleted', async (sort) => {
  const page = (limit: number, cursor?: string) => listFiles(context, ada, { sort, query: '', limit, cursor });
  const all = page(9).files.map(({ fileId }) => fileId);
  const found: string[] = [];
  let cursor: string | undefined;
  do {
    const { files, nextCursor } = page(1, cursor);
    found.push(...files.map(({ fileId }) => fileId));
    cursor = nextCursor;
    await add('A new one.md', '');
    // The next page begins behind it all the same.
    context.files.delete(ada, found.at(-1) ?? '');
  } while (cursor && found.length < all.length);
  expect(found).toEqual(all);
  expect(page(1).files.length).toBe(1);
});

it('has a tab for each kind, and each web address once, with the sentence around it', async () => {
  const { chats, listenings, timelines } = context;
  await add('Clip.wav', '', ada, 'captures');
  await add('View.jpg', '', ada, 'captures');
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = listenings.begin({ account: ada, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  const note = (text: string) => {
    const capture = TimelineCapture.create({ captureId: 'n', captureType: 'note', title: 'Venue', text, chatId: String(session.chat) });
    timelines.put(session, { id: 'n', objectType: 'capture', objectId: 'n', detail: { $case: 'capture', capture } });
  };
  note('Book on www.example.com/a.');
  const [one, other] = [chats.create(ada, { type: 'main_chat' }), chats.create(ada, { type: 'main_chat' })];
  chats.messages.add(one, { role: 'user', text: 'Good morning. We stay at https://hotel.example/rooms (river_(Elbe)). Nice!' });
  chats.messages.add(other, { role: 'user', text: 'Look: https://hotel.example/rooms' });
  chats.messages.add(other, { role: 'assistant', text: 'See https://nowhere.example' });

  const tab = (name: FileTab) =>
    listFiles(context, ada, { tab: name, query: '', limit: 9 }).files.map(({ title, summary }) => [title, summary]);
  const titles = (name: FileTab) => tab(name).map(([title]) => title);
  expect(titles('uploads')).toEqual(['Photo.png', 'Café.txt', 'The budget.md']);
  expect([titles('photos'), titles('recordings')]).toEqual([['View.jpg', 'Photo.png'], ['Clip.wav']]);
  expect(tab('notes')).toEqual([['Venue', 'Book on www.example.com/a.']]);
  expect(tab('links')).toEqual([
    ['hotel.example/rooms', 'Look: https://hotel.example/rooms'],
    ['example.com/a', 'Book on www.example.com/a.'],
  ]);
  expect([names('look rooms'), names('nice rooms')]).toEqual([['hotel.example/rooms'], []]);

  chats.delete(other);
  note('Booked.');
  expect(tab('links')).toEqual([['hotel.example/rooms', 'We stay at https://hotel.example/rooms (river_(Elbe)).']]);
  context.chats.delete(one);
  expect([titles('links'), titles('notes')]).toEqual([[], ['Venue']]);
});

it('lists recaps among the files, by their time, also one that is still being written', () => {
  const { listenings: sessions, recaps, store } = context;
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = sessions.begin({ account: ada, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  const body = '## Visit\n\n- The caf&#42; closes\n- We wait. The ferry leaves at noon';
  for (const [id, title] of [
    ['', 'Budget, team'],
    ['2', 'An episode'],
  ] as const) {
    const recap = recaps.begin(session, { id, kind: 'episode', started_at: 1, end_at: 2 });
    recaps.change(recap, { status: 'ready', title, summary: 'We talked.', body });
  }
  recaps.begin(session, { id: '3', kind: 'manual', started_at: 1, end_at: 2 });
  store.exec("UPDATE listed_file SET changed_at = iif(kind = 'file', 1, 3000) WHERE name NOT IN ('budget, team', 'listening session')");
  expect(names('').slice(0, 4)).toEqual(['Listening session', 'Budget, team', 'An episode', 'Photo.png']);
  const recapsAlone = listFiles(context, ada, { tab: 'listening_recaps', query: '', limit: 9 }).files;
  expect(recapsAlone.map(({ title }) => title)).toEqual(['Listening session', 'Budget, team', 'An episode']);
  const { files, nextCursor } = list('ferr', 1);
  expect(files).toMatchObject([{ listeningChatId: session.chat, summary: 'The ferry leaves at noon' }]);
  expect(list('ferr', 1, nextCursor ?? '')).toMatchObject({ files: [{ recapId: '2' }] });
  expect(names('budget')).toEqual(['Budget, team', 'The budget.md']);
});

it('finds a recap by what was said, who said it and what was noted meanwhile, and shows the passage', () => {
  const { listenings, recaps, transcripts, timelines, people, speakers } = context;
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = listenings.begin({ account: ada, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  const say = (words: string, startMs: number, source: 'microphone' | 'systemAudio') => ({ words, startMs, endMs: startMs + 900, source });
  transcripts.add(session, [
    say('the hotel is close to the river', 1000, 'systemAudio'),
    say('the taxi takes half an hour', 700_000, 'microphone'),
  ]);
  speakers.assign({ session, speaker: { label: 'speaker_2' }, key: 'a' }, () => people.add(ada, 'Ännchen'));
  const detail = {
    $case: 'capture',
    capture: TimelineCapture.create({ captureId: 'n', captureType: 'note', text: 'Invoice per quarter' }),
  } as const;
  timelines.put(session, { id: 'n', objectType: 'capture', objectId: 'n', detail });
  for (const [id, from, to] of [
    ['', 0, 800],
    ['later', 600, 800],
  ] as const) {
    const recap = recaps.begin(session, {
      id,
      kind: id ? 'episode' : 'session_full',
      started_at: session.started_at + from,
      end_at: session.started_at + to,
    });
    recaps.change(recap, { status: 'ready', title: id || 'All', summary: 'We talked.' });
  }
  const found = (query: string) =>
    list(query).files.flatMap(({ title, summary }) => (['All', 'later'].includes(title) ? [[title, summary]] : []));
  expect(found('hotel')).toEqual([['All', 'The hotel is close to the river.']]);
  expect(found('taxi').map(([title]) => title)).toEqual(['later', 'All']);
  expect(found('annchen').map(([title]) => title)).toEqual(['later', 'All']);
  expect(found('invoice quarter')).toEqual([['All', 'Invoice per quarter']]);
});

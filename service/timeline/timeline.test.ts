import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CreateQuickCaptureRequest, type TimelineBatch, TimelineStatus } from '../../common/services/timeline.ts';
import { encodeWav } from '../../common/wav.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { Files } from '../files/files.ts';
import { ListeningSessions, type Session } from '../listening/sessions.ts';
import { openStore, type Store } from '../store.ts';
import { Captures, type CapturesOptions } from './captures.ts';
import { TimelineStreams } from './timeline-streams.ts';
import { Timelines } from './timelines.ts';

let directory: string;
let store: Store;
let broker: Broker;
let account: number;
let chats: Chats;
let files: Files;
let sessions: ListeningSessions;
let timelines: Timelines;
let captures: Captures;
let session: Session;
let events: string[];

/** Begins where the last service has ended, with a recogniser that understands as much as it is given here. */
function startService(recogniser: Partial<CapturesOptions> = {}): void {
  store = openStore(directory);
  broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  chats = new Chats(store, broker);
  files = new Files(join(directory, 'files'), store, broker);
  timelines = new Timelines(store, broker);
  sessions = new ListeningSessions(store, broker, chats, timelines);
  const recognise = async (_: number, pcm: Uint8Array) => `${pcm.length} bytes`;
  const sentenceAt = (_: number, milliseconds: number) => `said after ${milliseconds} ms`;
  captures = new Captures({ broker, timelines, files, recognise, sentenceAt, ...recogniser });
  chats.clearAlso((chat) => {
    captures.deleteFiles(chat);
    sessions.deleteOfChat(account, chat.id);
  });
  events = [];
  broker.subscribe(account, ({ module, case: $case }) => events.push(`${module} ${$case}`));
}

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-timeline-'));
  startService();
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = sessions.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await finished();
  store.close();
  rmSync(directory, { recursive: true });
});

const put = (id: string, title = '') => timelines.put(session, { id, objectType: 'status', objectId: id, title });
const capture = (fields: object) => captures.create(session, CreateQuickCaptureRequest.create(fields));

async function upload(name: string, captureType: string, content: Uint8Array) {
  await files.append(account, name, 0, content);
  return captures.upload(session, { upload: name, size: content.length, captureType, fileName: name });
}

/** The captures as soon as none is processed any more, the newest first. */
async function finished() {
  await vi.waitFor(() => expect(timelines.unfinished('capture')).toEqual([]), 3000);
  return captures.list(session);
}

/** What a reader has of the timeline, told in the manner of the batches. */
function read(pageSize: number) {
  const reader = { rows: [] as string[], history: -1, batches: 0, status: 0, hasEnded: false, close: () => {} };
  const take = ({ events, olderBeforeSeq }: TimelineBatch) => {
    reader.batches++;
    for (const { kind } of events) {
      if (kind?.$case === 'itemChanged') reader.rows.push(`${kind.itemChanged.item?.id}${kind.itemChanged.item?.title}`);
      if (kind?.$case === 'itemRemoved') reader.rows.push(`${kind.itemRemoved.id} removed`);
      if (kind?.$case === 'statusChanged') reader.status = kind.statusChanged.status;
    }
    reader.history = olderBeforeSeq ?? reader.history;
  };
  const streams = new TimelineStreams(timelines);
  reader.close = streams.open(session, pageSize, take, () => (reader.hasEnded = true));
  return { reader, streams };
}

it('replaces a row at its place, and pages through the others', () => {
  const [first = 0, second = 0, third = 0] = ['a', 'b', 'c'].map((id) => put(id).seq);
  timelines.put(session, { id: 'd', objectType: 'chapter', objectId: '1' });
  expect(put('a', ' anew')).toMatchObject({ seq: first, sortSeq: first });
  const ids = (rows: readonly { id: string }[]) => rows.map(({ id }) => id).join('');
  expect(ids(timelines.rows(session))).toBe('abcd');
  expect(ids(timelines.rows(session, { limit: 2 }))).toBe('cd');
  expect(ids(timelines.rows(session, { beforeSeq: third, limit: 1 }))).toBe('b');
  expect(ids(timelines.rows(session, { objectType: 'status', limit: 1 }))).toBe('c');
  expect(ids(timelines.rowsAt(session, [third, second, 99]))).toBe('bc');
  expect(timelines.latestSeq(session)).toBeGreaterThan(third);
});

it('tells each reader the rows that they can place, and older ones when asked', () => {
  broker.commit(() => {
    for (let each = 0; each < 250; each++) put(`${each} `);
  });
  const { reader, streams } = read(10);
  expect([reader.rows.length, reader.rows[0], reader.status]).toEqual([10, '240 ', TimelineStatus.TIMELINE_STATUS_READY]);
  put('240 ', 'new');
  put('1 ', 'not read yet');
  expect([reader.rows.at(-1), reader.rows.length]).toEqual(['240 new', 11]);
  streams.loadOlder(session);
  streams.loadOlder(session);
  expect([reader.rows.length, reader.history > 0]).toEqual([211, true]);
  streams.loadOlder(session);
  expect([reader.rows.length, reader.history, reader.batches]).toEqual([251, 0, 5]);
  streams.loadOlder(session);
  expect(reader.batches).toBe(5);
  expect(reader.rows).toContain('1 not read yet');
  put('last');
  expect(reader.rows.at(-1)).toBe('last');
  timelines.removeObject(account, 'status', 'last');
  expect([reader.rows.at(-1), timelines.find(session, 'last')]).toEqual(['last removed', undefined]);
  streams.close(session.chat, 'gone');
  expect([reader.status, reader.hasEnded]).toEqual([TimelineStatus.TIMELINE_STATUS_INVALID_LISTENING_ID, true]);
  reader.close();
  put('unheard');
  expect(reader.rows.at(-1)).toBe('last removed');
});

it('makes captures that are ready once it is known what they tell', async () => {
  const { reader } = read(0);
  const at = session.started_at * 1000;
  expect(capture({ captureType: 'highlight', highlightedAtMs: at - 5 })).toMatchObject({ status: 'processing', markerMs: 0 });
  capture({ captureType: 'note', text: `\n  ${'long '.repeat(20)}\nand more` });
  await upload('Plan.MD', 'file', Buffer.from('\n# Plan\nOne'));
  await upload('../a.png', 'photo', Uint8Array.of(0, 1));
  await upload('Page.html', 'file', Buffer.from('<!doctype html>'));
  await upload('Audio.wav', 'recording', encodeWav(new Uint8Array(32_000)));
  const told = (await finished()).map(({ title, summary, fileType, status }) => [title, summary, fileType, status].join('|'));
  expect(told).toEqual([
    'Audio.wav|32000 bytes|wav|ready',
    'Page.html||html|ready',
    '../a.png||png|ready',
    'Plan.MD|# Plan\nOne|md|ready',
    `${'long '.repeat(12).trim()}|||ready`,
    '|said after 0 ms||ready',
  ]);
  expect(reader.rows).toHaveLength(12);
  expect(events).toEqual(expect.arrayContaining(['capture created', 'capture updated', 'listening timelineItem', 'resource created']));
});

it('takes captures of an ended session, at its end', async () => {
  sessions.close(session);
  const ended = { ...session, end_at: session.started_at + 7 };
  vi.spyOn(Date, 'now').mockReturnValue((session.started_at + 60) * 1000);
  expect(captures.create(ended, CreateQuickCaptureRequest.create({ captureType: 'highlight' })).markerMs).toBe(7000);
});

it('marks a moment once, however often the answer gets lost', () => {
  const mark = (highlightedAtMs: number) => capture({ captureType: 'highlight', highlightedAtMs }).captureId;
  const time = (session.started_at + 60) * 1000;
  vi.spyOn(Date, 'now').mockReturnValue(time);
  expect(mark(time)).toBe(mark(time));
  expect(mark(time - 10)).not.toBe(mark(time));
});

it('keeps a note once that is saved again, with its last words', async () => {
  const highlightedAtMs = session.started_at * 1000;
  const note = (text: string, time = highlightedAtMs) => capture({ captureType: 'note', text, highlightedAtMs: time }).captureId;
  const first = note('Bring two');
  expect([note('Bring two'), note('Bring three')]).toEqual([first, first]);
  expect(note('Bring three', highlightedAtMs + 1)).not.toBe(first);
  expect((await finished()).map(({ title, text }) => [title, text])).toEqual([
    ['Bring three', 'Bring three'],
    ['Bring three', 'Bring three'],
  ]);
  expect(timelines.captures.search(account, ['two'], 9)).toEqual([]);
});

it('makes one capture of an upload whose answer got lost, and none of half an upload', async () => {
  await files.append(account, 'a', 0, Buffer.from('one'));
  const ask = () => captures.upload(session, { upload: 'a', size: 3, captureType: 'file', fileName: 'a.txt' });
  const [{ captureId }, early] = await Promise.all([ask(), ask()]);
  expect([early.captureId, (await ask()).captureId]).toEqual([captureId, captureId]);
  await files.append(account, 'b', 0, Buffer.from('on'));
  await expect(captures.upload(session, { upload: 'b', size: 3, captureType: 'file', fileName: 'b' })).rejects.toThrow('missing');
  expect(await finished()).toHaveLength(1);
  expect(readdirSync(join(directory, 'files', String(account)))).toHaveLength(1);
});

it('keeps no file when there is no room for its capture', async () => {
  store.pragma(`max_page_count = ${store.pragma('page_count', { simple: true })}`);
  await expect(upload('a.txt', 'file', Buffer.from('one two '.repeat(5000)))).rejects.toThrow('full');
  expect(readdirSync(join(directory, 'files', String(account)))).toEqual([]);
  store.pragma('max_page_count = 1000000');
  expect(timelines.rows(session)).toEqual([]);
});

it.each([
  ['an unknown kind', { captureType: 'thought' }],
  ['an empty note', { captureType: 'note', text: ' \n' }],
  ['a note on the file of somebody else', { captureType: 'note', text: 'a', resourceId: 'abc' }],
])('refuses %s', (_, fields) => {
  expect(() => capture(fields)).toThrow(/there is no|the note is empty/);
  expect(timelines.rows(session)).toEqual([]);
});

it('finishes what the last service was still at, also without a recogniser', async () => {
  store.close();
  startService({ sentenceAt: () => new Promise(() => {}) });
  capture({ captureType: 'highlight' });
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(timelines.unfinished('capture')).toHaveLength(1);
  store.close();
  startService({ sentenceAt: () => Promise.reject(new Error('there is no recogniser')) });
  expect(await finished()).toMatchObject([{ summary: '', status: 'ready' }]);
});

it('finishes a capture when there is room again', async () => {
  capture({ captureType: 'highlight' });
  vi.spyOn(timelines, 'put').mockImplementationOnce(() => {
    throw new Error('database or disk is full');
  });
  expect(await finished()).toMatchObject([{ status: 'ready' }]);
});

it('leaves nothing of a deleted chat, or all of it where there is no room to delete', async () => {
  const { resourceId, captureId } = await upload('a.txt', 'file', Buffer.from('one'));
  await finished();
  expect(timelines.captures.search(account, ['txt'], 9)).toMatchObject([{ captureId, status: 'ready' }]);
  expect(timelines.captures.find(account + 1, captureId)).toBeUndefined();
  const chat = chats.find(account, session.chat)!;
  store.exec("CREATE TEMP TRIGGER full BEFORE DELETE ON listening BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END");
  expect(() => chats.delete(chat)).toThrow('full');
  expect(chats.list(account, 9)).toMatchObject([{ title: 'Today' }]);
  expect(readdirSync(join(directory, 'files', String(account)))).toEqual([resourceId]);
  expect(files.find(account, resourceId)).toBeDefined();

  store.exec('DROP TRIGGER full');
  chats.delete(chat);
  expect(files.find(account, resourceId)).toBeUndefined();
  expect(timelines.rows(session)).toEqual([]);
  await vi.waitFor(() => expect(readdirSync(join(directory, 'files', String(account)))).toEqual([]));
  expect([files.texts.search(account, ['one'], 9), timelines.captures.search(account, ['txt'], 9)]).toEqual([[], []]);
});

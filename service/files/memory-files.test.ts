import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { TimelineCapture } from '../../common/services/timeline.ts';
import type { BrokerEvent } from '../broker.ts';
import { ServiceContext } from '../context.ts';
import { listFiles } from './list.ts';
import { MemoryFiles } from './memory-files.ts';

let directory: string;
let context: ServiceContext;
let files: MemoryFiles;
let ada: number;
let events: BrokerEvent[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-memory-files-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ada = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email').account;
  files = new MemoryFiles(context);
  events = [];
  context.broker.onEvent((event) => events.push(event));
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const add = (name: string, text: string, source: string, sourceId: string | number) =>
  context.files.add(ada, { name, type: 'md', source, source_id: String(sourceId), tag: '', content: Buffer.from(text) });

const detail = async (file_id: string, include = ['preview', 'source', 'topics', 'versions']) => {
  const { sourceJson = '{}', ...rest } = await files.detail(ada, { file_id, include });
  return { ...rest, source: JSON.parse(sourceJson) };
};

const listed = () => listFiles(context, ada, { query: '', limit: 9 }).files.map(({ fileId }) => fileId);

function listen() {
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = context.listenings.begin({ account: ada, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  context.chats.rename(context.chats.find(ada, session.chat) ?? expect.fail(), 'Kick-off');
  const capture = TimelineCapture.create({
    ...{ captureId: 'n', captureType: 'note', title: 'Venue', text: 'Ask at www.example.com', markerMs: 2500 },
    ...{ chatId: String(session.chat), listeningId: String(session.id) },
  });
  context.transcripts.add(session, [{ words: 'we need a room for forty', startMs: 2000, endMs: 3000, source: 'microphone' }]);
  context.timelines.put(session, { id: 'n', objectType: 'capture', objectId: 'n', detail: { $case: 'capture', capture } });
  return session;
}

it('names the chat and the order that have led to a file', async () => {
  const { chats, tasks } = context;
  const chat = chats.create(ada, { type: 'main_chat', title: 'Travel' });
  chats.messages.add(chat, { role: 'user', text: 'Collect everything about Lisbon' });
  const task = tasks.suggest(ada, { chat: chat.id, routine: '', subject: 'Lisbon', time_zone: 'UTC' });
  chats.messages.add(chat, { role: 'user', text: 'Thanks' });
  context.store.exec("UPDATE chat_message SET created_at = created_at + 60 WHERE text = 'Thanks'");
  const made = await add('Lisbon.md', '# Lisbon', 'artifacts', `task/${task.id}`);
  expect(await detail(made)).toMatchObject({
    file: { fileId: made, artifactId: made, origin: 'zelu_generated', sourceKind: 'chat', sizeBytes: 8 },
    source: { source_kind: 'chat', title: 'Travel', quote: 'Collect everything about Lisbon' },
    versions: { items: [{ versionNo: 1, isCurrent: true }] },
  });
  const prepared = await add('Weekly.md', '# Weekly', 'meetings', 'w');
  expect(await detail(prepared)).toMatchObject({ source: { source_kind: 'calendar' } });
  expect(await detail(made, [])).toMatchObject({ file: { fileId: made }, preview: undefined, source: {}, versions: undefined });
});

it('pages through the versions of a file', async () => {
  const id = await add('Plan.md', '1', 'uploads', 0);
  for (const text of ['2', '3']) await context.files.rewrite(ada, context.files.find(ada, id) ?? expect.fail(), text);
  const page = files.versions(ada, { artifact_id: id, cursor: undefined, limit: 2 });
  expect(page.versions.map(({ versionNo, isCurrent }) => [versionNo, isCurrent])).toEqual([
    [3, true],
    [2, false],
  ]);
  const last = files.versions(ada, { artifact_id: id, cursor: page.nextCursor, limit: 2 });
  expect([last.versions.map(({ versionNo }) => versionNo), last.nextCursor]).toEqual([[1], undefined]);
});

it('deletes a file, a note and a link wherever they are found, but neither a message nor a recap', async () => {
  const session = listen();
  context.recaps.begin(session, { id: '', kind: 'session_full', started_at: 1, end_at: 2 });
  const file = await add('Plan.md', 'The plan.', 'uploads', 0);
  const chat = context.chats.create(ada, { type: 'main_chat' });
  const message = context.chats.messages.add(chat, { role: 'user', text: 'See https://a.example' });
  expect(await detail('note:n')).toMatchObject({
    preview: { mode: 'text', payloadJson: '"Ask at www.example.com"' },
    source: { source_kind: 'listening_session', title: 'Kick-off', quote: 'We need a room for forty.' },
  });
  const link = listed().find((id) => id.startsWith('link:')) ?? expect.fail();
  expect(await detail(link)).toMatchObject({ file: { title: 'a.example' }, source: { quote: 'See https://a.example' } });

  events = [];
  for (const file_id of [file, 'note:n', link])
    expect(files.delete(ada, { file_id })).toMatchObject({ fileId: file_id, status: 'deleted' });
  expect(events.filter((event) => event.case === 'deleted').map(({ objectId }) => objectId)).toEqual([file, 'link:1', 'note:n', link]);
  expect(listed()).toEqual(['recap:1']);
  for (const file_id of ['recap:1', file, 'note:n', link]) expect(() => files.delete(ada, { file_id })).toThrow('no such file');
  expect(context.timelines.captures.find(ada, 'n')).toBeUndefined();
  expect(context.chats.messages.find(chat, message.id)?.text).toBe('See https://a.example');
});

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureChannel } from '../../common/capture.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { Conversations } from '../chat/conversations.ts';
import { Files } from '../files/files.ts';
import { Contributions } from '../listening/contributions.ts';
import { ListeningEfforts, paceOf } from '../listening/effort.ts';
import { ListeningSessions, type Session } from '../listening/sessions.ts';
import { Transcripts } from '../listening/transcripts.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { Todos } from '../todos/todos.ts';
import { RoutinesAtWork, type Sources } from './at-work.ts';
import { Routines } from './routines.ts';

let directory: string;
let store: Store;
let account: number;
let sources: Sources;
let efforts: ListeningEfforts;
let sessions: ListeningSessions;
let session: Session;
let patience: number;

/** Begins where the last service has ended. */
function startService(): void {
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  const chats = new Chats(store, broker);
  const routines = new Routines(store, broker, chats);
  const files = new Files(join(directory, 'files'), store, broker);
  const timelines = new Timelines(store, broker);
  const contributions: Contributions = new Contributions((listening) => paceOf(store, listening));
  const assistant = { isNote: () => false, answer: async () => {} };
  const conversations = new Conversations({ chats, routines, files, assistant, takeFailure: () => false, pace: () => undefined });
  const transcripts = new Transcripts(store, () => false);
  sources = {
    store,
    broker,
    chats,
    conversations,
    files,
    todos: new Todos(store, broker),
    timelines,
    transcripts,
    contributions,
    routines,
  };
  efforts = new ListeningEfforts(store, broker, (changed) => contributions.review(changed));
  sessions = new ListeningSessions(store, broker, chats, timelines, (changed) => contributions.review(changed));
  new RoutinesAtWork(sources, () => patience);
  chats.clearAlso((chat) => sessions.deleteOfChat(chat.account, chat.id));
}

beforeEach(() => {
  patience = 20;
  directory = mkdtempSync(join(tmpdir(), 'zelu-at-work-'));
  startService();
  sources.routines.enableForListening(account);
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = sessions.begin({
    account,
    run: 'a',
    device,
    title: 'Today',
    proactiveVariant: '',
    meetingOccurrenceId: '',
    timeZone: 'Europe/Lisbon',
  });
  efforts.begin(session);
});
afterEach(async () => {
  // Each routine that has told something writes it down.
  await vi.waitFor(() => {
    const outputs = sources.routines.outputs.ofListening(session);
    const authors = (isFile: boolean) =>
      new Set(outputs.filter((each) => each.state === 'told' && (each.type === 'file') === isFile).map(({ routine }) => routine));
    expect(authors(true)).toEqual(authors(false));
  });
  store.close();
  rmSync(directory, { recursive: true });
});

const say = (words: string, startMs = 0, source: CaptureChannel = 'microphone') =>
  sources.transcripts.add(session, [{ words, startMs, endMs: startMs + 1000, source }]);
const suggested = () => sources.todos.list(account, { limit: 9, offset: 0, stage: 'suggestion' });
/** What the timeline tells of each question. */
const questions = () =>
  sources.timelines.rows(session).flatMap(({ detail }) => {
    return detail?.$case === 'listeningMessage' ? [[detail.listeningMessage.status, detail.listeningMessage.text]] : [];
  });
const chatOf = (templateId: string) => {
  const { id = '' } = sources.routines.atWork(account).find((routine) => routine.templateId === templateId) ?? {};
  return sources.chats.messages.recent(sources.chats.findOfRoutine(account, id)!, 9);
};

it('makes a promise a suggested to-do, with all that belongs to it', async () => {
  say('i will send the report by friday');
  say('as i said i will send the report by friday', 5000);
  const [todo, ...others] = suggested();
  expect(others).toEqual([]);
  expect(todo).toMatchObject({ content: 'Send the report' });
  expect(new Date(todo!.deadline_at! * 1000).getUTCDay()).toBe(5);
  const row = { objectType: 'todo', objectId: todo!.id_str, actorType: 'sidekick', title: 'Send the report' };
  expect(sources.timelines.rows(session)).toMatchObject([row]);
  expect(chatOf('meeting-follow-up')).toMatchObject([{ listening: { title: 'Today' }, cardsJson: [expect.stringContaining('TodoCard')] }]);

  const [file] = await vi.waitFor(() => {
    const files = sources.files.recent(account, 9);
    expect(files).toHaveLength(1);
    return files;
  });
  expect(await sources.files.readText(account, file!)).toBe('# Meeting follow-up\n\nToday\n\n- I will send the report by Friday\n');

  sources.todos.delete(account, todo!.id_str);
  expect(sources.timelines.rows(session)).toEqual([]);
  sources.chats.delete(sources.chats.find(account, session.chat)!);
  expect(sources.files.recent(account, 9)).toEqual([]);
});

it('keeps the questions that nobody answers', async () => {
  say('what time does the train leave');
  say('who has the tickets', 20_000);
  expect(questions()).toEqual([
    ['writing', ''],
    ['writing', ''],
  ]);
  say('i think anna has them', 22_000, 'systemAudio');
  await vi.waitFor(() =>
    expect(questions()).toEqual([
      ['', 'What time does the train leave?'],
      ['withdrawn', ''],
    ]),
  );
  expect(chatOf('question-keeper')).toHaveLength(1);
});

it('tells after a restart what was found before', async () => {
  patience = 60_000;
  say('what time does the train leave');
  store.close();
  patience = 20;
  startService();
  await vi.waitFor(() => expect(questions()).toEqual([['', 'What time does the train leave?']]));
});

it('writes nothing for a routine that is paused, nor while it is to be silent', async () => {
  say('what time does the train leave');
  for (const { id } of sources.routines.atWork(account)) sources.routines.setStatus(account, id, 'paused');
  expect(questions()).toEqual([['withdrawn', '']]);
  say('i will send the report by friday', 5000);
  for (const { id } of sources.routines.list(account)) sources.routines.setStatus(account, id, 'active');
  say('who has the tickets', 20_000);
  efforts.change(account, { level: 'silent' }, session);
  say('i will send the slides by friday', 25_000);
  await vi.waitFor(() =>
    expect(questions()).toEqual([
      ['withdrawn', ''],
      ['withdrawn', ''],
    ]),
  );
  expect(suggested()).toEqual([]);
});

it('suggests what was dropped when it is said again', () => {
  say('i will send the report by friday');
  say('i will call the bank', 5000);
  const [followUp] = sources.routines.atWork(account);
  for (const status of ['paused', 'active']) sources.routines.setStatus(account, followUp!.id, status);
  expect(sources.routines.outputs.found()).toEqual([]);
  say('i will call the bank', 10_000);
  expect(sources.routines.outputs.found()).toMatchObject([{ task: 'call the bank' }]);
});

it('turns on what works while the user listens once, and nothing that they have deleted', () => {
  const [first] = sources.routines.atWork(account);
  sources.routines.setStatus(account, first!.id, 'closed');
  sources.routines.enableForListening(account);
  expect(sources.routines.atWork(account)).toHaveLength(1);
});

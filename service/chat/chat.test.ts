import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import {
  type ChatListBatch,
  ChatMessageReference,
  type ChatMessageTool,
  type ChatSessionBatch,
  SendChatMessageRequest,
} from '../../common/services/chat/chat.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import type { StoredFile } from '../files/files.ts';
import { ListeningSessions } from '../listening/sessions.ts';
import { Routines } from '../routines/routines.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { ChatLists } from './chat-lists.ts';
import { type Chat, Chats } from './chats.ts';
import { Conversations } from './conversations.ts';
import type { Assistant, Reply } from './reply.ts';

let directory: string;
let store: Store;
let account: number;
let chats: Chats;
let routines: Routines;
let conversations: Conversations;
/** What the assistant does with the next message. */
let answer: (reply: Reply) => Promise<void>;
let failing: boolean;

function startService(): void {
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  chats = new Chats(store, broker);
  routines = new Routines(store, broker, chats);
  new ListeningSessions(store, broker, chats, new Timelines(store, broker));
  const assistant: Assistant = {
    answer: ({ message }, reply) => {
      if (!message.text.endsWith('?')) chats.messages.remember(message);
      return answer(reply);
    },
  };
  const takeFailure = () => failing;
  const files = { find: (_: number, id: string) => ({ name: `${id}.txt` }) as StoredFile };
  conversations = new Conversations({ chats, files, routines, assistant, takeFailure, pace: () => 4 });
}

beforeEach(() => {
  vi.useFakeTimers();
  directory = mkdtempSync(join(tmpdir(), 'zelu-chats-'));
  startService();
  failing = false;
  answer = async (reply) => void (await reply.write('12 May'));
});
afterEach(() => {
  vi.useRealTimers();
  store.close();
  rmSync(directory, { recursive: true });
});

const newChat = () => chats.create(account, { type: 'main_chat' });

/** A page that applies each batch: what it shows, and all that it was told of its run. */
class Page {
  readonly messages = new Map<string, { text: string; gapToken: string; tools: ChatMessageTool[]; sortKey: string }>();
  readonly told: unknown[] = [];
  /** The text of each item that it didn't have before. */
  readonly added: string[] = [];
  composer: ChatSessionBatch['composer'];
  readonly close: () => void;

  constructor(chat: Chat, client = 'ada', pageSize = 0) {
    this.close = conversations.open(chat, client, pageSize, ({ events, composer }) => {
      for (const { kind } of events) {
        if (kind?.$case === 'messageChanged') {
          const message = kind.messageChanged.message!;
          if (!this.messages.has(message.id)) this.added.push(message.text);
          this.messages.set(message.id, message);
        } else if (kind?.$case === 'messageRemoved') this.messages.delete(kind.messageRemoved.id);
        else if (kind?.$case === 'sendStateChanged') this.told.push(kind.sendStateChanged.outcome || kind.sendStateChanged.phase);
        else if (kind?.$case === 'serverTurnStateChanged') this.told.push({ isRunning: kind.serverTurnStateChanged.isRunning });
      }
      this.composer = composer ?? this.composer;
    });
  }

  get texts(): string[] {
    return [...this.messages.values()].toSorted((a, b) => (a.sortKey < b.sortKey ? -1 : 1)).map(({ text }) => text);
  }
}

const send = (chat: Chat, text: string, client = 'ada', more: Partial<SendChatMessageRequest> = {}) =>
  conversations.send(chat, { id: client, timezone: '' }, SendChatMessageRequest.create({ text, ...more }));
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

it('answers a message bit by bit, to all who have the chat open', async () => {
  const chat = newChat();
  const [page, other] = [new Page(chat), new Page(chat, 'grace')];
  answer = async (reply) => {
    await reply.show({ id: 'search', name: 'search', status: 'calling' });
    await reply.show({ id: 'search', name: 'search', status: 'finish' });
    await reply.write('12 May');
  };
  expect(send(chat, 'When do I fly?')).toBe(true);
  expect([page.texts, page.told, other.told]).toEqual([['When do I fly?'], [1], [{ isRunning: true }]]);
  expect(page.composer).toMatchObject({ canSend: false, canStop: true });
  expect(send(chat, 'Hello?')).toBe(false);
  await pass(50);
  expect([...page.messages.keys()].at(-1)).toMatch(/^tools:/);
  await pass(300);
  expect(page.texts).toEqual(['When do I fly?', '', '12 M']);
  // Who comes now sees the same, and hears that the answer still grows.
  const late = new Page(chat);
  expect([late.texts, late.told, late.composer]).toEqual([page.texts, [1], page.composer]);
  await pass(100);
  for (const { texts, composer } of [page, other, late]) {
    expect([texts, composer]).toEqual([['When do I fly?', '12 May'], { canSend: true, canStop: false, stopToken: '' }]);
  }
  expect([page.told, other.told.at(-1)]).toEqual([[1, 'success'], { isRunning: false }]);
  expect([...page.messages.values()].at(-1)?.tools).toMatchObject([{ id: 'search', status: 'finish' }]);
  expect(send(chat, 'Thanks')).toBe(true);
});

it('refuses what says nothing, and who has not opened the chat', () => {
  const chat = newChat();
  expect(send(chat, 'Hello')).toBe(false);
  new Page(chat);
  expect([send(chat, ' '), send(chat, 'Hello', 'grace')]).toEqual([false, false]);
  expect(send(chat, '', 'ada', { refer: ChatMessageReference.create({ resourceIds: ['a'] }) })).toBe(true);
  expect(chats.find(account, chat.id)?.title).toBe('a.txt');
});

it('keeps what an answer has when it is stopped', async () => {
  const chat = newChat();
  const page = new Page(chat);
  send(chat, 'When do I fly?');
  await pass(50);
  conversations.interrupt(chat, 'ada', 'of an earlier run');
  conversations.interrupt(chat, 'ada', page.composer!.stopToken);
  await pass(0);
  expect([page.texts, page.told]).toEqual([
    ['When do I fly?', '12 M'],
    [1, 'interrupted'],
  ]);
  expect(send(chat, 'And then?')).toBe(true);
});

it('takes a failed message again in its place', async () => {
  const chat = newChat();
  const page = new Page(chat);
  answer = async (reply) => {
    await reply.write('Half');
    throw new Error('lost');
  };
  send(chat, 'When do I fly?');
  await pass(100);
  expect([page.texts, page.told]).toEqual([
    ['When do I fly?', 'Half'],
    [1, 'error'],
  ]);
  answer = async (reply) => void (await reply.write('Soon'));
  page.added.length = 0;
  send(chat, 'When do I fly?');
  expect([page.texts, page.added]).toEqual([['When do I fly?'], []]);
  await pass(100);
  expect(page.texts).toEqual(['When do I fly?', 'Soon']);
  failing = true;
  send(chat, 'When do I fly?');
  await pass(0);
  expect([page.texts, page.told.at(-1)]).toEqual([['When do I fly?', 'Soon', 'When do I fly?'], 'error']);
});

it('leaves no answer growing when the service died', async () => {
  const chat = newChat();
  new Page(chat);
  send(chat, 'When do I fly?');
  await pass(50);
  store.close();
  startService();
  const page = new Page(chat);
  expect([page.texts, page.told, page.composer?.canSend]).toEqual([['When do I fly?', '12 M'], ['error'], true]);
  expect(new Page(chat, 'phone').told).toEqual([]);
  // What is asked after it makes up for it.
  send(chat, 'And back?', 'phone');
  await pass(200);
  expect(new Page(chat).told).toEqual([]);
});

it('tells a long chat page by page', async () => {
  const chat = newChat();
  for (let each = 1; each <= 7; each++) chats.messages.add(chat, { text: String(each) });
  const page = new Page(chat, 'ada', 3);
  const gap = () => [...page.messages.values()].filter(({ gapToken }) => gapToken).map(({ text, gapToken }) => [text, gapToken]);
  expect([page.texts, gap()]).toEqual([['5', '6', '7'], [['5', expect.any(String)]]]);
  conversations.loadOlder(chat, '1');
  expect(page.texts).toHaveLength(3);
  conversations.loadOlder(chat, gap()[0]![1]!);
  expect([page.texts, gap()]).toEqual([['1', '2', '3', '4', '5', '6', '7'], []]);
});

it('finds what the user told, but no questions, no answers and nothing of others', async () => {
  const chat = newChat();
  new Page(chat);
  send(chat, 'The Lisbon flight leaves at "9:40".\nOn 12 May.');
  await pass(200);
  send(chat, 'When is the flight?');
  await pass(200);
  const search = (...words: string[]) => chats.messages.search(account, words, 9).map(({ text, chatTitle }) => [text.length, chatTitle]);
  expect(search('flights', 'nowhere')).toEqual([[46, 'The Lisbon flight leaves at "9:40".']]);
  expect([search('"May"'), search(), chats.messages.search(account + 1, ['flight'], 9)]).toEqual([search('May'), [], []]);
  chats.delete(chat);
  expect(search('flight')).toEqual([]);
});

it('tells the cards below an answer as a part of it, also to who comes later', async () => {
  const chat = newChat();
  const page = new Page(chat);
  answer = async (reply) => {
    reply.addBelow({ cardId: 'a', type: 'GenericCard' });
    await reply.write('Found');
  };
  send(chat, 'Hello');
  await pass(200);
  for (const each of [page, new Page(chat)]) {
    expect([...each.messages].toSorted(([, a], [, b]) => (a.sortKey < b.sortKey ? -1 : 1)).map(([id, { text }]) => [id, text])).toEqual([
      ['1', 'Hello'],
      ['2', 'Found'],
      ['2:1', ''],
    ]);
  }
});

it('says when there is no room for a message or its answer, and goes on when there is', async () => {
  const chat = newChat();
  const page = new Page(chat);
  const limit = (pages: unknown) => store.pragma(`max_page_count = ${pages}`);
  const used = () => store.pragma('page_count', { simple: true });
  limit(used());
  expect(() => send(chat, 'x'.repeat(100_000))).toThrow('full');
  expect([page.texts, page.told, page.composer?.canSend]).toEqual([[], [], true]);
  limit(1_000_000);
  answer = async (reply) => {
    await reply.write('Long');
    limit(used());
    await reply.show({ id: 'a', name: 'a', status: 'finish', desc: 'x'.repeat(100_000) });
  };
  expect(send(chat, 'Hello')).toBe(true);
  await pass(200);
  expect([page.texts, page.told, page.composer?.canSend]).toEqual([['Hello', 'Long'], [1, 'error'], true]);
  limit(1_000_000);
  expect(send(chat, 'Again')).toBe(true);
});

it('leaves nothing of a deleted account, also while it gets an answer', async () => {
  const chat = newChat();
  const page = new Page(chat);
  send(chat, 'The flight leaves at 9:40.');
  await pass(50);
  new Accounts(store, Date.now).delete(account);
  await pass(200);
  expect(page.told).toEqual([1]);
  const count = (table: string) => store.prepare(`SELECT count(*) FROM ${table}`).pluck().get();
  expect(['chat', 'chat_message', 'chat_run', 'event_sequence'].map(count)).toEqual([0, 0, 0, 0]);
  expect(store.prepare("SELECT count(*) FROM chat_note WHERE chat_note MATCH 'flight'").pluck().get()).toBe(0);
});

it('clears a deleted chat on all pages, and begins it anew', async () => {
  const chat = newChat();
  const page = new Page(chat);
  send(chat, 'Forget this');
  await pass(50);
  chats.delete(chat);
  await pass(100);
  expect([page.texts, page.told.at(-1), page.composer?.canSend]).toEqual([[], 'cancelled', true]);
  expect(send(chat, 'Hello again')).toBe(true);
  expect(chats.find(account, chat.id)).toMatchObject({ title: 'Hello again', is_listed: 1 });
});

it('lists chats with something in them, and tells how their answers stand', async () => {
  const lists = new ChatLists(chats, routines, (chat) => conversations.isResponding(chat));
  const rows = new Map<string, unknown>();
  const batches: ChatListBatch[] = [];
  const close = lists.open(account, 'ada', (batch) => {
    batches.push(batch);
    for (const { kind } of batch.events) {
      if (kind?.$case === 'summaryRemoved') rows.delete(kind.summaryRemoved.chatId);
      else if (kind)
        rows.set(kind.summaryChanged.summary!.chatId, [kind.summaryChanged.summary!.title, kind.summaryChanged.summary!.replyState]);
    }
  });
  const chat = newChat();
  new Page(chat);
  await pass(0);
  expect(batches).toEqual([{ events: [] }]);
  send(chat, 'Hello');
  await pass(0);
  expect([...rows.values()]).toEqual([['Hello', 1]]);
  await pass(100);
  expect([...rows.values()]).toEqual([['Hello', 2]]);
  chats.rename(chat, 'Mine');
  await pass(0);
  expect([...rows.values()]).toEqual([['Mine', 2]]);
  chats.delete(chat);
  await pass(0);
  expect(rows.size).toBe(0);
  close();
});

it('lists many chats page by page', async () => {
  for (let each = 0; each < 120; each++) chats.create(account, { type: 'main_chat', title: String(each), isListed: true });
  await pass(0);
  const lists = new ChatLists(chats, routines, () => false);
  const rows = new Map<string, boolean>();
  const steps: unknown[] = [];
  lists.open(account, 'ada', ({ events }) => {
    for (const { kind } of events) {
      if (kind?.$case === 'summaryChanged') rows.set(kind.summaryChanged.summary!.title, kind.summaryChanged.summary!.loadMoreMarker);
    }
    steps.push([rows.size, [...rows].filter(([, isMarked]) => isMarked).map(([title]) => title)]);
  });
  for (let each = 0; each < 3; each++) lists.loadMore(account, 'ada');
  lists.loadMore(account, 'grace');
  lists.refresh(account, 'ada');
  expect(steps).toEqual([
    [50, ['70']],
    [100, ['20']],
    [120, []],
    [120, ['70']],
  ]);
});

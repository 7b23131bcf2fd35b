import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { Accounts } from '../service/accounts/accounts.ts';
import { Broker } from '../service/broker.ts';
import { ChatLists } from '../service/chat/chat-lists.ts';
import { Chats } from '../service/chat/chats.ts';
import { Conversations } from '../service/chat/conversations.ts';
import { Routines } from '../service/routines/routines.ts';
import { openStore, type Store } from '../service/store.ts';
import { perSecond, report } from './support.ts';

const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-chats-'));
let store: Store;
let broker: Broker;
let chats: Chats;
let routines: Routines;

beforeAll(() => {
  store = openStore(directory);
  broker = new Broker(store, () => {});
  chats = new Chats(store, broker);
  routines = new Routines(store, broker, chats);
});
afterAll(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const newAccount = (name: string) => new Accounts(store, Date.now).enter({ email: `${name}@example.com` }, 'email').account;

it('opens a long chat as fast as a short one', async () => {
  const account = newAccount('ada');
  const assistant = { isNote: () => true, answer: async () => {} };
  const options = { chats, routines, assistant, files: { find: () => undefined }, takeFailure: () => false, pace: () => undefined };
  const conversations = new Conversations(options);
  const open = (messages: number) => {
    const chat = chats.create(account, { type: 'main_chat' });
    broker.commit(() => {
      for (let each = 0; each < messages; each++) chats.messages.add(chat, { role: 'user', text: `Message ${each}` }, true);
    });
    return perSecond(() => conversations.open(chat, 'ada', 0, () => {})());
  };
  const short = await open(100);
  report({ name: 'opening a chat of 10,000 messages, against 100', value: short / (await open(10_000)), unit: 'times', most: 1.3 });
});

it('lists many chats as fast as a few', async () => {
  const lists = new ChatLists(chats, routines, () => false);
  const open = (name: string, count: number) => {
    const account = newAccount(name);
    broker.commit(() => {
      for (let each = 0; each < count; each++) chats.create(account, { type: 'main_chat', title: `Chat ${each}`, isListed: true });
    });
    return perSecond(() => lists.open(account, name, () => {})());
  };
  const few = await open('grace', 50);
  report({ name: 'the first rows of 5,000 chats, against 50', value: few / (await open('ines', 5000)), unit: 'times', most: 1.3 });
});

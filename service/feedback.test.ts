import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Broker } from './broker.ts';
import { Chats } from './chat/chats.ts';
import { Feedbacks } from './feedback.ts';
import { RoutineOutputs } from './routines/outputs.ts';
import { openStore, type Store } from './store.ts';

let directory: string;
let store: Store;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-feedback-'));
  store = openStore(directory);
  store.exec('CREATE TABLE account (id INTEGER PRIMARY KEY); INSERT INTO account VALUES (1), (2)');
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

it('keeps the last rating of each answer, and counts a repeated event once', () => {
  const chats = new Chats(store, new Broker(store, () => {}));
  const feedbacks = new Feedbacks(store, chats, new RoutineOutputs(store));
  const chat = chats.create(1, { type: 'main_chat' });
  const targetOf = (role: string) => {
    const { id } = chats.messages.add(chat, { role, text: 'Hello' });
    return { type: 'zelu_answer_turn', chat_id: chat.id, message_id: Number(id) } as const;
  };
  const target = targetOf('assistant');
  const good = { client_event_id: 'a', target, feedback_kind: 'positive', reason_codes: [], note: null } as const;
  const bad = { client_event_id: 'b', target, feedback_kind: 'negative', reason_codes: ['other'], note: 'Too long' } as const;
  expect(feedbacks.find(1, target)).toBeUndefined();
  for (const rating of [good, bad, good]) feedbacks.rate(1, { ...rating, reason_codes: [...rating.reason_codes] });
  expect(feedbacks.find(1, target)).toEqual({ feedback_kind: 'negative', reason_codes: ['other'], note: 'Too long' });

  const rate = (account: number, target: ReturnType<typeof targetOf>) =>
    feedbacks.rate(account, { ...good, client_event_id: 'c', reason_codes: [], target });
  expect(() => rate(2, target)).toThrow('there is no such answer');
  expect(() => rate(1, targetOf('user'))).toThrow('there is no such answer');
  expect(feedbacks.find(2, target)).toBeUndefined();
  chats.delete(chat);
  expect(store.prepare('SELECT count(*) AS count FROM answer_rating').get()).toEqual({ count: 0 });
});

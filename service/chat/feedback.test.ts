import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Broker } from '../broker.ts';
import { Insights } from '../insights/insights.ts';
import { ListeningSessions } from '../listening/sessions.ts';
import { RoutineOutputs } from '../routines/outputs.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { Chats } from './chats.ts';
import { Feedbacks } from './feedback.ts';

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
  const broker = new Broker(store, () => {});
  const chats = new Chats(store, broker);
  const listenings = new ListeningSessions(store, broker, chats, new Timelines(store, broker));
  const feedbacks = new Feedbacks(store, chats, listenings, new RoutineOutputs(store), new Insights(store, broker, chats));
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

it('takes ratings of what a routine has told, and of nothing that isn’t there', () => {
  const broker = new Broker(store, () => {});
  const chats = new Chats(store, broker);
  const outputs = new RoutineOutputs(store);
  const listenings = new ListeningSessions(store, broker, chats, new Timelines(store, broker));
  const feedbacks = new Feedbacks(store, chats, listenings, outputs, new Insights(store, broker, chats));
  const device = { id: 'd', type: 'desktop', name: 'd' };
  const session = listenings.begin({ account: 1, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  const output = outputs.add(session, '7', 'question', { words: 'who has the key', startMs: 0, endMs: 1, source: 'microphone' });
  const target = {
    type: 'routine_output',
    routine_id: '7',
    output_id: String(output.id),
    listening_chat_id: session.chat,
    object_type: 'listening_message',
  } as const;
  const rate = (account = 1, change = {}) =>
    feedbacks.rate(account, {
      client_event_id: 'a',
      target: { ...target, ...change },
      feedback_kind: 'negative',
      reason_codes: [],
      note: null,
    });
  expect(() => rate()).toThrow('there is no such answer');
  outputs.change(output, { state: 'told' });
  expect(feedbacks.find(1, target)).toBeUndefined();
  rate();
  expect(feedbacks.find(1, target)).toMatchObject({ feedback_kind: 'negative' });
  expect(() => rate(2)).toThrow();
  for (const change of [{ routine_id: '8' }, { output_id: '99' }, { listening_chat_id: 99 }, { object_type: 'task' }])
    expect(() => rate(1, change)).toThrow('there is no such answer');
});

import { afterEach, expect, it, vi } from 'vitest';
import { notify } from '../../ui/notices/notify.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { AnswerRatings, type AnswerTurnTarget, answerTurnTarget } from './answer-ratings.ts';

const target = (message_id: number): AnswerTurnTarget => ({ type: 'zelu_answer_turn', chat_id: 1, message_id });
const rated = (id: number, feedback_kind: string) => ({ target: target(id), feedback: { feedback_kind, reason_codes: [], note: null } });

function create() {
  const api = {
    current: vi.fn(async (_: readonly AnswerTurnTarget[]): Promise<unknown> => ({ items: [] })),
    content: vi.fn(async (_: object) => {}),
  };
  const ratings = new AnswerRatings(api);
  return { api, ratings, reaction: (id = 7) => ratings.recordOf(target(id)).reaction };
}
const settled = () => new Promise((resolve) => setTimeout(resolve));
const failed = vi.spyOn(notify, 'error');

afterEach(() => failed.mockClear());

const answer = {
  role: 'assistant',
  text: 'Yes',
  msgId: '7:1',
  cards: [],
  pending: false,
  isStreaming: false,
  isError: false,
} as unknown as ChatMessageVM;

it.each<[string, object, number | null]>([
  ['streams', { isStreaming: true }, 1],
  ['is pending', { pending: true }, 1],
  ['says that a run failed', { isError: true }, 1],
  ['is empty', { text: ' ' }, 1],
  ['is the user’s', { role: 'user' }, 1],
  ['is only in this page', { msgId: 'local-error-7-1' }, 1],
  ['belongs to no chat yet', {}, null],
])('offers no rating for what %s', (_, fields, chatId) => {
  expect(answerTurnTarget(answer, 1)).toEqual(target(7));
  expect(answerTurnTarget({ ...answer, ...fields }, chatId)).toBeUndefined();
});

it('reads each rating once, in requests of at most fifty, and again after a failure', async () => {
  const { api, ratings, reaction } = create();
  const targets = Array.from({ length: 60 }, (_, index) => target(index + 1));
  api.current.mockRejectedValueOnce(new Error('Gone')).mockResolvedValueOnce({ items: [rated(51, 'negative')] });
  ratings.request([...targets, target(1)]);
  await settled();
  expect(api.current.mock.calls.map(([asked]) => asked.length)).toEqual([50, 10]);
  expect([reaction(51), reaction(52), failed.mock.calls]).toEqual(['down', undefined, []]);
  ratings.request(targets);
  ratings.request(targets);
  expect(api.current.mock.calls.map(([asked]) => asked.length)).toEqual([50, 10, 50]);
});

it('keeps the user’s choice over what the service still answers, and sends it once', async () => {
  const { api, ratings, reaction } = create();
  api.current.mockResolvedValue({ items: [rated(7, 'negative')] });
  ratings.request([target(7)]);
  const record = ratings.recordOf(target(8));
  void ratings.submitPositive(target(7));
  expect([reaction(), ratings.recordOf(target(7)).submitting]).toEqual(['up', true]);
  void ratings.submitNegative(target(7), ['other']);
  await settled();
  await ratings.submitPositive(target(7));
  expect([reaction(), api.content.mock.calls.length, ratings.recordOf(target(8)) === record]).toEqual(['up', 1, true]);
});

it('takes back what the service refuses, and tries the same again as the same event', async () => {
  const { api, ratings, reaction } = create();
  await ratings.submitPositive(target(7));
  api.content.mockRejectedValue(new Error('Refused'));
  await ratings.submitNegative(target(7), ['other'], ' Too long ');
  expect([reaction(), failed.mock.calls.length]).toEqual(['up', 1]);
  await ratings.submitNegative(target(7), ['other'], 'Too long');
  await ratings.submitNegative(target(7), ['other'], 'Too short');
  const [first, second, third, fourth] = api.content.mock.calls.map(([request]) => request as { client_event_id: string; note?: string });
  expect(second).toMatchObject({ note: 'Too long', reason_codes: ['other'], feedback_kind: 'negative' });
  expect(third).toEqual(second);
  expect(new Set([first, second, fourth].map((request) => request?.client_event_id)).size).toBe(3);
});

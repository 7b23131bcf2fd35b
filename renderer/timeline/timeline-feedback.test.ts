// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { TimelineFeedbackStore, type TimelineFeedbackTarget, timelineFeedbackKey } from './timeline-feedback.ts';

const target = (id: number): TimelineFeedbackTarget => ({
  type: 'routine_output',
  routine_id: 'r',
  output_id: `${id}`,
  listening_chat_id: 3,
  object_type: 'task',
});
/**
 * The answer names target 1 whatever was asked for, so every batch that succeeds confirms that one
 * target and no other.
 */
const answer = (kind: string | null) => ({ items: [{ target: target(1), feedback: kind && { feedback_kind: kind } }] });

function prepare() {
  const api = { current: vi.fn(async (): Promise<unknown> => answer('positive')), content: vi.fn(async (_: object) => ({})) };
  const store = new TimelineFeedbackStore(api);
  const entry = () => store.getSnapshot().get(timelineFeedbackKey(target(1)));
  return { api, store, entry };
}

it('asks for each rating once, at most fifty at a time, and again for those that it didn’t get', async () => {
  const { api, store } = prepare();
  const targets = Array.from({ length: 120 }, (_, id) => target(id));
  api.current.mockRejectedValueOnce(new Error('no line'));
  store.load(targets);
  // The first batch fails and leaves no entry. The other two both answer with target 1, so the
  // size of 1 shows that an answer has been taken in.
  await vi.waitFor(() => expect(store.getSnapshot().size).toBe(1));
  store.load(targets);
  // 120 targets make batches of 50, 50 and 20. Ids 0 to 49 failed and may be asked for again, but
  // id 1 is already confirmed by the other answers, which leaves 49.
  expect(api.current.mock.calls.map(([targets]: unknown[]) => (targets as object[]).length)).toEqual([50, 50, 20, 49]);
});

it('repeats a rating that failed under its first name, and gives another one a name of its own', async () => {
  const { api, store, entry } = prepare();
  const ids = () => api.content.mock.calls.map(([request]) => (request as { client_event_id: string }).client_event_id);
  api.content.mockRejectedValueOnce(new Error('no line'));
  await expect(store.rate(target(1), 'negative')).rejects.toThrow('no line');
  // The event id kept beside the rating is random, so only part of the entry is compared.
  expect(entry()).toMatchObject({ failed: { rating: 'negative' } });
  await store.rate(target(1), 'negative');
  await store.rate(target(1), 'negative');
  await store.rate(target(1), 'positive');
  // Four ratings make three requests: the retry reuses the failed id, the third call returns early
  // because negative is already confirmed, and positive gets a new id.
  expect([ids()[0] === ids()[1], new Set(ids()).size, ids().length]).toEqual([true, 2, 3]);
  expect(entry()).toEqual({ confirmed: 'positive' });
});

it('believes the user more than an older answer of the service', async () => {
  const { api, store, entry } = prepare();
  let respond = (_: unknown) => {};
  // The read is held open so that its answer comes only after the rating has been confirmed.
  api.current.mockReturnValueOnce(new Promise((resolve) => (respond = resolve)));
  store.load([target(1)]);
  await store.rate(target(1), 'negative');
  respond(answer('positive'));
  // Lets the store's waiting read go on first. Without this step the expectation would run before
  // the late answer was handled, and would prove nothing.
  await Promise.resolve();
  expect(entry()).toEqual({ confirmed: 'negative' });
});

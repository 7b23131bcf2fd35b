import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { HomeObservations } from './observations.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1_800_000_000_000 }));
afterEach(() => void vi.useRealTimers());

const seen = (candidate_id: string, snapshot_id = 's') => ({ snapshot_id, candidate_id, candidate_version: 1 });
const refusal = (fields: object) => new ZeluApiError({ code: 1, message: '', status: 200, ...fields });
const ids = (send: ReturnType<typeof vi.fn>) =>
  send.mock.calls.map(([rows]) => rows.map((row: { candidate_id: string }) => row.candidate_id));

it('tells of each item once, of no more than fit, and of the others later', async () => {
  const send = vi.fn(async () => {});
  const queue = new HomeObservations(send);
  for (let each = 0; each < 65; each++) queue.record(seen(`${each}`), false);
  queue.record(seen('0'), false);
  await queue.flush();
  queue.record(seen('0'), true);
  queue.record(seen('64'), false);
  for (let each = 0; each < 9; each++) queue.record(seen(`new ${each}`, `s${each}`), false);
  await queue.flush();
  expect(ids(send).map((sent) => sent.length)).toEqual([64, 9]);
  expect(send.mock.calls[1]).toMatchObject([
    [{ click_at: 1_800_000_000, candidate_id: '0' }, { candidate_id: '64' }, {}, {}, {}, {}, {}, {}, {}],
    {},
  ]);
});

it('sends the rest when the user leaves while something is on its way', async () => {
  let resolve = () => {};
  const promise = new Promise<void>((done) => (resolve = done));
  const send = vi.fn((_rows: unknown, _signal: AbortSignal) => promise);
  const queue = new HomeObservations(send);
  queue.record(seen('a'), false);
  void queue.flush();
  queue.record(seen('b'), false);
  const end = queue.finish();
  expect(send.mock.calls[0]?.[1].aborted).toBe(false);
  resolve();
  await end;
  expect(ids(send)).toEqual([['a'], ['b']]);
});

it.each<[string, Error, number, number]>([
  ['a server that is busy', refusal({ status: 503 }), 30, 3],
  ['one that says how long', refusal({ status: 429, retryAfter: '120' }), 120, 3],
  ['no answer', new TypeError('offline'), 30, 3],
  ['a refusal', refusal({ status: 400 }), 30, 1],
  ['a server that wants none', refusal({ data: { reason: 'observations_disabled' } }), 30, 1],
])('tries again after %s', async (_, failure, seconds, times) => {
  const send = vi.fn(async () => {
    throw failure;
  });
  const queue = new HomeObservations(send);
  queue.record(seen('a'), false);
  await queue.flush();
  vi.advanceTimersByTime(seconds * 1000 - 1);
  await queue.flush();
  expect(send).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  await queue.flush();
  for (let each = 0; each < 3; each++) {
    vi.advanceTimersByTime(120_000);
    await queue.flush();
  }
  expect(send).toHaveBeenCalledTimes(times);
});

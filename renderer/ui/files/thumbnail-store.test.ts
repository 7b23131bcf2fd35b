import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFileThumbnailStore, type FileThumbnailStore } from './thumbnail-store.ts';

let loads: { id: string; resolve: (url: string) => void; reject: (failure: Error) => void }[];
let store: FileThumbnailStore;
const revoked = vi.fn();
const onChange = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  URL.revokeObjectURL = revoked;
  loads = [];
  store = createFileThumbnailStore((id) => new Promise((resolve, reject) => loads.push({ id, resolve, reject })));
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

const load = async (index: number, url: string | Error) => {
  if (typeof url === 'string') loads[index]?.resolve(url);
  else loads[index]?.reject(url);
  await vi.advanceTimersByTimeAsync(0);
};

it('fetches four pictures at a time, and each once for all who watch it', async () => {
  for (const id of ['a:b', 'b', 'a:b', 'c', 'd', 'e']) store.subscribe(`large:${id}`, onChange);
  expect(loads.map(({ id }) => id)).toEqual(['a:b', 'b', 'c', 'd']);
  await load(0, 'blob:a');
  expect(onChange).toHaveBeenCalledTimes(2);
  expect(loads.at(-1)?.id).toBe('e');
  expect(store.read('large:a:b')).toEqual({ status: 'ready', url: 'blob:a' });
  expect(store.read('large:unknown')).toBe(store.read('large:e'));
});

it('keeps a picture for a minute after the last look at it', async () => {
  const leave = store.subscribe('large:a', onChange);
  await load(0, 'blob:a');
  leave();
  vi.advanceTimersByTime(59_000);
  const leaveAgain = store.subscribe('large:a', onChange);
  vi.advanceTimersByTime(120_000);
  expect([loads.length, revoked.mock.calls]).toEqual([1, []]);
  leaveAgain();
  vi.advanceTimersByTime(60_000);
  expect(revoked.mock.calls).toEqual([['blob:a']]);
  store.subscribe('large:a', onChange);
  expect(loads).toHaveLength(2);
});

it('never releases a new picture for somebody who has left an earlier one', async () => {
  const leave = store.subscribe('large:a', onChange);
  leave();
  vi.advanceTimersByTime(60_000);
  const leaveNew = store.subscribe('large:a', onChange);
  // Both loads run; the first to end counts, and the other's picture goes.
  await load(1, 'blob:new');
  await load(0, 'blob:late');
  leave();
  vi.advanceTimersByTime(120_000);
  expect(revoked.mock.calls).toEqual([['blob:late']]);
  leaveNew();
  vi.advanceTimersByTime(30_000);
  leaveNew();
  vi.advanceTimersByTime(30_000);
  expect(revoked.mock.lastCall).toEqual(['blob:new']);
});

it('tries a failed picture again only when it is told to: at once, or at the next look', async () => {
  const leave = store.subscribe('large:a', onChange);
  store.subscribe('large:b', onChange);
  await load(0, new Error('unreachable'));
  await load(1, new Error('unreachable'));
  store.subscribe('large:b', onChange);
  leave();
  expect([store.read('large:b').status, loads.length]).toEqual(['error', 2]);
  store.retryFailed();
  expect(loads.map(({ id }) => id)).toEqual(['a', 'b', 'b']);
  await load(2, 'blob:b');
  store.retryFailed();
  expect([store.read('large:b').status, loads.length]).toEqual(['ready', 3]);
  store.subscribe('large:a', onChange);
  expect(loads).toHaveLength(4);
});

it('releases everything with its user, also what is still on its way', async () => {
  store.subscribe('large:a', onChange);
  store.subscribe('large:b', onChange);
  await load(0, 'blob:a');
  store.clear();
  await load(1, 'blob:b');
  expect(revoked.mock.calls).toEqual([['blob:a'], ['blob:b']]);
});

it('shows the next user nothing that was fetched for the last one', async () => {
  store.subscribe('large:a', onChange);
  store.clear();
  store.subscribe('large:a', onChange);
  await load(0, 'blob:of the last user');
  expect([store.read('large:a').status, revoked.mock.calls]).toEqual(['loading', [['blob:of the last user']]]);
  await load(1, new Error('there is no such file'));
  expect(store.read('large:a').status).toBe('error');
});

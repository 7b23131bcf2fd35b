// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { useZeluQuery } from './query.ts';
import { QueryCache, queryCache } from './query-cache.ts';
import { createZeluQueryKey, serializeKey } from './query-keys.ts';
import { restoreIntoCache, snapshotCache, useQueryCachePersistence } from './query-persistence.ts';

const STORAGE_KEY = 'zelu-query-cache.v1';
const options = { storage: localStorage, scope: '7', version: '1.0.0' };
const idOf = (name: string) => serializeKey(createZeluQueryKey(defineZeluQueryOperation(name, () => 1)));
const stored = () => localStorage.getItem(STORAGE_KEY) ?? '';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('zelu', { app: { version: '1.0.0' } });
  vi.stubGlobal('requestIdleCallback', (callback: () => void) => setTimeout(callback));
  localStorage.clear();
});
afterEach(() => {
  cleanup();
  queryCache.clear();
  vi.useRealTimers();
});

/** Reads data as pages do, in this order. */
async function read(cache: QueryCache, data: Readonly<Record<string, unknown>>): Promise<void> {
  for (const [name, value] of Object.entries(data)) await cache.read(idOf(name), () => value);
}

/** What the next page finds of it. */
async function pass(data: Readonly<Record<string, unknown>>, next: Partial<typeof options> = {}): Promise<unknown[]> {
  const before = new QueryCache();
  await read(before, data);
  localStorage.setItem(STORAGE_KEY, snapshotCache(before, options));
  const after = new QueryCache();
  restoreIntoCache(after, { ...options, ...next });
  return after.dataByAge().map(({ data }) => data);
}

const cycle: unknown[] = [];
cycle.push(cycle);

it('hands on what can be written, the newest first, but nothing of unnamed operations', async () => {
  const data = { a: 'old', big: 1n, cycle, long: 'x'.repeat(300_000), 'anonymous.read.0': 'whose?', b: { new: true } };
  expect(await pass(data)).toEqual([{ new: true }, 'old']);
});

it('keeps what was read last when there is too much', async () => {
  const all = Object.fromEntries(Array.from({ length: 12 }, (_, index) => [`read ${index}`, [index, 'x'.repeat(250_000)]]));
  expect((await pass(all)).map((data) => (data as [number])[0])).toEqual([11, 10, 9, 8, 7, 6, 5, 4]);
  expect(stored().length).toBeLessThan(2 * 1024 * 1024);
});

it.each([
  ['another user', { scope: '8' }],
  ['another version', { version: '1.0.1' }],
])('gives %s nothing, and forgets it', async (_, next) => {
  expect(await pass({ a: 1 }, next)).toEqual([]);
  expect(localStorage.length).toBe(0);
});

it('never takes the place of what is there', async () => {
  await pass({ a: 'old', b: 'old' });
  const cache = new QueryCache();
  await read(cache, { a: 'new' });
  restoreIntoCache(cache, options);
  expect([idOf('a'), idOf('b')].map((id) => cache.stateOf(id).data)).toEqual(['new', 'old']);
});

it('shows the data with the first drawing, saves while the user is signed in, and leaves nothing of who has signed out', async () => {
  await pass({ list: 'old' });
  const list = defineZeluQueryOperation('list', async () => 'new');
  const drawn: unknown[] = [];
  const { rerender, unmount } = renderHook(
    ({ user }: { user: number | null | undefined }) => {
      useQueryCachePersistence(user);
      drawn.push(useZeluQuery(user ? list : null).data);
    },
    { initialProps: { user: undefined as number | null | undefined } },
  );
  expect(stored()).toContain('old');
  rerender({ user: 7 });
  expect(drawn.slice(0, 2)).toEqual([undefined, 'old']);
  const write = vi.spyOn(Storage.prototype, 'setItem');
  await act(() => vi.advanceTimersByTimeAsync(90_000));
  expect(write).toHaveBeenCalledOnce();
  expect(stored()).toContain('new');
  rerender({ user: null });
  unmount();
  expect(localStorage.length).toBe(0);
});

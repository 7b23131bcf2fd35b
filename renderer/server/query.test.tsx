// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { Activity } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { useZeluMutation } from './mutation.ts';
import { type QueryOptionFields, useZeluQuery, zeluQueryOptions } from './query.ts';
import { createZeluQueryKey, serializeKey } from './query-keys.ts';
import { clearZeluQueryCache } from './query-state.ts';
import { notifyZeluQueryInvalidations, notifyZeluQueryReconnected } from './revalidation.ts';

const refusal = Object.assign(new Error('refused'), { name: 'ZeluApiError' });
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  vi.useFakeTimers({ now: 1e12 });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** An operation whose answers the test gives by hand, in any order. */
function manual<T>() {
  const calls: { args: unknown[]; resolve: (data: T) => void; reject: (failure: unknown) => void }[] = [];
  const operation = vi.fn((...args: unknown[]) => new Promise<T>((resolve, reject) => calls.push({ args, resolve, reject })));
  return { operation, calls };
}

const Shown = ({ operation }: { operation: () => Promise<string> }) => <p>{useZeluQuery(operation).data ?? 'nothing'}</p>;

it('names data by operation and arguments', () => {
  const named = defineZeluQueryOperation('todo.list', () => 1);
  const keys = [() => 1, () => 1].map((operation) => createZeluQueryKey(operation)[1]);
  expect(createZeluQueryKey(named, { b: 1, a: 2 })).toEqual(['zelu-query', 'todo.list', [{ b: 1, a: 2 }]]);
  expect(serializeKey(createZeluQueryKey(named, { b: 1, a: 2 }))).toBe(serializeKey(createZeluQueryKey(named, { a: 2, b: 1 })));
  expect(keys[0]).toMatch(/^anonymous\.operation\.\d+$/);
  expect(keys[0]).not.toBe(keys[1]);
});

it('shows loading and tries again after 1, 2, 4, 5, 5 … seconds while no server answers, also in a hidden page', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const starts: number[] = [];
  const operation = vi.fn(async () => {
    starts.push(Date.now() - 1e12);
    if (starts.length < 7) throw new TypeError('no connection');
    return 'there';
  });
  const { result } = renderHook(() => useZeluQuery(operation));
  expect(result.current).toMatchObject({ data: undefined, isLoading: true });
  await pass(16_999);
  expect(result.current).toMatchObject({ error: undefined, isLoading: true });
  await pass(5001);
  expect(starts).toEqual([0, 1000, 3000, 7000, 12_000, 17_000, 22_000]);
  expect(result.current).toMatchObject({ data: 'there', isLoading: false });
  expect(console.warn).toHaveBeenCalledOnce();
});

it('shows a refusal at once and asks no more', async () => {
  const operation = vi.fn(async () => Promise.reject(refusal));
  const { result } = renderHook(() => useZeluQuery(operation));
  await pass(20_000);
  expect(result.current).toMatchObject({ error: refusal, isLoading: false });
  expect(operation).toHaveBeenCalledOnce();
});

it('keeps what is shown beside a lost connection', async () => {
  const operation = vi.fn(async () => 'shown');
  const { result } = renderHook(() => useZeluQuery(operation));
  await pass();
  operation.mockRejectedValue(new TypeError('lost'));
  await act(() => result.current.mutate().catch(() => {}));
  expect(result.current).toMatchObject({ data: 'shown', isLoading: false, error: { message: 'lost' } });
});

it('reads once for equal queries, and not at all while disabled', async () => {
  const operation = vi.fn(async (id: { at: number }, request?: string) => `${id.at}${request ?? ''}`);
  const use = (at: number, fields: QueryOptionFields) => useZeluQuery(operation, { at }, zeluQueryOptions(fields));
  const first = renderHook(() => use(1, { request: 'a' }));
  const second = renderHook(() => use(1, { request: 'b' }));
  const disabled = renderHook(() => use(2, { enabled: false }));
  await pass();
  expect([first, second, disabled].map(({ result }) => result.current.data)).toEqual(['1a', '1a', undefined]);
  expect(operation.mock.calls).toEqual([[{ at: 1 }, 'a']]);
});

it('waits for the page to ask where a query isn’t read by itself', async () => {
  const operation = vi.fn(async () => 'asked for');
  const { result } = renderHook(() => useZeluQuery(operation, zeluQueryOptions({ cacheSettings: { revalidateOnMount: false } })));
  await pass();
  expect(result.current).toMatchObject({ data: undefined, isLoading: false });
  await act(() => result.current.mutate());
  expect(result.current.data).toBe('asked for');
});

it('notices an argument that was changed in place', async () => {
  const operation = vi.fn(async ({ page }: { page: number }) => page);
  const request = { page: 1 };
  const { result, rerender } = renderHook(() => useZeluQuery(operation, request));
  await pass();
  request.page = 2;
  rerender();
  await pass();
  expect(result.current.data).toBe(2);
});

it('shows the previous data while new arguments load, but nothing from before a clearing', async () => {
  const { operation, calls } = manual<string>();
  const { result, rerender } = renderHook(({ id }) => useZeluQuery(operation, id), { initialProps: { id: 1 } });
  await pass();
  calls[0]?.resolve('one');
  await pass();
  rerender({ id: 2 });
  await pass();
  expect(result.current).toMatchObject({ data: 'one', isLoading: true });
  await act(() => clearZeluQueryCache());
  expect(result.current.data).toBeUndefined();
  calls[1]?.resolve('two, of the old account');
  await pass();
  expect(result.current.data).toBeUndefined();
  expect(operation).toHaveBeenCalledTimes(2);
});

it('never paints old data on a screen that was out of sight during a clearing', async () => {
  vi.useRealTimers();
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  const operation = vi.fn(async () => 'of the old account');
  const container = document.createElement('div');
  const root = createRoot(container);
  const list = <Shown operation={operation} />;
  const show = (mode: 'visible' | 'hidden') => root.render(<Activity mode={mode}>{list}</Activity>);
  const isHidden = () => container.querySelector('p')?.style.display === 'none';
  show('visible');
  await vi.waitUntil(() => container.textContent === 'of the old account');
  show('hidden');
  await vi.waitUntil(isHidden);
  operation.mockImplementation(() => new Promise(() => {}));
  await clearZeluQueryCache();
  // An observer runs after each step of React, as the browser's painting may.
  const painted: unknown[] = [];
  new MutationObserver(() => isHidden() || painted.push(container.textContent)).observe(container, { subtree: true, attributes: true });
  show('visible');
  await vi.waitUntil(() => painted.length > 0);
  expect(painted[0]).toBe('nothing');
  root.unmount();
  vi.unstubAllGlobals();
});

it('answers each re-read with its own outcome, also for a component that is gone', async () => {
  const operation = vi.fn(async () => operation.mock.calls.length);
  const { result, unmount } = renderHook(() => useZeluQuery(operation));
  await pass();
  const { mutate } = result.current;
  operation.mockRejectedValueOnce(refusal);
  await expect(act(() => mutate())).rejects.toBe(refusal);
  unmount();
  expect(await mutate()).toBe(3);
});

it('lets a patch win over a read that began before it', async () => {
  const { operation, calls } = manual<string[]>();
  const { result } = renderHook(() => useZeluQuery(operation));
  await pass();
  await act(() => result.current.mutate((list = []) => [...list, 'patched'], { revalidate: false }));
  calls[0]?.resolve(['old']);
  await pass();
  expect(result.current.data).toEqual(['patched']);
});

it('shows every answer that is newer than what is shown, also while newer reads are under way', async () => {
  const { operation, calls } = manual<string>();
  // Copying the answer looks at all of it.
  const { result } = renderHook(() => ({ ...useZeluQuery(operation) }));
  const read = () => act(async () => void result.current.mutate().catch(() => {}));
  const shown = () => [result.current.data, result.current.isValidating];
  const answer = async (index: number, data: string) => {
    calls[index]?.resolve(data);
    await pass();
    return shown();
  };
  expect(shown()).toEqual([undefined, true]);
  for (let reads = 1; reads < 4; reads++) await read();
  expect(await answer(1, 'second')).toEqual(['second', true]);
  expect(await answer(0, 'first')).toEqual(['second', true]);
  calls[3]?.reject(refusal);
  await pass();
  expect(await answer(2, 'from before the refusal')).toEqual(['second', false]);
  expect(result.current.error).toBe(refusal);
  await read();
  expect(await answer(4, 'last')).toEqual(['last', false]);
  expect(result.current.error).toBeUndefined();
});

it('is drawn once for a read that brings the same data', async () => {
  const operation = async () => [{ id: 1, tags: ['a'] }];
  const draw = vi.fn(() => useZeluQuery(operation).data);
  renderHook(draw);
  await pass();
  const before = draw.mock.calls.length;
  window.dispatchEvent(new Event('focus'));
  await pass(6000);
  window.dispatchEvent(new Event('focus'));
  await pass();
  expect(draw).toHaveBeenCalledTimes(before);
});

it('reads again for events: at once, and once more for all that follow within 2 s', async () => {
  const operation = vi.fn(async () => 1);
  const use = () =>
    useZeluQuery(operation, zeluQueryOptions({ revalidate: { onInvalidation: (keys) => keys.has('todo:list'), onReconnect: true } }));
  const first = renderHook(use);
  const second = renderHook(use);
  await pass(5000);
  const reads = () => operation.mock.calls.length - 1;
  const notify = () => act(async () => void notifyZeluQueryInvalidations(new Set(['todo:list'])));
  await notify();
  expect(reads()).toBe(1);
  await pass(500);
  await notify();
  await notify();
  await pass(1499);
  expect(reads()).toBe(1);
  await pass(1);
  expect(reads()).toBe(2);
  await act(async () => void notifyZeluQueryInvalidations(new Set(['task:list'])));
  await pass(2000);
  expect(reads()).toBe(2);
  await act(async () => void notifyZeluQueryReconnected());
  expect(reads()).toBe(3);
  await notify();
  first.unmount();
  second.unmount();
  await pass(5000);
  expect(reads()).toBe(3);
});

it('reads a query that comes back on screen anew only when something has changed meanwhile', async () => {
  const operation = vi.fn(async () => 1);
  const visit = async () => {
    const { unmount } = renderHook(() => useZeluQuery(operation));
    await pass(100);
    unmount();
    return operation.mock.calls.length;
  };
  expect([await visit(), await visit()]).toEqual([1, 1]);
  await notifyZeluQueryInvalidations(new Set(['todo:list']));
  expect(await visit()).toBe(2);
});

it('goes by the newest options when an event comes', async () => {
  const operation = vi.fn(async () => 1);
  const { rerender } = renderHook(
    ({ wanted }) => useZeluQuery(operation, zeluQueryOptions({ revalidate: { onInvalidation: (keys) => keys.has(wanted) } })),
    { initialProps: { wanted: 'a' } },
  );
  rerender({ wanted: 'b' });
  await pass();
  await act(async () => void notifyZeluQueryInvalidations(new Set(['b'])));
  expect(operation).toHaveBeenCalledTimes(2);
});

it('answers each write with its own outcome', async () => {
  const { operation, calls } = manual<string>();
  const { result } = renderHook(() => useZeluMutation(operation));
  const outcomes = Promise.allSettled([result.current.trigger('a'), result.current.trigger('b')]);
  await pass();
  calls[1]?.resolve('done');
  calls[0]?.reject(refusal);
  await pass();
  expect(await outcomes).toMatchObject([
    { status: 'rejected', reason: refusal },
    { status: 'fulfilled', value: 'done' },
  ]);
  expect(result.current).toMatchObject({ isMutating: false, data: 'done', error: undefined });
});

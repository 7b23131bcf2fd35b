// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RoutineDetailPage } from '../routine-detail-v2.ts';
import { useRoutineDetails } from './use-routine-details.ts';

type Listener = (event: object) => void;
const listeners: Record<string, Listener> = {};
const on = (name: string) => (listener: Listener) => {
  listeners[name] = listener;
  return () => {};
};
vi.mock('../../server/event-hub.ts', () => ({
  getZeluEventHub: () => ({
    onSidekick: on('sidekick'),
    onProactive: on('proactive'),
    onConnector: on('connector'),
    onReconnected: on('reconnected'),
  }),
}));

/** The reads that are under way, the oldest first. */
let reads: { id: string; answer(name: string): void; fail(): void }[];
vi.mock('../routine-detail-v2.ts', () => ({
  fetchRoutineDetailV2: (id: string) =>
    new Promise((resolve, reject) => {
      const answer = (name: string) => resolve({ sidekick: { id, name }, goalFull: '' } as RoutineDetailPage);
      reads.push({ id, answer, fail: () => reject(new Error('no')) });
    }),
}));

beforeEach(() => {
  reads = [];
});
afterEach(cleanup);

const settle = (run?: () => void) => act(async () => run?.());
const begin = (routineId = 'a') => renderHook((id) => useRoutineDetails({ enabled: true, routineId: id }), { initialProps: routineId });

it('never shows one routine’s data for another, whichever answer comes first', async () => {
  const { result, rerender } = begin();
  await settle(() => reads[0]?.answer('A'));
  expect(result.current).toMatchObject({ state: 'ready', data: { sidekick: { name: 'A' } } });
  rerender('b');
  expect(result.current).toMatchObject({ state: 'loading', data: null });
  rerender('a');
  rerender('b');
  await settle(() => reads[2]?.answer('A'));
  expect(result.current.data).toBeNull();
  await settle(() => reads[3]?.answer('B'));
  expect(result.current.data?.sidekick.name).toBe('B');
});

it('reads again with events that may concern the routine', async () => {
  begin();
  const readsAfter = async (name: string, event: object) => {
    const before = reads.length;
    await settle(() => listeners[name]?.(event));
    return reads.length - before;
  };
  const executed = (sidekickId: string) => ({ kind: { $case: 'executed', executed: { sidekickId } } });
  expect(await readsAfter('sidekick', { header: { objectId: 'a' } })).toBe(1);
  expect(await readsAfter('sidekick', { header: { objectId: '' } })).toBe(1);
  expect(await readsAfter('sidekick', {})).toBe(1);
  expect(await readsAfter('sidekick', { header: { objectId: 'b' } })).toBe(0);
  expect(await readsAfter('proactive', executed('a'))).toBe(1);
  expect(await readsAfter('proactive', executed('b'))).toBe(0);
  expect(await readsAfter('connector', {})).toBe(1);
});

it('shows what comes while events ask for more, and nothing that is older than what it shows', async () => {
  const { result } = begin();
  for (let event = 0; event < 3; event++) await settle(() => listeners.connector?.({}));
  await settle(() => reads[1]?.answer('second'));
  await settle(() => reads[0]?.answer('first'));
  expect(result.current.data?.sidekick.name).toBe('second');
  await settle(() => result.current.applyGoal('new'));
  await settle(() => reads[3]?.answer('read before the change'));
  expect(result.current.data?.goalFull).toBe('new');
  await settle(() => reads[4]?.answer('last'));
  expect(result.current.data?.sidekick.name).toBe('last');
});

it('keeps what is there when a later read fails, and begins anew when there was nothing', async () => {
  const { result } = begin();
  await settle(() => reads[0]?.fail());
  expect(result.current.state).toBe('failed');
  await settle(result.current.retry);
  expect(result.current.state).toBe('loading');
  await settle(() => reads[1]?.answer('A'));
  await settle(() => listeners.connector?.({}));
  await settle(() => reads[2]?.fail());
  expect(result.current).toMatchObject({ state: 'ready', data: { sidekick: { name: 'A' } } });
});

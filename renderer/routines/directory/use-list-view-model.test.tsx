// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FetchRoutineLibraryResponse, ListRoutinesResponse, RoutineEntry } from '../../../common/services/routine/routine.ts';
import { startI18n } from '../../i18n/language.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { useSidekickListViewModel } from './use-list-view-model.ts';

vi.mock('../../server/auth-state.tsx', () => ({ useServerRoute: () => ({ enabled: true, locale: 'en-US' }) }));

const NOON = new Date(2026, 4, 4, 12).getTime();
let routines: Partial<RoutineEntry>[];
let libraryReads: number;
let isServiceGone: boolean;

beforeEach(() => {
  vi.useFakeTimers({ now: NOON });
  libraryReads = 0;
  isServiceGone = false;
  vi.stubGlobal('zelu', {
    i18n: { setLanguage: async () => {} },
    routine: {
      list: async () =>
        isServiceGone
          ? { ok: false, reason: 'unavailable' }
          : { ok: true, list: ListRoutinesResponse.create({ routines: routines.map((fields) => RoutineEntry.create(fields)) }) },
      fetchLibrary: async () => {
        libraryReads++;
        return { ok: true, library: FetchRoutineLibraryResponse.create() };
      },
    },
  });
  startI18n();
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
});

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

it('reads the library again when a routine comes or goes, and not when one changes', async () => {
  routines = [
    { id: 'a', status: 'active' },
    { id: 'b', status: 'active' },
  ];
  const { result } = renderHook(useSidekickListViewModel);
  await pass();
  const readList = async (next: typeof routines) => {
    routines = next;
    await act(() => result.current.refresh());
    await pass();
    return libraryReads;
  };
  expect(libraryReads).toBe(1);
  const b = { id: 'b', status: 'active' };
  expect(await readList([b, { id: 'a', status: 'paused' }])).toBe(1);
  expect(await readList([b])).toBe(2);
  expect(await readList([b, { id: 'c', status: 'draft' }])).toBe(2);
  expect(await readList([b, { id: 'c', status: 'active' }])).toBe(3);
});

it('shows a new status before it is stored', async () => {
  routines = [{ id: 'a', status: 'active' }];
  const { result } = renderHook(useSidekickListViewModel);
  await pass();
  act(() => result.current.applyOptimisticStatus('a', 'paused'));
  await pass();
  expect([result.current.view.active.length, result.current.view.paused.length]).toEqual([0, 1]);
});

it('no longer says “tomorrow” after midnight', async () => {
  routines = [{ id: 'a', status: 'active', nextRunAt: NOON + 20 * 3_600_000 }];
  const { result } = renderHook(useSidekickListViewModel);
  await pass();
  const line = () => result.current.home.mine[0]?.metadata;
  expect(line()).toBe('Next: tomorrow 8:00 am');
  await pass(12 * 3_600_000);
  expect(line()).toBe('Next: today 8:00 am');
});

it('says soon that there is no service, and shows the routines as soon as there is one', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  routines = [{ id: 'a', status: 'active' }];
  isServiceGone = true;
  const { result } = renderHook(useSidekickListViewModel);
  const stateAfter = async (ms: number) => {
    await pass(ms);
    return [result.current.state, result.current.homeState];
  };
  expect(await stateAfter(3000)).toEqual(['loading', 'loading']);
  expect(await stateAfter(2000)).toEqual(['failed', 'failed']);
  isServiceGone = false;
  expect(await stateAfter(5000)).toEqual(['ready', 'ready']);
});

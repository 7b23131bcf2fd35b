// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DictionaryListRequest } from '../../../common/server/api/dictionary.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { configureZeluServerSdk, zeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSettingsDictionary } from './use-settings-dictionary.ts';

vi.mock('../../ui/dialogs/alert-queue.ts', () => ({ confirm: ({ action }: { action: () => unknown }) => action() }));

startI18n();
// A service that hangs
configureZeluServerSdk({
  fetch: (_, { signal } = {}) =>
    new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError')))),
});

const ENTRIES = [
  { id: 1, term: 'Zorinth', source: 1, created_at: '', updated_at: '' },
  { id: 2, term: 'Okafor', source: 2, created_at: '', updated_at: '' },
];
const quota = { used_entries: 2, max_entries: 5000, used_chars: 13, max_chars: 100_000 };
const list = vi.fn(async ({ query = '', source }: DictionaryListRequest = {}) => {
  if (query === 'refused') throw new ZeluApiError({ code: 1, status: 200, message: 'No' } as never);
  const items = ENTRIES.filter((entry) => entry.term.includes(query) && (source ?? entry.source) === entry.source);
  return { items, counts: { all: 2, manual: 1, auto: 1 }, quota };
});

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(zeluServerSdk.dictionary, 'list').mockImplementation(list);
});
afterEach(async () => {
  await clearZeluQueryCache();
  list.mockClear();
  vi.useRealTimers();
});

it('lists what is searched for, once the user has stopped typing', async () => {
  const { result } = renderHook(() => useSettingsDictionary({ enabled: true }));
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  const shown = () => [result.current.data?.items.map(({ term }) => term).join(' '), result.current.controls.listFailed];
  const type = async (text: string, ms = 300) => {
    act(() => result.current.controls.onQueryChange(text));
    await pass(ms);
  };
  await pass(0);
  expect(shown()).toEqual(['Zorinth Okafor', false]);
  await type('Zo', 100);
  await type('');
  expect(list.mock.calls.map(([request]) => request)).toEqual([{ query: undefined, source: undefined }]);
  await type('Oka');
  expect(shown()).toEqual(['Okafor', false]);
  act(() => result.current.controls.onSourceFilterChange('manual'));
  await pass(0);
  expect(shown()).toEqual(['', false]);
  expect(list.mock.lastCall?.[0]).toEqual({ query: 'Oka', source: 1 });
  // The last list stays on hand, but it isn't the answer.
  await type('refused');
  expect([...shown(), result.current.error]).toEqual(['', true, 'No']);
  await type('');
  expect([...shown(), result.current.error]).toEqual(['Zorinth', false, null]);
});

it('ends a deletion when the service hangs, so that its question doesn’t stay open for ever', async () => {
  const error = vi.spyOn(notify, 'error').mockReturnValue('');
  const { result } = renderHook(() => useSettingsDictionary({ enabled: true }));
  await act(async () => void result.current.controls.onDeleteTerm(ENTRIES[0] as (typeof ENTRIES)[0]));
  expect(result.current.controls.busyTermId).toBe(1);
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(result.current.controls.busyTermId).toBe(null);
  const description = 'Couldn’t connect. Check your connection and try again.';
  expect(error).toHaveBeenCalledExactlyOnceWith('Could not delete this term.', { description });
});

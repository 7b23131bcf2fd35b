// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DictionaryListRequest } from '../../common/server/api/dictionary.ts';
import { ZeluApiError } from '../../common/server/errors.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { startI18n } from '../i18n/language.ts';
import { clearZeluQueryCache } from '../server/query-state.ts';
import { useSettingsDictionary } from './use-settings-dictionary.ts';

startI18n();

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
  expect(list.mock.calls).toEqual([[{ query: undefined, source: undefined }]]);
  await type('Oka');
  expect(shown()).toEqual(['Okafor', false]);
  act(() => result.current.controls.onSourceFilterChange('manual'));
  await pass(0);
  expect(shown()).toEqual(['', false]);
  expect(list.mock.lastCall).toEqual([{ query: 'Oka', source: 1 }]);
  // The last list stays on hand, but it isn't the answer.
  await type('refused');
  expect([...shown(), result.current.error]).toEqual(['', true, 'No']);
  await type('');
  expect([...shown(), result.current.error]).toEqual(['Zorinth', false, null]);
});

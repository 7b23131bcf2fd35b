// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DictionaryList } from '../../../common/server/api/dictionary.ts';
import { startI18n } from '../../i18n/language.ts';
import { DictionarySection } from './dictionary-section.tsx';
import type { DictionaryControls } from './use-settings-dictionary.ts';

beforeAll(startI18n);
beforeEach(() => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
});
afterEach(cleanup);

const QUOTA = { used_entries: 2, max_entries: 1000, used_chars: 9, max_chars: 5000 };
const entry = (id: number, term: string) => ({ id, term, source: 1, created_at: '', updated_at: '' });
const items = [entry(2, 'Okafor'), entry(1, 'Zorinth')];

function show(dictionary: Partial<DictionaryList> | undefined, controls: Partial<DictionaryControls> = {}) {
  const onDeleteTerm = vi.fn();
  const idle = {
    loading: false,
    listFailed: false,
    query: '',
    sourceFilter: 'all' as const,
    busyAction: null,
    busyTermId: null,
    onDeleteTerm,
  };
  const data = dictionary && { items, quota: QUOTA, counts: { all: 2, manual: 2, auto: 0 }, ...dictionary };
  render(<DictionarySection data={data} controls={{ ...idle, ...controls } as DictionaryControls} />);
  return onDeleteTerm;
}

it.each<[string, Partial<DictionaryList['quota']>, string | undefined]>([
  ['has room', { used_entries: 899 }, undefined],
  ['is nearly full', { used_entries: 900 }, '900/1000'],
  ['has many long terms', { used_chars: 4500 }, '2/1000 · 4500/5000 characters used'],
  ['has no limit', { max_entries: 0, max_chars: 0 }, undefined],
])('warns before a dictionary is full: one that %s', (_, quota, warning) => {
  show({ quota: { ...QUOTA, ...quota } });
  expect(screen.queryByText(/^\d+\/\d+/)?.textContent).toBe(warning);
});

it('lets nothing else begin while a term is being changed', () => {
  show({}, { busyTermId: 2 });
  const free = screen.getAllByRole('button').filter((button) => !button.hasAttribute('disabled'));
  expect(free.map(({ textContent }) => textContent)).toEqual(['All', 'Auto-added', 'Manually-added']);
  expect(screen.getByText('Okafor').closest('li')?.getAttribute('aria-busy')).toBe('true');
});

it('hands over the term whose button is pressed', () => {
  const onDeleteTerm = show({});
  fireEvent.click(screen.getAllByRole('button', { name: 'Delete' })[1] as HTMLElement);
  expect(onDeleteTerm).toHaveBeenCalledWith(items[1]);
});

it('says what an empty dictionary is for, and when there is none to be had', () => {
  show({ items: [] });
  screen.getByText('Add the names, products, and acronyms Zelu keeps mishearing.');
  expect(screen.getAllByRole('button', { name: 'Add new' })).toHaveLength(1);
  cleanup();
  show(undefined);
  screen.getByText('Dictionary terms are unavailable right now.');
});

it.each<[string, Partial<DictionaryControls>, string]>([
  ['there are none from a source', { sourceFilter: 'auto' }, 'No terms from this source yet.'],
  ['none match a search', { query: 'x', sourceFilter: 'auto' }, 'No terms match this search.'],
  ['they can’t be had', { sourceFilter: 'auto', listFailed: true }, 'Dictionary terms are unavailable right now.'],
])('says so when %s, and keeps the way back', (_, controls, text) => {
  show({ items: controls.listFailed ? items : [] }, controls);
  screen.getByText(text);
  expect([screen.queryByText('Okafor'), screen.getAllByRole('button', { name: 'Add new' }).length]).toEqual([null, 1]);
  screen.getByRole('button', { name: 'All' });
});

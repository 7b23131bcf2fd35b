import { expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { presentHomeFeed } from './present-home-feed.ts';

setupI18n([], { language: 'en' });

const snapshot = {
  ...{ filter: 'all', items: [], next_cursor: null, policy_timezone: 'UTC', completeness: 'complete' },
  ...{ pinned: { need_you: null, dismiss_scope: null }, entries: { new_recaps: null }, routine_filter_options: null },
};
const entry = (item_id: string, version = 1) => ({
  ...{ item_id, kind: 'plain', title: item_id, display_at: 1 },
  analytics: { candidate_id: 'c', candidate_version: version },
});
const child = (item_id: string, kind = 'routine') => ({ item_id, kind, title: item_id, reason: null });

type Value = Parameters<typeof presentHomeFeed>[0];
const present = (value: object, routines = new Map()) =>
  presentHomeFeed(
    { loading: false, error: null, hasNewContent: false, scrollResetId: 0, ...value } as Value,
    { routines, images: new Map() },
    'Hello.',
    'en',
    0,
  );
const feed = (fields: object) => ({ snapshot: { ...snapshot, ...fields } });

it.each<[string, object, object | null]>([
  ['nothing was read yet', { snapshot: null }, { kind: 'loading' }],
  ['the first read has failed', { snapshot: null, error: new Error() }, { kind: 'failed', title: 'Couldn’t load your home' }],
  ['it is tried again', { snapshot: null, error: new Error(), loading: true }, { kind: 'loading' }],
  ['there is nothing', feed({}), { kind: 'empty', message: '' }],
  ['there is nothing to see', feed({ items: [{ ...entry('l'), kind: 'routine_library', children: [] }] }), { kind: 'empty' }],
  ['parts are missing', feed({ completeness: 'partial' }), { kind: 'empty', message: 'Some updates are temporarily unavailable.' }],
  ['there is something', feed({ items: [entry('a')] }), null],
])('shows a status where %s', (_, value, status) => {
  const state = present(value);
  if (status) expect(state.status).toMatchObject(status);
  else expect(state.status).toBeNull();
});

it('offers routines that could help, and shows which one is being enabled', () => {
  const items = [{ ...entry('r'), kind: 'recommendations', children: [child('a'), child('b'), child('c', 'skill')] }];
  const { rows } = present({ ...feed({ items }), confirmingSuggestions: new Set(['b']) });
  expect(rows).toMatchObject([
    {
      key: 'r',
      block: {
        suggestions: [
          { id: 'a', reason: '', isWorking: false },
          { id: 'b', isWorking: true },
        ],
      },
    },
  ]);
  expect(rows[0]?.kind === 'suggestions' && rows[0].block.suggestions).toHaveLength(2);
});

it('keeps the chosen filter in the menu when the server offers it no longer', () => {
  const scope = { filter: 'routine', routine_id: '2', routine_filter_options: [{ routine_id: '1', name: 'Mail', icon_url: null }] };
  const routines = new Map([
    ['1', { routine_id: '1', name: 'Old', icon: 'mail', icon_url: 'https://x.example/1.png' }],
    ['2', { routine_id: '2', name: 'News' }],
  ]);
  expect(present(feed(scope), routines).filter).toMatchObject({
    selectedId: '2',
    options: [
      { id: 'all', title: 'All' },
      { id: '1', title: 'Mail', imageUrl: 'https://x.example/1.png' },
      { id: '2', title: 'News' },
    ],
  });
  expect(present(feed(scope)).filter.options.at(-1)).toEqual({ id: '2', title: 'Routine' });
});

it('says what is new, what waits and where the list ends', () => {
  const need_you = [{ reminder_id: 'm', title: 'Choose' }];
  const full = { items: [entry('a')], pinned: { need_you, dismiss_scope: null }, entries: { new_recaps: 1 } };
  expect(present({ ...feed(full), hasNewContent: true, loading: true })).toMatchObject({
    ...{ newContentTitle: 'New content', newContentLoading: true, endTitle: 'No more content' },
    ...{ pinned: { id: 'm', items: [{ id: 'm', title: 'Choose' }] }, rail: { hasUnreadRecaps: true } },
  });
  expect(present({ ...feed({ ...full, next_cursor: 'n' }), loading: true })).toMatchObject({ newContentLoading: false, endTitle: null });
  const expired = new ZeluApiError({ code: 1, message: '', status: 200, data: { reason: 'snapshot_expired' } });
  expect(present({ ...feed(full), error: expired }).endTitle).toBeNull();
});

it('tells other items from the same ones with other words', () => {
  const revision = (...items: object[]) => present(feed({ items })).visibilityRevision;
  const shown = revision(entry('a'), entry('b'));
  expect(revision({ ...entry('a'), title: 'New' }, entry('b'))).toBe(shown);
  const others = [[entry('b'), entry('a')], [entry('a')], [entry('a', 2), entry('b')]];
  for (const items of others) expect(revision(...items)).not.toBe(shown);
});

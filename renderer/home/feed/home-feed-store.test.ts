import { beforeEach, expect, it, vi } from 'vitest';
import type {
  HomeConfirmResult,
  HomeFeedActionResult,
  HomeFeedCheck,
  HomeFeedItem,
  HomeFeedSnapshot,
  HomeItemPatch,
  HomePinned,
} from '../../../common/home-feed.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { HomeFeedStore, type HomeFeedTransport } from './home-feed-store.ts';

const NOW = 1_800_000_000;

const item = (item_id: string, content_revision = 1) =>
  ({ item_id, kind: 'task_result', content_revision, title: item_id }) as HomeFeedItem;
const bar: HomePinned = { need_you: [], dismiss_scope: 'all', presentation_snapshot_id: 's1' };
const snapshot = (snapshot_id: string, items: string, rest: Partial<HomeFeedSnapshot> = {}) =>
  ({
    snapshot_id,
    filter: 'all',
    items: items.split('').map((id) => item(id)),
    pinned: bar,
    generated_at: NOW,
    ...rest,
  }) as HomeFeedSnapshot;
const check = (base_snapshot_id: string, rest: Partial<HomeFeedCheck> = {}): HomeFeedCheck => ({
  ...{ base_snapshot_id, item_patches: [], has_new_content: null },
  ...rest,
});
const removal = (item_id: string, expected_content_revision = 1): HomeItemPatch => ({
  ...{ kind: 'remove', item_id, expected_content_revision },
});
const refusal = (reason: string, isWhole = false) =>
  new ZeluApiError({ code: 1, message: '', status: 400, data: isWhole ? { data: { reason } } : { reason } });

/** Requests wait here until the test answers them, in any order. */
class Script implements HomeFeedTransport {
  readonly waiting: { request: object; resolve(answer: unknown): void; reject(error: unknown): void }[] = [];
  readonly #wait = (request: object) =>
    new Promise<never>((resolve, reject) => this.waiting.push({ request, resolve: resolve as () => void, reject }));
  readonly read = vi.fn(this.#wait);
  readonly act = vi.fn(this.#wait);
  readonly confirmRoutine = vi.fn(this.#wait);

  /** Answers what has waited longest. An error refuses it. */
  async answer(answer: HomeFeedSnapshot | HomeFeedActionResult | Error | object, at = 0): Promise<object | undefined> {
    await settle();
    const [next] = this.waiting.splice(at, 1);
    if (answer instanceof Error) next?.reject(answer);
    else next?.resolve(answer);
    await settle();
    return next?.request;
  }
}
const settle = () => new Promise((resolve) => setTimeout(resolve));

let server: Script;
let store: HomeFeedStore;
const shown = () =>
  store
    .getSnapshot()
    .snapshot?.items.map(({ item_id, content_revision }) => `${item_id}${content_revision}`)
    .join(' ');
const remove = (id: string) => {
  const fields = { action: 'remove', item_id: id, expected_content_revision: 1, lifecycle_id: '' } as const;
  return store.capture(fields, id)!;
};
/** A page that shows this list, and has nothing more to ask. */
async function show(first: HomeFeedSnapshot) {
  store.start();
  await server.answer(first);
}

beforeEach(() => {
  server = new Script();
  store = new HomeFeedStore(server, () => NOW * 1000);
});

it('reads all at first, then what the user chooses, and begins at the top for another list', async () => {
  const first = store.refresh('news');
  expect(await server.answer(snapshot('s1', 'ab'))).toEqual({ mode: 'snapshot', reason: 'initial', filter: 'all' });
  expect([await first, store.getSnapshot().scrollResetId]).toEqual(['accepted', 0]);
  const superseded = store.refresh('other');
  await settle();
  const second = store.refresh('news');
  await server.answer(snapshot('s9', 'x'));
  const request = { mode: 'snapshot', filter: 'routine', routine_id: 'news', presented_snapshot_id: 's1' };
  expect(await server.answer(snapshot('s2', 'b', { filter: 'routine', routine_id: 'news' }))).toEqual({
    ...request,
    reason: 'filter_change',
  });
  expect([await superseded, await second, shown(), store.getSnapshot().scrollResetId]).toEqual(['superseded', 'accepted', 'b1', 1]);
  const failed = store.refresh();
  expect(await server.answer(check('s2'))).toEqual({ ...request, reason: 'user_refresh', presented_snapshot_id: 's2' });
  expect([await failed, shown(), store.getSnapshot()]).toMatchObject([
    'failed',
    'b1',
    { loading: false, error: { message: /no snapshot/ } },
  ]);
});

it('is off where the server has no feed, and comes when it can be reached', async () => {
  store.start();
  await server.answer(refusal('feature_disabled', true));
  expect(store.getSnapshot()).toMatchObject({ disabled: true, loading: false });
  void store.check();
  await server.answer(snapshot('s1', 'a'));
  expect([shown(), store.getSnapshot().disabled]).toEqual(['a1', false]);
});

it('reads on in the list that is shown', async () => {
  await show(snapshot('s1', 'ab', { next_cursor: 'c1' }));
  const next = (answer: object) => {
    const page = store.nextPage();
    return server.answer(answer).then(() => page);
  };
  const twice = [store.nextPage(), store.nextPage()];
  expect(await server.answer(snapshot('s1', 'bc', { next_cursor: 'c2' }))).toEqual({ mode: 'snapshot', cursor: 'c1' });
  expect([await Promise.all(twice), shown()]).toEqual([['loaded', 'skipped'], 'a1 b1 c1']);
  expect([await next(snapshot('s7', 'z')), await next(new Error('offline')), shown()]).toEqual(['failed', 'failed', 'a1 b1 c1']);
  expect(await next(refusal('snapshot_expired'))).toBe('expired');
  expect(store.getSnapshot()).toMatchObject({ hasNewContent: true, paging: false, snapshot: { next_cursor: null } });
  expect(await store.nextPage()).toBe('skipped');
});

const newLook: HomeItemPatch = {
  ...{ kind: 'presentation', item_id: 'a', expected_content_revision: 1 },
  ...{ presentation_snapshot_id: 's5', item: item('a', 2) },
};
it.each<[string, Partial<HomeFeedCheck>, string, object]>([
  ['an item that went', { item_patches: [removal('a')] }, 'b1', {}],
  ['nothing about another revision', { item_patches: [removal('a', 9)] }, 'a1 b1', {}],
  ['an item that changed, and a patch for how it came', { item_patches: [newLook, removal('a')] }, 'b1', {}],
  ['another look', { item_patches: [newLook] }, 'a2 b1', { presentations: new Map([['a', 's5']]) }],
  ['an emptied bar', { pinned: null }, 'a1 b1', { snapshot: { pinned: { need_you: null, dismiss_scope: null } } }],
  ['the bar where it isn’t named', { entry_patch: null }, 'a1 b1', { snapshot: { pinned: bar, entries: { new_recaps: null } } }],
  ['news', { has_new_content: true }, 'a1 b1', { hasNewContent: true }],
  ['a new list without moving', { replacement_snapshot: snapshot('s2', 'c') }, 'c1', { scrollResetId: 0, snapshot: { snapshot_id: 's2' } }],
  [
    'nothing of another list',
    { base_snapshot_id: 's0', item_patches: [removal('a')], has_new_content: true },
    'a1 b1',
    { hasNewContent: false },
  ],
])('takes in %s', async (_, answer, items, value) => {
  await show(snapshot('s1', 'ab'));
  void store.check();
  expect(await server.answer(check('s1', answer))).toEqual({ mode: 'check', filter: 'all', presented_snapshot_id: 's1' });
  expect([shown(), store.getSnapshot()]).toMatchObject([items, value]);
});

it('keeps what hasn’t changed the same, and takes a list of yesterday for old', async () => {
  await show(snapshot('s1', 'ab', { generated_at: NOW - 86_401 }));
  const before = store.getSnapshot().snapshot;
  void store.check();
  await server.answer(check('s1', { pinned: { ...bar }, has_new_content: false }));
  expect([store.getSnapshot().snapshot === before, store.getSnapshot().hasNewContent]).toEqual([true, false]);
  void store.check();
  await server.answer(check('s1'));
  expect(store.getSnapshot().hasNewContent).toBe(true);
});

it('asks once more for all who asked meanwhile', async () => {
  await show(snapshot('s1', 'ab'));
  for (let times = 0; times < 9; times++) void store.check();
  await server.answer(check('s1'));
  await server.answer(check('s1'));
  expect([server.read.mock.calls.length, server.waiting]).toEqual([3, []]);
});

it('sends the same action under the same id until it is answered', async () => {
  await show(snapshot('s1', 'ab'));
  const request = remove('a');
  expect(request).toMatchObject({ action: 'remove', presented_snapshot_id: 's1', expected_content_revision: 1 });
  expect(remove('a')).toBe(request);
  const result = store.act(request);
  await server.answer({ status: 'applied', ...check('s1', { item_patches: [removal('a')] }) });
  expect([(await result)?.status, shown()]).toEqual(['applied', 'b1']);
  expect(remove('a').request_id).not.toBe(request.request_id);
  void store.check();
  await server.answer(check('s1', { item_patches: [{ ...newLook, item_id: 'b', item: item('b', 2) }] }));
  expect(remove('b')).toMatchObject({ target_snapshot_id: 's5' });
});

it('doesn’t bring back what was removed while it asked', async () => {
  await show(snapshot('s1', 'ab'));
  void store.check();
  void store.act(remove('a'));
  await server.answer({ status: 'applied', ...check('s1', { item_patches: [removal('a')], pinned: null }) }, 1);
  await server.answer(check('s1', { pinned: bar, replacement_snapshot: snapshot('s2', 'ab') }));
  expect([shown(), store.getSnapshot().snapshot?.pinned.dismiss_scope]).toEqual(['b1', null]);
  expect(server.waiting).toMatchObject([{ request: { mode: 'check' } }]);
});

it('lets actions end before it reads anew, and asks again about those that came later', async () => {
  await show(snapshot('s1', 'ab'));
  void store.act(remove('a'));
  void store.refresh();
  await settle();
  expect(server.waiting).toHaveLength(1);
  await server.answer({ status: 'applied', ...check('s1', { item_patches: [removal('a')] }) });
  void store.act(remove('b'));
  await server.answer(snapshot('s2', 'b'));
  await server.answer({ status: 'applied', ...check('s1', { item_patches: [removal('b')] }) });
  expect(await server.answer(check('s2', { item_patches: [removal('b')] }))).toMatchObject({ presented_snapshot_id: 's2' });
  expect(shown()).toBe('');
});

it('clears the bar as it was shown, up to what has changed', async () => {
  const need_you = ['1', '2', '3'].map(
    (reminder_id) => ({ reminder_id, title: '', target: { kind: 'listening' }, owner_routine: null }) as const,
  );
  await show(snapshot('s1', 'a', { pinned: { need_you, dismiss_scope: null, presentation_snapshot_id: 's0' } }));
  const result = store.dismissNeedYou();
  expect(await server.answer({ status: 'applied', ...check('s1') })).toMatchObject({ reminder_id: '1', target_snapshot_id: 's0' });
  expect(await server.answer({ status: 'stale_target', ...check('s1') })).toMatchObject({ reminder_id: '2' });
  expect(await server.answer(check('s1'))).toMatchObject({ mode: 'check' });
  expect([await result, server.waiting]).toMatchObject([{ status: 'stale_target' }, []]);
});

it('forgets a visit that is over, and keeps its list', async () => {
  await show(snapshot('s1', 'ab', { next_cursor: 'c1' }));
  const late = [store.act(remove('a')), store.nextPage()];
  store.stop();
  await server.answer({ status: 'applied', ...check('s1', { item_patches: [removal('a')] }) });
  await server.answer(refusal('snapshot_expired'));
  expect([await Promise.all(late), shown(), await store.act(remove('a'))]).toEqual([[null, 'skipped'], 'a1 b1', null]);
  store.start();
  expect(store.getSnapshot()).toMatchObject({ loading: false, paging: false });
  expect(await server.answer(check('s1'))).toMatchObject({ mode: 'check' });
});

it('looks an item up on all pages without showing them', async () => {
  await show(snapshot('s1', 'a'));
  const found = store.readLatestChatItem('c');
  expect(await server.answer(snapshot('s2', 'b', { next_cursor: 'c1' }))).toMatchObject({
    reason: 'user_refresh',
    presented_snapshot_id: 's1',
  });
  await server.answer(snapshot('s2', 'c'));
  expect([await found, shown()]).toMatchObject([{ item_id: 'c' }, 'a1']);
  const lost = store.readLatestChatItem('z');
  for (let page = 0; page < 2; page++) await server.answer(snapshot('s2', 'b', { next_cursor: 'c1' }));
  expect([await lost, server.waiting]).toEqual([null, []]);
});

it('enables a suggested routine as it was reviewed', async () => {
  const confirm_target = { presentation_snapshot_id: 's0', candidate_id: 'k', candidate_version: 1, suggestion_id: 'draft' };
  const block = { kind: 'recommendations', item_id: 'r', children: [{ item_id: 'x', kind: 'routine', title: 'News', confirm_target }] };
  await show(snapshot('s1', '', { items: [block as unknown as HomeFeedItem] }));
  const confirm = async (answer: Partial<HomeConfirmResult> | Error) => {
    const outcome = store.confirmRoutine('x').catch((error: Error) => error.message);
    expect([store.getSnapshot().confirmingSuggestions, await store.confirmRoutine('x')]).toEqual([new Set('x'), null]);
    const request = (await server.answer(answer instanceof Error ? answer : { ...check('s1'), ...answer })) as { request_id: string };
    return { outcome: await outcome, id: request.request_id };
  };
  const lost = await confirm(new Error('offline'));
  const other = await confirm({ status: 'applied', routine_id: 'another', chat_id: 7 });
  expect([lost.outcome, other.outcome, other.id]).toEqual(['offline', expect.stringContaining('mismatched'), lost.id]);
  await confirm(refusal('stale_target'));
  const done = await confirm({ status: 'already_applied', routine_id: 'draft', chat_id: 7 });
  expect([done.outcome, done.id === lost.id]).toMatchObject([{ chat_id: 7 }, false]);
  expect(store.getSnapshot().confirmingSuggestions).toEqual(new Set());
  await expect(store.confirmRoutine('y')).rejects.toThrow('unavailable');
  const unanswered = store.confirmRoutine('x');
  store.stop();
  await server.answer(new Error('offline'));
  expect(await unanswered).toBeNull();
});

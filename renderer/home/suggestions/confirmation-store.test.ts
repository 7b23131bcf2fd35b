import { expect, it, vi } from 'vitest';
import type { HomeConfirmResult } from '../../../common/home-feed.ts';
import type { RoutineDetailPage } from '../../routines/routine-detail-v2.ts';
import type { HomeRoutineReview } from '../feed/review.ts';
import { type HomeConfirmationServices, HomeRoutineConfirmationStore } from './confirmation-store.ts';

const refusal = (data: object) => Object.assign(new Error('refused'), { name: 'ZeluApiError', data });
const NEEDS = refusal({ data: { reason: 'needs_connector', toolkits: ['calendar', ' ', 'calendar', 'mail'] } });
const STALE = refusal({ reason: 'stale_target' });
const RESULT = { chat_id: 7 } as HomeConfirmResult;

const review = (suggestion_id = '1') => ({ suggestion: { item_id: 's' }, request: { suggestion_id } }) as unknown as HomeRoutineReview;
const rules = (id: string, status = 'draft') =>
  ({ sidekick: { id, status, triggerText: 'Daily' }, goalFull: 'Sum up.' }) as unknown as RoutineDetailPage;

/** `answers` are what the service says to one confirmation after the other. */
function open(answers: readonly (HomeConfirmResult | Error | null)[], services: Partial<HomeConfirmationServices> = {}) {
  const left = [...answers];
  const confirm = vi.fn(async () => {
    const answer = left.shift() ?? null;
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const authorize = vi.fn<HomeConfirmationServices['authorize']>(async () => 'connected');
  const all = { detail: async (id: string) => rules(id), refresh: async () => review('2'), confirm, authorize, ...services };
  const store = new HomeRoutineConfirmationStore(review(), all);
  store.start();
  const phase = (wanted: string) => vi.waitFor(() => expect(store.getSnapshot().phase).toBe(wanted));
  return { store, confirm, authorize, phase, ready: () => vi.waitFor(() => expect(store.getSnapshot().detail).not.toBeNull()) };
}

it('connects what is missing and turns the routine on once the user is back', async () => {
  const { store, confirm, authorize, phase, ready } = open([NEEDS, RESULT]);
  await ready();
  void store.confirm();
  await phase('authorized');
  expect(authorize).toHaveBeenCalledExactlyOnceWith('calendar', expect.anything());
  expect(store.getSnapshot().toolkits).toEqual(['calendar', 'mail']);
  await Promise.all([store.returnedToReview(), store.returnedToReview()]);
  expect(store.getSnapshot()).toMatchObject({ phase: 'confirmed', result: RESULT, toolkits: [] });
  expect(confirm).toHaveBeenCalledTimes(2);
});

it('opens no second page in the browser by itself', async () => {
  const { store, authorize, phase, ready } = open([NEEDS, NEEDS]);
  await ready();
  void store.confirm();
  await phase('authorized');
  await store.returnedToReview();
  expect(store.getSnapshot().phase).toBe('needs-connector');
  expect(authorize).toHaveBeenCalledTimes(1);
});

it.each([
  ['timed-out', { phase: 'needs-connector', error: new Error('Connector authorization timed out') }],
  ['cancelled', { phase: 'needs-connector', error: null }],
] as const)('lets the user connect again after "%s"', async (outcome, expected) => {
  const { store, ready } = open([NEEDS], { authorize: async () => outcome });
  await ready();
  await store.confirm();
  expect(store.getSnapshot()).toMatchObject(expected);
});

it('reads a suggestion again that has changed, before it can be confirmed', async () => {
  const { store, confirm, ready } = open([STALE, RESULT]);
  await ready();
  await store.confirm();
  expect(store.getSnapshot()).toMatchObject({ phase: 'review', stale: true, error: STALE });
  await store.confirm();
  expect(confirm).toHaveBeenCalledTimes(1);
  await store.reload();
  await store.confirm();
  expect(confirm).toHaveBeenLastCalledWith({ suggestion_id: '2' });
  expect(store.getSnapshot().phase).toBe('confirmed');
});

it('keeps what it has read while it is closed, and drops what comes meanwhile', async () => {
  const detail = vi.fn(async (id: string) => rules(id));
  const { store, ready } = open([NEEDS], { detail, authorize: () => new Promise(() => {}) });
  await ready();
  void store.confirm();
  await vi.waitFor(() => expect(store.getSnapshot().phase).toBe('authorizing'));
  store.stop();
  expect(store.getSnapshot().phase).toBe('needs-connector');
  store.start();
  expect(detail).toHaveBeenCalledTimes(1);
});

it('refuses the rules of a routine that is no draft any more', async () => {
  const { store } = open([], { detail: async (id) => rules(id, 'active') });
  await vi.waitFor(() => expect(store.getSnapshot().error).toEqual(new Error('Routine recommendation rules are incomplete')));
});

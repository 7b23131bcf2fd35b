// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureStatus } from '../../common/capture.ts';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import * as analytics from '../analytics/analytics.ts';
import { RecapStore } from './recap-store.ts';

const hub = vi.hoisted(() => ({ tell: (_event: object) => {} }));
vi.mock('../server/event-hub.ts', () => ({
  getZeluEventHub: () => ({
    onListening(listener: typeof hub.tell) {
      hub.tell = listener;
      return () => {};
    },
    onReconnected: () => () => {},
  }),
}));

interface Request {
  readonly transcript_tail?: boolean;
  readonly transcript_offset?: number;
  readonly transcript_limit: number;
  readonly include: readonly string[];
}

/** A server with so many paragraphs, which answers up to 500 at once. */
let total: number;
let revision: number;
let endAt: number;
let refuse: { code: number } | undefined;
/** Runs before each answer. */
let meanwhile: (request: Request) => unknown;
const requests: Request[] = [];

async function answer(body: Request): Promise<object> {
  requests.push(body);
  await meanwhile(body);
  if (refuse) return { ...refuse, message: 'refused' };
  const { transcript_limit: limit, transcript_offset: offset = Math.max(0, total - limit) } = body;
  const length = Math.max(0, Math.min(limit, 500, total - offset));
  const items = Array.from({ length }, (_, each) => ({
    segment_id: `p${offset + each}`,
    text: `${offset + each}`,
    ...{ absolute_start_ms: 0, absolute_end_ms: 1 },
  }));
  const transcript = { format: 'paragraphs_v1', revision: `${revision}`, offset, total, items };
  return { code: 0, message: '', data: { transcript, chat: { start_at: 1, end_at: endAt } } };
}

let capture: (status: CaptureStatus) => void;
const stores: RecapStore[] = [];
const open = (readsFromStart?: boolean, recapId?: string) => {
  const store = new RecapStore(7, recapId, readsFromStart);
  stores.push(store);
  store.start();
  return store;
};
const settle = () => vi.advanceTimersByTimeAsync(0);
const transcriptOf = (store: RecapStore) => store.getSnapshot().transcript;
/** The first and the last loaded paragraph. */
const loaded = (store: RecapStore) => [0, -1].map((place) => Number(transcriptOf(store).segments.at(place)?.text));

beforeEach(() => {
  vi.useFakeTimers();
  [total, revision, endAt, refuse, meanwhile] = [250, 1, 2, undefined, () => {}];
  requests.length = 0;
  configureZeluServerSdk({
    baseUrl: 'http://agent.test',
    fetch: async (_, { body }) => Response.json(await answer(JSON.parse(String(body)))),
  });
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  const listening = {
    getCaptureStatus: async () => ({ phase: 'idle' }),
    onCaptureStatus(listener: typeof capture) {
      capture = listener;
      return () => {};
    },
  };
  vi.stubGlobal('zelu', { listening });
});
afterEach(() => {
  for (const store of stores.splice(0)) store.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('holds the newest paragraphs, and older ones with each page', async () => {
  const store = open();
  expect(transcriptOf(store).status).toBe('loading');
  await settle();
  expect([transcriptOf(store), loaded(store)]).toMatchObject([{ status: 'ready', total: 250, hasMore: true, live: false }, [150, 249]]);
  const [first, second] = [store.loadOlder(), store.loadOlder()];
  expect([await first, await second]).toEqual([{ status: 'loaded', addedRows: 100 }, { status: 'skipped' }]);
  refuse = { code: 50000 };
  expect(await store.loadMore()).toEqual({ status: 'failed' });
  refuse = undefined;
  expect(await store.loadMore()).toEqual({ status: 'loaded', addedRows: 50 });
  expect(await store.loadMore()).toEqual({ status: 'skipped' });
  expect([transcriptOf(store), loaded(store)]).toMatchObject([{ hasMore: false, loadingMore: false }, [0, 249]]);
});

it('reads a finished session from its start when asked to, and follows one that runs', async () => {
  total = 1200;
  const store = open(true);
  await settle();
  expect(loaded(store)).toEqual([0, 99]);
  capture({ phase: 'recording', chatId: 7, startedAt: 0, pendingUploads: 0, linkHealth: 'live' });
  await settle();
  expect([transcriptOf(store).live, loaded(store)]).toEqual([true, [1100, 1199]]);
  [total, revision] = [1201, 2];
  await vi.advanceTimersByTimeAsync(3000);
  expect(loaded(store)).toEqual([1100, 1200]);
  capture({ phase: 'idle' });
  await settle();
  const count = requests.length;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([loaded(store), requests.length]).toEqual([[0, 99], count]);
});

it('polls a session that another device records until it has ended', async () => {
  endAt = 0;
  const store = open();
  await settle();
  expect(transcriptOf(store).live).toBe(true);
  endAt = 9;
  await vi.advanceTimersByTimeAsync(3000);
  expect(transcriptOf(store).live).toBe(false);
});

it('draws nothing again when nothing has changed', async () => {
  endAt = 0;
  const store = open();
  await settle();
  const listener = vi.fn();
  store.subscribe(listener);
  await vi.advanceTimersByTimeAsync(9000);
  expect([requests.length, listener.mock.calls.length]).toEqual([4, 0]);
});

it('reads long stretches in pieces, and once more when the transcript changes meanwhile', async () => {
  total = 1300;
  const store = open();
  await settle();
  for (let page = 0; page < 12; page++) await store.loadOlder();
  requests.length = 0;
  store.retry();
  await settle();
  expect(requests).toHaveLength(1);
  requests.length = 0;
  revision++;
  let changes = 1;
  meanwhile = ({ transcript_offset }) => {
    if (transcript_offset === 500 && changes-- > 0) revision++;
  };
  store.retry();
  await settle();
  expect(requests.map(({ transcript_offset: from, transcript_limit: limit }) => [from, limit])).toEqual([
    ...[
      [0, 500],
      [500, 500],
    ],
    ...[
      [0, 500],
      [500, 500],
      [1000, 300],
    ],
  ]);
  // Twice is a failure, after which all stays as it was.
  changes = 2;
  total = 1299;
  store.retry();
  await settle();
  expect([transcriptOf(store).status, loaded(store)]).toEqual(['ready', [0, 1299]]);
});

it('shows a transcript that has become shorter', async () => {
  const store = open();
  await settle();
  [total, revision] = [120, 2];
  store.retry();
  await settle();
  expect([loaded(store), transcriptOf(store).total]).toEqual([[20, 119], 120]);
});

it('tries a first read again by itself, but never that of an unknown chat', async () => {
  refuse = { code: 50000 };
  const store = open();
  await settle();
  expect(transcriptOf(store).status).toBe('error');
  refuse = undefined;
  await vi.advanceTimersByTimeAsync(5000);
  expect(transcriptOf(store).status).toBe('ready');

  refuse = { code: 20003 };
  const unknown = open();
  await settle();
  requests.length = 0;
  unknown.retry();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([transcriptOf(unknown).status, requests.length]).toEqual(['error', 0]);
});

it('reads once more for all who ask during a read, and shows no names from before an assignment', async () => {
  const store = open();
  await settle();
  requests.length = 0;
  total = 251;
  revision++;
  const listener = vi.fn();
  store.subscribe(listener);
  let release = () => {};
  meanwhile = () => new Promise<void>((resolve) => (release = resolve));
  store.retry();
  await settle();
  store.retry();
  store.applySpeakerBinding();
  meanwhile = () => {};
  release();
  await settle();
  expect([requests.length, listener.mock.calls.length]).toEqual([2, 1]);
});

it('folds a burst of its own events into one read', async () => {
  open();
  open(false, 'r1');
  await settle();
  await vi.advanceTimersByTimeAsync(5000);
  requests.length = 0;
  const ready = (chatId: string, recapId = '') => ({ kind: { $case: 'summaryReady', summaryReady: { snapshot: { chatId }, recapId } } });
  for (const event of [ready('7', 'r1'), ready('7', 'r1'), ready('8', 'r1'), ready('7', 'r2'), ready('7')]) hub.tell(event);
  await settle();
  expect(requests).toHaveLength(1);
});

it('leaves a read behind that was running when it was stopped', async () => {
  let release = () => {};
  meanwhile = () => new Promise<void>((resolve) => (release = resolve));
  const store = open();
  await settle();
  store.stop();
  store.start();
  meanwhile = () => {};
  release();
  await settle();
  expect([transcriptOf(store).status, requests.length]).toEqual(['ready', 2]);
});

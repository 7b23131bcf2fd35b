// @vitest-environment jsdom
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { CaptureStatus } from '../../common/capture.ts';
import { configureZeluServerSdk } from '../../common/server/runtime.ts';
import * as analytics from '../analytics/analytics.ts';
import { startI18n } from '../i18n/language.ts';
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
let tree: object[];
/** Runs before each answer. */
let meanwhile: (request: Request) => unknown;
const requests: Request[] = [];
/** The recap's own fields, or nothing where there is none; a failure to answer with it. */
let recap: object | undefined | Error;
const recapReads: object[] = [];

async function answerRecap(body: object): Promise<object> {
  recapReads.push(body);
  if (recap instanceof Error) throw recap;
  return {
    code: 0,
    message: '',
    data: { items: [recap ? { listening_chat_id: 7, status: 'ready', headline: 'Budget', ...recap } : null] },
  };
}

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
  return {
    code: 0,
    message: '',
    data: { transcript, chat: { start_at: 1, end_at: endAt }, ...(body.include.includes('summary') && { summary: { tree } }) },
  };
}

let capture: (status: CaptureStatus) => void;
const stores: RecapStore[] = [];
const open = (readsFromStart?: boolean, recapId?: string, accountId = 1) => {
  const store = new RecapStore(7, recapId, { readsFromStart, accountId });
  stores.push(store);
  store.start();
  return store;
};
const settle = () => vi.advanceTimersByTimeAsync(0);
const transcriptOf = (store: RecapStore) => store.getSnapshot().transcript;
/** The first and the last loaded paragraph. */
const loaded = (store: RecapStore) => [0, -1].map((place) => Number(transcriptOf(store).segments.at(place)?.text));

beforeAll(startI18n);
beforeEach(() => {
  vi.useFakeTimers();
  [total, revision, endAt, refuse, meanwhile, recap] = [250, 1, 2, undefined, () => {}, {}];
  tree = [{ id: 'g', title: 'Prices', children: [{ id: 'p', title: 'Up', body: 'Next year' }] }];
  for (const list of [requests, recapReads]) list.length = 0;
  localStorage.clear();
  configureZeluServerSdk({
    baseUrl: 'http://agent.test',
    fetch: async (url, { body }) => {
      const request = JSON.parse(String(body));
      if (String(url).endsWith('-retry')) return Response.json({ code: 0, message: '', data: { status: 'processing' } });
      return Response.json(await (String(url).endsWith('/chat-listening-recap') ? answerRecap(request) : answer(request)));
    },
  });
  vi.spyOn(analytics, 'captureRendererException').mockImplementation(() => {});
  const listening = {
    getCaptureStatus: async () => ({ phase: 'idle' }),
    onCaptureStatus(listener: typeof capture) {
      capture = listener;
      return () => {};
    },
  };
  vi.stubGlobal('zelu', { listening, app: { version: '1' } });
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

it('shows the recap and its tree at once the next time, to the same user, also when nothing can be read', async () => {
  open();
  await settle();
  [recap, refuse] = [new Error('offline'), { code: 50000 }];
  const shown = (store: RecapStore) => {
    const { content, fishbone } = store.getSnapshot();
    return [content.status, content.header.title, fishbone.groups[0]?.points];
  };
  const again = open();
  const known = ['ready', 'Budget', [{ id: 'p', title: 'Up', body: 'Next year' }]];
  expect(shown(again)).toEqual(known);
  await settle();
  expect([shown(again), transcriptOf(again).status]).toEqual([known, 'error']);
  expect(shown(open(false, 'r1'))).toEqual(['loading', 'Listening session', undefined]);
  const others = open(false, undefined, 2);
  await settle();
  expect(shown(others)).toEqual(['error', 'Listening session', undefined]);
});

it('has a failed recap written again, and reads the transcript too where that has failed', async () => {
  recap = { status: 'failed' };
  refuse = { code: 50000 };
  const store = open();
  await settle();
  expect(store.getSnapshot().content.status).toBe('error');
  refuse = undefined;
  requests.length = 0;
  recap = { status: 'processing', end_at: 2 };
  store.retry();
  await settle();
  const { content, transcript } = store.getSnapshot();
  expect([content.status, content.header.phase, transcript.status]).toEqual(['ready', 'processing', 'ready']);
});

it('says that nothing can be shown of a session that is gone, also while it is read, and keeps nothing of it', async () => {
  const store = open();
  await settle();
  expect(localStorage).toHaveLength(1);
  [recap, refuse] = [undefined, { code: 20003 }];
  await vi.advanceTimersByTimeAsync(30_000);
  const later = open();
  await settle();
  expect([store, later].map((each) => each.getSnapshot().content.status)).toEqual(['error', 'error']);
  expect(localStorage).toHaveLength(0);
});

it('takes a page as skipped, not as failed, when the session begins or ends meanwhile', async () => {
  const store = open(true);
  await settle();
  let release = () => {};
  meanwhile = () => new Promise<void>((resolve) => (release = resolve));
  const [page, releasePage] = [store.loadMore(), () => release()];
  await settle();
  capture({ phase: 'recording', chatId: 7, startedAt: 0, pendingUploads: 0, linkHealth: 'live' });
  refuse = { code: 50000 };
  releasePage();
  expect(await page).toEqual({ status: 'skipped' });
});

it('asks only for what is missing of a longer stretch, and draws known paragraphs no second time', async () => {
  total = 1300;
  const store = open(true);
  await settle();
  const [first] = transcriptOf(store).segments;
  requests.length = 0;
  await store.loadMore();
  expect(requests.map(({ transcript_offset: from, transcript_limit: limit }) => [from, limit])).toEqual([[100, 100]]);
  revision++;
  await store.loadMore();
  expect([loaded(store), transcriptOf(store).segments[0] === first]).toEqual([[0, 299], true]);
});

it('asks for the tree when something has happened, not with each look at the transcript', async () => {
  endAt = 0;
  const store = open();
  await settle();
  await vi.advanceTimersByTimeAsync(3000);
  tree = [];
  store.retry();
  await settle();
  expect(requests.map(({ include }) => include.includes('summary'))).toEqual([true, false, true]);
  expect(store.getSnapshot().fishbone).toEqual({ status: 'ready', groups: [] });
});

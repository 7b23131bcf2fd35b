// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreamPush } from '../../common/bridge-result.ts';
import {
  ListeningMessage,
  type TimelineBatch,
  type TimelineEvent,
  TimelineItem,
  TimelineRecap,
  TimelineStatus,
} from '../../common/services/timeline.ts';
import { announceAccountChange } from '../store.ts';
import { addRecapPlaceholder, nameRecapPlaceholder, recapPlaceholdersOf } from './recap-placeholders.ts';
import { useListeningTimeline } from './use-listening-timeline.ts';

const { TIMELINE_STATUS_READY: READY, TIMELINE_STATUS_INVALID_LISTENING_ID: UNKNOWN } = TimelineStatus;

let listeners: Set<(push: StreamPush<TimelineBatch>) => void>;
const timeline = {
  onEvent(listener: (push: StreamPush<TimelineBatch>) => void) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  subscribe: vi.fn(async ({ subscriptionId }: { subscriptionId: string }) => ({ ok: true, subscriptionId })),
  unsubscribe: vi.fn(async () => {}),
  loadOlder: vi.fn(async () => ({ ok: true })),
};
beforeEach(() => {
  chatId++;
  vi.useFakeTimers();
  vi.clearAllMocks();
  listeners = new Set();
  vi.stubGlobal('zelu', { timeline });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const push = (content: object) =>
  act(async () => {
    const subscriptionId = timeline.subscribe.mock.lastCall?.[0].subscriptionId ?? '';
    for (const listener of listeners) listener({ subscriptionId, ...content } as StreamPush<TimelineBatch>);
  });
const tell = (...events: TimelineEvent[]) => push({ type: 'batch', batch: { events } });
const tellPage = (olderBeforeSeq: number, ...events: TimelineEvent[]) => push({ type: 'batch', batch: { events, olderBeforeSeq } });
const chapter = (seq: number, text: string, fields: Partial<TimelineItem> = {}): TimelineEvent => {
  const detail: TimelineItem['detail'] = { $case: 'detailJson', detailJson: '{}' };
  const item = TimelineItem.create({ id: text, seq, sortSeq: seq, title: text, objectType: 'chapter', detail, ...fields });
  return { kind: { $case: 'itemChanged', itemChanged: { item } } };
};
const status = (status: number): TimelineEvent => ({
  kind: { $case: 'statusChanged', statusChanged: { status, message: '', listeningId: '3' } },
});

/** Each test has a listening of its own, as stores outlast their views. */
let chatId = 0;
const follow = (ofChat: number | null = chatId, live = false) => {
  const { result, unmount } = renderHook(() => useListeningTimeline(ofChat, live));
  const shown = () => [result.current.timeline.status, ...result.current.timeline.rows.map(({ title }) => title)];
  return { shown, unmount, result };
};

it('shows the rows in their order, of one story only the newest', async () => {
  const { shown } = follow();
  await tell(chapter(2, 'Budget', { collapseKey: 'a' }), chapter(1, 'Hello'));
  expect(shown()).toEqual(['loading', 'Hello', 'Budget']);
  await tell(status(READY), chapter(3, 'The budget', { collapseKey: 'a' }));
  expect(shown()).toEqual(['ready', 'Hello', 'The budget']);
});

it('keeps its rows when the stream is lost, and opens another one', async () => {
  const { shown } = follow();
  await tell(chapter(1, 'Hello'), status(READY));
  await push({ type: 'failed', message: 'gone' });
  expect(shown()).toEqual(['ready', 'Hello']);
  await act(async () => void vi.advanceTimersByTime(10));
  expect(timeline.subscribe).toHaveBeenCalledTimes(2);
});

it('complains about no lost stream when it knows that there is nothing yet', async () => {
  const { shown } = follow();
  await tell(status(READY));
  await push({ type: 'failed', message: 'gone' });
  expect(shown()).toEqual(['empty']);
});

it('asks no more for a listening that nobody knows, unless the user does', async () => {
  const { shown, result } = follow();
  await tell(chapter(1, 'Hello'), status(UNKNOWN));
  await act(async () => void vi.advanceTimersByTime(60_000));
  expect([shown()[0], timeline.subscribe.mock.calls.length]).toEqual(['error', 1]);
  await act(async () => result.current.retry());
  expect(timeline.subscribe).toHaveBeenCalledTimes(2);
});

it('opens one stream for all views of a listening, and none for no listening', async () => {
  follow(null);
  const [first, second] = [follow(), follow()];
  expect(timeline.subscribe).toHaveBeenCalledTimes(1);
  first.unmount();
  expect(timeline.unsubscribe).not.toHaveBeenCalled();
  second.unmount();
  expect(timeline.unsubscribe).toHaveBeenCalledTimes(1);
});

it('drops what was removed while there was no stream, but not the older rows that the new one hasn’t told', async () => {
  const { shown } = follow();
  await tell(chapter(1, 'Old'), chapter(5, 'Deleted'), chapter(6, 'Kept'), status(READY));
  await push({ type: 'failed', message: 'gone' });
  await act(async () => void vi.advanceTimersByTime(10));
  await tellPage(4, chapter(6, 'Kept'));
  expect(shown()).toEqual(['ready', 'Old', 'Deleted', 'Kept']);
  await tell(chapter(7, 'New'), status(READY));
  expect(shown()).toEqual(['ready', 'Old', 'Kept', 'New']);
});

it('waits longer after each stream that fails before it was ready, and begins anew with the line', async () => {
  const { result } = follow();
  const streams = () => timeline.subscribe.mock.calls.length;
  const failAfter = async (ms: number) => {
    await push({ type: 'failed', message: 'gone' });
    await act(async () => void vi.advanceTimersByTime(ms));
  };
  await failAfter(0);
  await act(async () => void vi.advanceTimersByTime(10_000));
  await failAfter(999);
  expect([streams(), result.current.timeline.error]).toEqual([2, 'gone']);
  await act(async () => void vi.advanceTimersByTime(1));
  await failAfter(1999);
  expect(streams()).toBe(3);
  await act(async () => void window.dispatchEvent(new Event('online')));
  expect(streams()).toBe(4);
  await failAfter(0);
  expect(streams()).toBe(5);
  await tell(status(READY));
  expect(result.current.timeline).not.toHaveProperty('error');
});

it('asks for one older page at a time, and for no longer than it is worth', async () => {
  const { result } = follow();
  const { loadOlder } = result.current;
  const state = () => [result.current.timeline.loadingOlder, result.current.timeline.canLoadOlder];
  const ask = () => act(async () => loadOlder());
  await tellPage(5, chapter(5, 'Hello'));
  await ask();
  expect(timeline.loadOlder).not.toHaveBeenCalled();
  await tell(status(READY));
  expect(state()).toEqual([false, true]);
  await ask();
  await ask();
  expect([timeline.loadOlder.mock.calls.length, ...state()]).toEqual([1, true, false]);
  await act(async () => void vi.advanceTimersByTime(15_000));
  expect(state()).toEqual([false, true]);
  timeline.loadOlder.mockResolvedValueOnce({ ok: false });
  await ask();
  expect(state()).toEqual([false, true]);
  await ask();
  await tellPage(0, chapter(1, 'First'));
  expect(state()).toEqual([false, false]);
  expect(timeline.loadOlder).toHaveBeenCalledTimes(3);
});

it('keeps the rows of a listening that nobody shows, until another user is signed in', async () => {
  const first = follow();
  await tell(chapter(1, 'Hello'), status(READY));
  first.unmount();
  const second = follow();
  expect(second.shown()).toEqual(['ready', 'Hello']);
  second.unmount();
  announceAccountChange();
  expect(follow().shown()).toEqual(['loading']);
});

const message = (seq: number, status: string): TimelineEvent => {
  const detail: TimelineItem['detail'] = { $case: 'listeningMessage', listeningMessage: ListeningMessage.create({ status }) };
  return chapter(seq, 'Question', { objectType: 'listening_message', collapseKey: 'q', detail });
};

it.each([
  ['live', true, ['ready', 'Question']],
  ['not live', false, ['ready']],
])('lets a message that came to nothing say so in a view that is %s', async (_, live, expected) => {
  const { shown } = follow(chatId, live);
  await tell(chapter(1, 'Other'), message(2, 'writing'), status(READY));
  await tell(message(3, 'withdrawn'));
  expect(shown()).toEqual([expected[0], 'Other', ...expected.slice(1)]);
  await act(async () => void vi.advanceTimersByTime(2000));
  await tell(chapter(4, 'Next'));
  await act(async () => void vi.advanceTimersByTime(2000));
  expect(shown()).toEqual(['ready', 'Other', 'Next']);
});

it('shows a recap that was asked for until its own row is there, in each view', async () => {
  const recap = (seq: number, recapId: string, createdAt = 0) =>
    chapter(seq, recapId, { createdAt, objectType: 'recap', detail: { $case: 'recap', recap: TimelineRecap.create({ recapId }) } });
  const kinds = (view: ReturnType<typeof follow>) =>
    view.result.current.timeline.rows.map((row) => row.kind === 'recap' && (row.recap.recapId || 'awaited'));
  const early = follow();
  const id = await act(async () => addRecapPlaceholder(chatId));
  await tell(recap(1, 'old'), status(READY));
  expect(kinds(early)).toEqual(['old', 'awaited']);
  await tell(recap(2, 'new', Math.floor(Date.now() / 1000)));
  expect(kinds(early)).toEqual(['old', 'new']);
  await act(async () => nameRecapPlaceholder(chatId, id, 'new'));
  expect([kinds(early), kinds(follow())]).toEqual([
    ['old', 'new'],
    ['old', 'new'],
  ]);
  expect(recapPlaceholdersOf(chatId)).toEqual([]);
});

// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreamPush } from '../../../common/bridge-result.ts';
import { type TimelineBatch, type TimelineEvent, TimelineItem, TimelineStatus } from '../../../common/services/timeline.ts';
import { useListeningTimeline } from './use-listening-timeline.ts';

const { TIMELINE_STATUS_READY: READY, TIMELINE_STATUS_INVALID_LISTENING_ID: UNKNOWN } = TimelineStatus;

/**
 * Made anew before each test, so that listeners left from one test hear nothing in the next.
 */
let listeners: Set<(push: StreamPush<TimelineBatch>) => void>;
/**
 * Takes the place of the bridge at window.zelu. Its subscribe mock records the subscription ids,
 * which push reads back.
 */
const timeline = {
  onEvent(listener: (push: StreamPush<TimelineBatch>) => void) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  subscribe: vi.fn(async ({ subscriptionId }: { subscriptionId: string }) => ({ ok: true, subscriptionId })),
  unsubscribe: vi.fn(async () => {}),
};
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  listeners = new Set();
  // Must come before a hook renders, since TimelineStore reads window.zelu in its constructor.
  vi.stubGlobal('zelu', { timeline });
});
afterEach(() => {
  // Unmounting makes the last holder close the store and drop it from the shared map. The tests
  // use chat 7 by default, so a store left there would carry its items into the next test.
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const push = (content: object) =>
  act(async () => {
    // Taken from the latest subscribe call, so that after a reopening the push belongs to the new
    // stream.
    const subscriptionId = timeline.subscribe.mock.lastCall?.[0].subscriptionId ?? '';
    for (const listener of listeners) listener({ subscriptionId, ...content } as StreamPush<TimelineBatch>);
  });
const tell = (...events: TimelineEvent[]) => push({ type: 'batch', batch: { events } });
/**
 * The text serves as the id too, so another text makes another item instead of replacing the
 * first. The fields come last and can override each default.
 */
const chapter = (seq: number, text: string, fields: Partial<TimelineItem> = {}): TimelineEvent => {
  const detail: TimelineItem['detail'] = { $case: 'detailJson', detailJson: '{}' };
  const item = TimelineItem.create({ id: text, seq, sortSeq: seq, title: text, objectType: 'chapter', detail, ...fields });
  return { kind: { $case: 'itemChanged', itemChanged: { item } } };
};
const status = (status: number): TimelineEvent => ({
  kind: { $case: 'statusChanged', statusChanged: { status, message: '', listeningId: '3' } },
});

const follow = (chatId: number | null = 7) => {
  const { result, unmount } = renderHook(useListeningTimeline, { initialProps: chatId });
  const shown = () => [result.current.timeline.status, ...result.current.timeline.rows.map(({ title }) => title)];
  return { shown, unmount, result };
};

it('shows the rows in their order, of one story only the newest', async () => {
  const { shown } = follow();
  // Hello is told second but has sortSeq 1, so it sorts before Budget with 2. No status has come
  // yet, which leaves the snapshot at loading.
  await tell(chapter(2, 'Budget', { collapseKey: 'a' }), chapter(1, 'Hello'));
  expect(shown()).toEqual(['loading', 'Hello', 'Budget']);
  // Both budgets have the key a, whose newest seq is now 3, so the one with seq 2 is folded away.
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
  // Ready without items is stored as empty. That counts as known, so the failure after it does not
  // turn into an error.
  await tell(status(READY));
  await push({ type: 'failed', message: 'gone' });
  expect(shown()).toEqual(['empty']);
});

it('asks no more for a listening that nobody knows, unless the user does', async () => {
  const { shown, result } = follow();
  // With an item at hand a merely lost stream would end as ready, but the unknown listening takes
  // precedence and gives error.
  await tell(chapter(1, 'Hello'), status(UNKNOWN));
  // A minute of fake time would bring out a reopening by timer.
  await act(async () => void vi.advanceTimersByTime(60_000));
  expect([shown()[0], timeline.subscribe.mock.calls.length]).toEqual(['error', 1]);
  await act(async () => result.current.retry());
  expect(timeline.subscribe).toHaveBeenCalledTimes(2);
});

it('opens one stream for all views of a listening, and none for no listening', async () => {
  follow(null);
  const [first, second] = [follow(), follow()];
  expect(timeline.subscribe).toHaveBeenCalledTimes(1);
  // Two holders become one, so the stream stays. The second unmount brings the count to zero and
  // closes it.
  first.unmount();
  expect(timeline.unsubscribe).not.toHaveBeenCalled();
  second.unmount();
  expect(timeline.unsubscribe).toHaveBeenCalledTimes(1);
});

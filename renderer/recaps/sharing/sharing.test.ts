// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import * as analytics from '../../analytics/analytics.ts';
import { announceAccountChange } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { RecapContentRef } from '../cards/recap-data.ts';
import { useRecapRoutine } from './use-recap-routine.ts';
import { useRecapShareMenu } from './use-recap-share-menu.ts';
import { useRecapViewed } from './use-recap-viewed.ts';

/** What the server was asked for, and what it answers. */
let requests: [path: string, body: object][];
/**
 * Read anew at each request, so a test can change the next answer midway.
 */
let answer: object;

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  answer = { code: 0, message: '', data: { path: '/s/abc' } };
  configureZeluServerSdk({
    fetch: async (url, { body }) => {
      requests.push([new URL(String(url)).pathname, JSON.parse(String(body))]);
      return Response.json(answer);
    },
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('shares an episode and not its session, once at a time', async () => {
  const writeText = vi.fn();
  vi.stubGlobal('zelu', {
    clipboard: { writeText },
    release: { getSnapshot: async () => ({ server: { webBaseUrl: 'http://www.zelu.localhost:5000/' } }) },
  });
  const track = vi.fn();
  const options = { listeningChatId: 7, recapId: '2', shellStatus: 'ready' as const, trackRecapAction: track };
  const { result } = renderHook(() => useRecapShareMenu(options));
  // Both entries are chosen before the first answer can arrive, so the second meets a share that
  // is still under way. One request, one copied link and one tracked action are expected.
  await act(async () => {
    const [copy, open] = result.current.items;
    copy?.onSelect();
    open?.onSelect();
    await vi.runAllTimersAsync();
  });
  expect(requests).toEqual([['/share/create', { type: 'listening_recap', chat_id: 7, recap_id: '2' }]]);
  // The key is the last part of the answered path, /s/abc, and the base's closing slash isn't
  // doubled.
  expect(writeText).toHaveBeenCalledExactlyOnceWith('http://www.zelu.localhost:5000/m/share?k=abc&t=l');
  expect(track).toHaveBeenCalledExactlyOnceWith({ action: 'share' });
  expect(result.current.disabled).toBe(false);
});

it('leaves no link to the user who comes next', async () => {
  const writeText = vi.fn();
  vi.stubGlobal('zelu', { clipboard: { writeText }, release: { getSnapshot: async () => ({ server: { webBaseUrl: 'http://a.test/' } }) } });
  const { result } = renderHook(() => useRecapShareMenu({ listeningChatId: 7, shellStatus: 'ready', trackRecapAction: () => {} }));
  await act(async () => {
    result.current.items[0]?.onSelect();
    // The account changes after the choice but before the answer, so the link arrives for a user
    // who has left.
    announceAccountChange();
    await vi.runAllTimersAsync();
  });
  // Shows that the share was asked for, so the clipboard didn't stay empty for lack of a request.
  expect(requests).toHaveLength(1);
  expect(writeText).not.toHaveBeenCalled();
});

it('says that a recap could not be shared, and lets the user try again', async () => {
  vi.spyOn(analytics, 'captureRendererException').mockReturnValue();
  const error = vi.spyOn(notify, 'error');
  vi.stubGlobal('zelu', {});
  // The HTTP status is still 200; the failure lies in the code of the body alone.
  answer = { code: 50000, message: 'no' };
  const { result } = renderHook(() => useRecapShareMenu({ listeningChatId: 7, shellStatus: null, trackRecapAction: () => {} }));
  await act(async () => {
    result.current.items[0]?.onSelect();
    await vi.runAllTimersAsync();
  });
  expect(error).toHaveBeenCalledOnce();
  expect(result.current.disabled).toBe(false);
});

const content: RecapContentRef = { listening_chat_id: 7, recap_kind: 'session', recap_id: null, content_version: 1 };

it('sends a receipt for each version, and reads the recap again when the server has a newer one', async () => {
  const refresh = vi.fn();
  const { rerender } = renderHook((props: { content: RecapContentRef }) => useRecapViewed(props.content, refresh), {
    initialProps: { content },
  });
  // Rendering alone sends nothing; the receipt goes out once the timers have run.
  expect(requests).toEqual([]);
  await vi.runAllTimersAsync();
  // A new object with equal fields: the receipt goes by its values, so no second one is sent.
  rerender({ content: { ...content } });
  await vi.runAllTimersAsync();
  expect(requests).toEqual([['/agent/chat-listening-recap-viewed', content]]);

  // The next receipt is for version 2 while the server holds 3, which must lead to exactly one
  // refresh.
  answer = { code: 40910, message: '', data: { current_content_version: 3 } };
  rerender({ content: { ...content, content_version: 2 } });
  await vi.runAllTimersAsync();
  expect(refresh).toHaveBeenCalledOnce();
});

it('reports a receipt that failed, and sends none for a page that has gone', async () => {
  const report = vi.spyOn(analytics, 'captureRendererException').mockReturnValue();
  answer = { code: 50000, message: 'no' };
  renderHook(() => useRecapViewed(content, vi.fn()));
  // Unmounted before the timers run, so of the two hooks only the first sends a receipt.
  renderHook(() => useRecapViewed(content, vi.fn())).unmount();
  await vi.runAllTimersAsync();
  expect(requests).toHaveLength(1);
  expect(report).toHaveBeenCalledWith(expect.anything(), { reason: 'recap_viewed_failed', chat_id: 7 });
});

it('reads what routines have made until nothing more can come', async () => {
  // While the status is settling, more may come and the hook asks again; settled ends it.
  const results = { ok: true, listeningId: '5', groups: [], settlementStatus: 'settling' };
  const fetchRoutineResults = vi.fn(async (_request: object): Promise<object> => results);
  vi.stubGlobal('zelu', { recap: { fetchRoutineResults } });
  const { result, rerender } = renderHook(({ enabled }) => useRecapRoutine(7, undefined, enabled), { initialProps: { enabled: false } });
  expect(result.current.routine.status).toBe('idle');
  rerender({ enabled: true });
  expect(result.current.routine.status).toBe('loading');
  // Zero milliseconds let the first answer arrive without reaching the next poll, so the answer
  // can be changed in between.
  await act(() => vi.advanceTimersByTimeAsync(0));
  fetchRoutineResults.mockResolvedValue({ ...results, settlementStatus: 'settled' });
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  // The first call knows only the chat; the second adds the listeningId 5 learned from the first
  // answer. There is no third within the 20 seconds, as the second answer was settled.
  expect(fetchRoutineResults.mock.calls).toEqual([[{ chatId: '7' }], [{ chatId: '7', listeningId: '5' }]]);
  expect(result.current.routine.status).toBe('ready');

  // The refusal comes as a resolved value and not as a rejection, and must still end in an error.
  fetchRoutineResults.mockResolvedValue({ ok: false, reason: 'unavailable', message: '' });
  act(result.current.retry);
  await act(() => vi.advanceTimersByTimeAsync(0));
  expect(result.current.routine.status).toBe('error');
});

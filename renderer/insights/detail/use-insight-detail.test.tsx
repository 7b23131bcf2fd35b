// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { initReactI18next } from 'react-i18next';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { trackEvent } from '../../analytics/analytics.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { useInsightDetailViewModel } from './use-insight-detail.ts';

vi.mock('../../analytics/analytics.ts', async (original) => ({ ...(await original()), trackEvent: vi.fn() }));

/** An insight, against a service that has written it anew. */

let revision: number;
let requests: object[];
/** Lets the service answer. */
let release: () => void;

beforeEach(() => {
  setupI18n([initReactI18next]);
  vi.clearAllMocks();
  [revision, requests, release] = [2, [], () => {}];
  configureZeluServerSdk({
    fetch: async (_, init) => {
      const request = JSON.parse(String(init?.body));
      requests.push(request);
      const data = { id: request.insight_id, type: 'signals', title: `Version ${revision}`, display_revision: revision };
      await new Promise<void>((resolve) => {
        release = resolve;
      });
      return revision > 0 ? Response.json({ code: 0, data }) : Response.json({ code: 50_000, message: 'Full' }, { status: 500 });
    },
  });
});
afterEach(async () => {
  cleanup();
  vi.restoreAllMocks();
  await clearZeluQueryCache();
});

const open = (expectedDisplayRevision?: number, insightId: string | undefined = 'i1') => {
  const onSendChatMessage = vi.fn();
  const options = { enabled: true, origin: { feed: 'f' }, onOpenRoute: vi.fn(), onSendChatMessage };
  const { result } = renderHook(() => useInsightDetailViewModel({ ...options, insightId, expectedDisplayRevision }));
  return { result, onSendChatMessage };
};
const answer = async () => {
  await vi.waitFor(() => expect(requests).not.toHaveLength(0));
  requests = [];
  await act(async () => {
    release();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
};

it('shows another version than home did only when the user asks again', async () => {
  const { result } = open(1);
  expect(result.current.state).toBe('loading');
  await vi.waitFor(() => expect(requests).toEqual([{ insight_id: 'i1', read_mode: 'explicit' }]));
  await answer();
  expect([result.current.state, result.current.detail]).toEqual(['failed', undefined]);
  expect(trackEvent).not.toHaveBeenCalled();
  act(() => result.current.retry());
  expect(result.current.detail?.title).toBe('Version 2');
  await answer();
  expect(trackEvent).toHaveBeenCalledExactlyOnceWith('insight_viewed', expect.objectContaining({ insight_type: 'signals', feed: 'f' }));
});

it('waits for the new version while it has only an older one', async () => {
  revision = 1;
  open(1);
  await answer();
  cleanup();
  revision = 2;
  // So long, what has just been read counts as new.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000);
  const { result } = open(2);
  expect(result.current).toMatchObject({ state: 'loading', detail: undefined });
  await answer();
  expect(result.current.detail?.title).toBe('Version 2');
});

it('hands the step over that was pressed, and says when there is nothing to show', async () => {
  const { result, onSendChatMessage } = open();
  await answer();
  act(() => result.current.onWhatsNext({ id: 'generic:0', label: '' }));
  expect(onSendChatMessage).toHaveBeenCalledExactlyOnceWith(
    'Go deeper on this topic: Version 2',
    expect.objectContaining({ newSession: true }),
  );
  expect(trackEvent).toHaveBeenLastCalledWith('insight_action', expect.objectContaining({ action_index: 0, is_fallback_action: true }));
  expect(open(undefined, '').result.current.state).toBe('missing');
  revision = 0;
  const { result: refused } = open(undefined, 'i2');
  await answer();
  expect(refused.current.state).toBe('failed');
});

// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HomeArtifact, HomeDeliveryAnswer } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { HomeChatDetail, HomeChatEntry } from './navigation.ts';
import { useHomeRoutineChatDetail } from './use-chat-detail.ts';

const sendReceipt = vi.fn(async (_entry: unknown, send: (signal: AbortSignal) => Promise<unknown>) => {
  try {
    await send(new AbortController().signal);
    return true;
  } catch {
    return false;
  }
});
vi.mock('./navigation-provider.tsx', () => ({ useHomeRoutineChatNavigation: () => ({ sendReceipt }) }));
vi.mock('./use-presentation.ts', () => ({ useIsChatUncovered: () => true, useShownChat: () => ({ chatId: 7, ready: true }) }));
const stageHomeReference = vi.fn();
vi.mock('../../chat/runtime/chat-runtime.ts', () => ({ useChatRuntimeObject: () => ({ composer: { stageHomeReference } }) }));

const entry = { id: 1, chatId: 7 } as HomeChatEntry;
const delivery = { kind: 'routine_delivery', routine_id: 'r', delivery_id: 'd' } as const;
const file = { artifact_id: 'f', kind: 'file', title: 'Plan.md', target: { kind: 'resource', resource_id: 'r1' } } as const;
const receipt = { action: 'opened', item_id: 'i', expected_content_revision: 1, request_id: '1', presented_snapshot_id: 's' } as const;
const detail: HomeChatDetail = {
  title: 'Rain',
  target: { kind: 'delivery', delivery, tab: 'artifacts', anchor: { kind: 'artifact', artifact_id: 'f' } },
  receipt: { ...receipt, target: { kind: 'delivery', delivery, tab: 'artifacts' } },
};
const answer = (resolved: HomeArtifact | null): HomeDeliveryAnswer => ({ title: 'Rain', artifacts: [file], resolved_artifact: resolved });

const read = vi.spyOn(zeluServerSdk.forYou, 'homeDelivery');
const tell = vi.spyOn(zeluServerSdk.forYou, 'homeFeedAction');
const show = (initial = detail, onOpenMyTodos = vi.fn()) =>
  renderHook(() => useHomeRoutineChatDetail(entry, initial, onOpenMyTodos)).result;

beforeEach(() => {
  vi.clearAllMocks();
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  read.mockResolvedValue(answer(file));
  tell.mockResolvedValue({ status: 'applied', base_snapshot_id: 's', item_patches: [] });
});
afterEach(cleanup);

it('never shows another artifact than the one that was pressed, and reads again on request', async () => {
  read.mockResolvedValueOnce(answer({ ...file, artifact_id: 'other' }));
  const result = show();
  await waitFor(() => expect(result.current.failed).toBe(true));
  expect(result.current.resourceId).toBe(null);
  act(() => result.current.retry());
  await waitFor(() => expect(result.current.resourceId).toBe('r1'));
});

it('says that a detail was seen once its content shows, and once more on return where that has failed', async () => {
  tell.mockRejectedValueOnce(new Error('offline'));
  const result = show();
  await waitFor(() => expect(result.current.resourceId).toBe('r1'));
  expect(tell).not.toHaveBeenCalled();
  act(() => result.current.onReady());
  await waitFor(() => expect(tell).toHaveBeenCalledTimes(1));
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(tell).toHaveBeenCalledTimes(1);
  for (const _ of [1, 2]) {
    act(() => void window.dispatchEvent(new Event('focus')));
    await waitFor(() => expect(tell).toHaveBeenCalledTimes(2));
  }
});

it('goes on to what is pressed in it', async () => {
  const onOpenMyTodos = vi.fn();
  const result = show(detail, onOpenMyTodos);
  const press = (target: HomeArtifact['target']) => act(() => result.current.openArtifact({ ...file, target }));
  await press({ kind: 'todo' });
  expect([onOpenMyTodos.mock.calls.length, result.current.detail]).toEqual([1, detail]);
  await press({ kind: 'resource', resource_id: 'r2' });
  const next = result.current.detail.receipt;
  expect(next).toMatchObject({ action: 'opened', target: { resource_id: 'r2' }, anchor: { artifact_id: 'f' } });
  expect(next?.request_id).not.toBe('1');
  await press({ kind: 'task', task_id: 't' });
  expect(result.current.detail).toEqual({ title: 'Plan.md', target: { kind: 'task', task_id: 't' }, receipt: null });
  result.current.editTask();
  expect(stageHomeReference).toHaveBeenCalledWith({ title: 'Plan.md', refer: { task_ids: ['t'] } });
});

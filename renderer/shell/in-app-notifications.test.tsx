// @vitest-environment jsdom
import { act, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { NotificationBanner } from '../../common/agent-events.ts';
import { PushBanner } from '../../common/services/events/events.ts';
import { type ChatSessionSummary, ChatSidebarContext, NO_CHATS } from '../chat/chat-sidebar.ts';
import { startI18n } from '../i18n/language.ts';
import { Store } from '../store.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import { DeepLinkProvider } from '../workspace/links/deep-link-provider.tsx';
import { InAppNotificationBridge, useNotificationInbox } from './in-app-notifications.ts';

// The bridge translates the label of a notice's action, so the language is started before the
// first render.
startI18n();

/**
 * Holds the listener that the inbox hook registers, so that a test can deliver banners as the host
 * would.
 */
let receive: (banner: NotificationBanner | null) => void;
beforeEach(() => {
  vi.useFakeTimers();
  const onNotification = (listener: typeof receive) => {
    receive = listener;
  };
  // Must stand before the hook is rendered, because the hook subscribes once, in its mount effect.
  vi.stubGlobal('zelu', { events: { onNotification } });
  renderHook(useNotificationInbox);
  toastQueue.resumeAll();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const titles = () => toastQueue.getSnapshot().map(({ content }) => content.title);
/**
 * The async act lets the store change and the bridge's effects finish, so the titles can be read
 * right after it.
 */
const tell = (banner: Partial<PushBanner>) => act(async () => receive(PushBanner.create(banner)));

it('shows what came before the workspace, and what was missed until the user is where it leads', async () => {
  const routine = { id: 'r1', name: 'To-dos' };
  const sessions = [{ chatId: 5, chatType: 'routine_chat', routine } as ChatSessionSummary];
  const sidebar = new Store({ selectedChatId: null as number | null, chatList: { ...NO_CHATS, sessions } });
  const at = (url: string) => (
    <ChatSidebarContext value={sidebar}>
      <DeepLinkProvider capabilities={{} as never}>
        <InAppNotificationBridge url={url} />
      </DeepLinkProvider>
    </ChatSidebarContext>
  );
  // Nothing shows banners yet: this one waits in the inbox until the bridge mounts and empties it.
  await tell({ title: 'Missed', deepLink: 'zelu://sidekick?id=r1', eventType: 'missed' });
  const { rerender, unmount } = render(at('/for-you'));
  expect(titles()).toEqual(['Missed']);
  await tell({ title: 'Recap ready', body: 'Budget', deepLink: 'zelu://listening/recap?listening_chat_id=7&recap_id=2' });
  await tell({ title: 'Other' });
  expect(titles()).toEqual(['Other', 'Recap ready：Budget', 'Missed']);
  // The recap counts as reached by its chat id alone: 7 matches listening_chat_id=7, while
  // recap_id and the tab play no part.
  await act(async () => rerender(at('/recap/7?tab=transcript')));
  expect(titles()).toEqual(['Other', 'Missed']);
  // A minute is well past the 5000 ms of an ordinary notice, so "Other" goes. The missed one has
  // duration 0, which sets no time limit.
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(titles()).toEqual(['Missed']);
  // This link names the sidekick route itself, so the url /sidekick is enough to dismiss it.
  // "Missed" names routine r1 and stays until that routine's chat is selected.
  await tell({ title: '2 routines have news', deepLink: 'zelu://sidekick', eventType: 'missed' });
  await act(async () => rerender(at('/sidekick')));
  expect(titles()).toEqual(['Missed']);
  // Chat 5 carries routine r1. The url stays the same, so it is the changed routine id that runs
  // the dismissal again.
  await act(async () => sidebar.set({ ...sidebar.getSnapshot(), selectedChatId: 5 }));
  expect(titles()).toEqual([]);
  // Still within its 5 seconds when the bridge unmounts, so only the unmount cleanup can have
  // removed it.
  await tell({ title: 'Other' });
  unmount();
  expect(titles()).toEqual([]);
});

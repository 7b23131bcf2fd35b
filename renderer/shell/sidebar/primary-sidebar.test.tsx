// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { createRef } from 'react';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { type ChatSessionSummary, ChatSidebarContext } from '../../chat/chat-sidebar.ts';
import { startI18n } from '../../i18n/language.ts';
import { Store } from '../../store.ts';
import { ZeluAlertHost } from '../../ui/dialogs/alert-host.tsx';
import { PrimarySidebar, type PrimarySidebarProps } from './primary-sidebar.tsx';

const deleteSession = vi.fn(async () => ({ ok: true }));
const onOpenTab = vi.fn();
const onHasUpdatesChange = vi.fn();
const loadMore = vi.fn();

beforeAll(() => {
  startI18n();
  vi.stubGlobal('zelu', { chat: { deleteSession }, i18n: { setLanguage: async () => {} } });
  Element.prototype.scrollIntoView = () => {};
});
beforeEach(() => vi.clearAllMocks());
afterEach(cleanup);

const chat = (chatId: number, fields: Partial<ChatSessionSummary> = {}): ChatSessionSummary => ({
  chatId,
  chatType: 'main_chat',
  title: `Chat ${chatId}`,
  unread: false,
  responding: false,
  ...fields,
});

interface Shown extends Partial<PrimarySidebarProps> {
  sessions?: readonly ChatSessionSummary[];
  selectedChatId?: number;
}

function Sidebar({ sessions = [], selectedChatId = 0, ...props }: Shown) {
  const nothing = () => {};
  return (
    <ChatSidebarContext value={new Store({ selectedChatId, chatList: { sessions, loadMore, markRead: nothing } })}>
      <PrimarySidebar
        platform="linux"
        collapsed={false}
        sidebarHidden={false}
        peek={false}
        activeRouteId="chat"
        memoryExpanded
        shortcutModifierDown={false}
        sidebarRef={createRef()}
        account={null}
        accountActions={{ loggingOut: false, onLogout: nothing, onOpenTerms: nothing, onOpenPrivacy: nothing }}
        onToggleMemoryExpanded={nothing}
        onPeekPointerEnter={nothing}
        onPeekPointerLeave={nothing}
        onHasUpdatesChange={onHasUpdatesChange}
        onOpenTab={onOpenTab}
        onOpenListening={nothing}
        onOpenGlobalSearch={nothing}
        onOpenSettings={nothing}
        onOpenAccountSettings={nothing}
        {...props}
      />
      <ZeluAlertHost />
    </ChatSidebarContext>
  );
}

const marked = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)].map((element) => element.dataset.routeId);

it.each<[PrimarySidebarProps['activeRouteId'], boolean, string[], string[]]>([
  ['for-you', true, ['for-you'], ['for-you']],
  ['memory', false, ['memory'], ['memory']],
  ['memory.file', true, ['memory.file'], ['memory.file']],
  ['memory.file', false, ['memory', 'memory.file'], ['memory.file']],
  ['memory.topic', true, ['memory'], []],
  ['memory.topic', false, ['memory'], []],
  ['chat', true, [], []],
])('on %s, with the memory open: %s, lights %j, of which %j are the page', (activeRouteId, memoryExpanded, lit, current) => {
  render(<Sidebar activeRouteId={activeRouteId} memoryExpanded={memoryExpanded} />);
  expect([marked('[data-route-id][data-active=true]'), marked('[data-route-id][aria-current]')]).toEqual([lit, current]);
});

describe('the latest chats', () => {
  const rows = () => [...document.querySelectorAll('[data-chat-session-id]')].map((row) => row.getAttribute('aria-label'));
  const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

  it('tell by their names what they are and do', () => {
    const routine = { id: 'r1', name: 'Morning brief', iconUrl: '' };
    render(
      <Sidebar
        sessions={[
          chat(1, { title: ' ' }),
          chat(2, { unread: true }),
          chat(3, { unread: true, responding: true }),
          chat(4, { chatType: 'routine_chat', routine }),
          chat(5, { chatType: 'routine_chat' }),
        ]}
      />,
    );
    expect(rows()).toEqual(['Untitled chat', 'Chat 2, unread', 'Chat 3, responding', 'Morning brief', 'Untitled chat']);
    expect(onHasUpdatesChange.mock.calls).toEqual([[true]]);
  });

  it('keep what was opened under the filter, until it is switched', () => {
    const { rerender } = render(<Sidebar sessions={[chat(1, { unread: true }), chat(2), chat(3, { responding: true })]} />);
    press('Show unread only');
    expect(rows()).toEqual(['Chat 1, unread', 'Chat 3, responding']);
    press('Chat 1, unread');
    expect(onOpenTab).toHaveBeenCalledWith({ routeId: 'chat', chatId: 1, chatType: 'main_chat' });
    rerender(<Sidebar sessions={[chat(1), chat(2), chat(3)]} />);
    expect(rows()).toEqual(['Chat 1']);
    press('Show unread only');
    press('Show unread only');
    expect([rows(), screen.getByText('No unread chats').textContent]).toEqual([[], 'No unread chats']);
  });

  it.each([
    [2, ['chat']],
    [1, undefined],
  ])('after chat 2 is deleted while chat %i is open, open: %j', async (selectedChatId, opened) => {
    render(<Sidebar sessions={[chat(1), chat(2)]} selectedChatId={selectedChatId} />);
    fireEvent.contextMenu(screen.getByRole('button', { name: 'Chat 2' }));
    fireEvent.click(screen.getByRole('menuitem', { name: 'Delete' }));
    await act(async () => fireEvent.click(await screen.findByRole('button', { name: 'Delete' })));
    expect(deleteSession.mock.calls).toEqual([[{ chatId: '2' }]]);
    expect(onOpenTab.mock.calls[0]).toEqual(opened);
  });

  it('are one stop of the Tab key: the open chat, or the one that arrow keys have led to', () => {
    const { container } = render(<Sidebar sessions={[chat(1), chat(2), chat(3)]} selectedChatId={2} />);
    const stops = () => [...container.querySelectorAll('[data-shell-part=chat-session-list] [tabindex="0"]')].map((stop) => stop.ariaLabel);
    expect(stops()).toEqual(['Chat 2', 'More']);
    act(() => screen.getByRole('button', { name: 'Chat 2' }).focus());
    for (const key of ['ArrowDown', 'ArrowDown', 'ArrowUp']) fireEvent.keyDown(document.activeElement as Element, { key });
    expect([document.activeElement?.ariaLabel, ...stops()]).toEqual(['Chat 3', 'Chat 3', 'More']);
  });

  it('are asked for older ones once for each length, as long as they don’t fill the window', () => {
    const { rerender } = render(<Sidebar />);
    expect(loadMore).not.toHaveBeenCalled();
    for (const sessions of [[chat(1)], [chat(1, { unread: true })], [chat(1), chat(2)]]) rerender(<Sidebar sessions={sessions} />);
    expect(loadMore).toHaveBeenCalledTimes(2);
  });
});

it.each<[string, KeyboardEventInit, number]>([
  ['Ctrl+N', { key: 'n', ctrlKey: true }, 1],
  ['a held Ctrl+N', { key: 'n', ctrlKey: true, repeat: true }, 0],
  ['Ctrl+Shift+N', { key: 'N', ctrlKey: true, shiftKey: true }, 0],
  ['Command+N', { key: 'n', metaKey: true }, 0],
])('at %s starts new chats: %#', (_, keys, times) => {
  render(<Sidebar sidebarHidden />);
  fireEvent.keyDown(document.body, keys);
  expect(onOpenTab.mock.calls).toEqual(Array(times).fill(['chat']));
});

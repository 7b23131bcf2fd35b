import { type ReactNode, useMemo } from 'react';
import { type ChatSessionSummary, ChatSidebarContext } from '../../../renderer/chat/chat-sidebar.ts';
import { Store, useStore } from '../../../renderer/store.ts';

const TYPES = ['main_chat', 'listening_chat'];

const sessions = new Store<readonly ChatSessionSummary[]>(
  Array.from({ length: 1000 }, (_, chat) => ({
    chatId: chat + 1,
    chatType: TYPES[chat % TYPES.length] as string,
    title: `Chat ${chat + 1}`,
    unread: chat === 1,
    responding: chat === 2,
  })),
);

/** As when an answer has come, or was seen. */
function toggleUnread(chatId: number): void {
  sessions.set(sessions.getSnapshot().map((chat) => (chat.chatId === chatId ? { ...chat, unread: !chat.unread } : chat)));
}

/** Fills the sidebar. A test changes one of the chats by a button that only it can press. */
export function ManyChats({ children }: { children: ReactNode }) {
  const shown = useStore(sessions);
  const chats = useMemo(() => ({ selectedChatId: null, chatList: { sessions: shown, loadMore() {}, markRead() {} } }), [shown]);
  return (
    <ChatSidebarContext value={chats}>
      {children}
      <button type="button" hidden data-change-chat="" onClick={() => toggleUnread(5)} />
    </ChatSidebarContext>
  );
}

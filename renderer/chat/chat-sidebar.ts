import { createContext, useContext } from 'react';
import type { RoutineCapabilities } from '../../common/services/core.ts';
import { Store, useStore } from '../store.ts';

/** The user's chats as lists show them. */

export interface ChatSessionSummary {
  readonly chatId: number;
  /** "main_chat", "listening_chat", "routine_chat" or a kind that is still to come. */
  readonly chatType: string;
  /** Empty until the chat has a name. */
  readonly title: string;
  /** It has an answer that the user hasn't seen. */
  readonly unread: boolean;
  /** An answer is being written. */
  readonly responding: boolean;
  /** Whose chat it is. */
  readonly routine?: {
    readonly id: string;
    readonly name: string;
    readonly iconUrl: string;
    readonly capabilities?: RoutineCapabilities;
  };
}

export const isUnreadOrRespondingChat = ({ unread, responding }: ChatSessionSummary): boolean => unread || responding;

export interface ChatList {
  /** Pinned ones first, then those with the latest activity. */
  readonly sessions: readonly ChatSessionSummary[];
  /** Asks for older chats, which then join the list. While it runs, further calls do nothing. */
  loadMore(): void;
  markRead(chatId: number): void;
}

export interface ChatSidebar {
  readonly selectedChatId: number | null;
  readonly chatList: ChatList;
}

export const NO_CHATS: ChatList = { sessions: [], loadMore() {}, markRead() {} };

/**
 * The chats of the workspace, for its lists. The context holds a store, which never changes: for a changed value, React would
 * look for readers in all that the page shows, long conversations included.
 */
export const ChatSidebarContext = createContext(new Store<ChatSidebar>({ selectedChatId: null, chatList: NO_CHATS }));

export const useChatSidebar = (): ChatSidebar => useStore(useContext(ChatSidebarContext));

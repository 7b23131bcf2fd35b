/*
 * Holds the account's chat list, fed by a stream of batches. Each batch is folded into the rows by
 * applyChatListBatch, which converts, replaces, removes and sorts, and the result is published as
 * a new snapshot together with the two actions. Marking a chat as read doesn't change its row
 * here: the row changes when the stream says so, and until then the set of marked chats keeps the
 * request from being repeated. useChatList ties a store's life to the account.
 */
import { useEffect, useMemo } from 'react';
import { type ChatListBatch, ChatReplyState, type ChatSummary } from '../../common/services/chat/chat.ts';
import { PageStream } from '../page-stream.ts';
import { Store, useStore } from '../store.ts';
import { type ChatList, type ChatSessionSummary, NO_CHATS } from './chat-sidebar.ts';

/** The account's chats, kept up to date by one stream. */

export interface ChatListEntry extends ChatSessionSummary {
  readonly status: string;
  readonly taskId: string;
  readonly lastActiveAt: number;
  readonly startAt: number;
  readonly endAt: number;
  readonly pinned: boolean;
}

/** Nothing for a chat whose id the pages can't hold. */
export function toSummaryVM(summary: ChatSummary): ChatListEntry | undefined {
  const { chatType, status, title, taskId, lastActiveAt, startAt, endAt, pinned, replyState } = summary;
  const { routineId: id, routineName: name, routineIconUrl: iconUrl, routineCapabilities: capabilities } = summary;
  const chatId = Number(summary.chatId);
  // Text that is no number becomes NaN and fails here. Above the safe integers, different ids
  // could round to the same number and share one row.
  if (!Number.isSafeInteger(chatId) || chatId <= 0) return undefined;
  return {
    chatId,
    chatType,
    status,
    title,
    taskId,
    lastActiveAt,
    startAt,
    endAt,
    pinned,
    ...(id && name && { routine: { id, name, iconUrl, ...(capabilities && { capabilities }) } }),
    unread: replyState === ChatReplyState.CHAT_REPLY_STATE_UNREAD,
    responding: replyState === ChatReplyState.CHAT_REPLY_STATE_RESPONDING,
  };
}

/**
 * A difference of 0 passes on to the next key. Ids are unique within the map, so no two rows tie
 * in the end.
 */
const compareEntries = (a: ChatListEntry, b: ChatListEntry) =>
  Number(b.pinned) - Number(a.pinned) || b.lastActiveAt - a.lastActiveAt || b.chatId - a.chatId;

export function applyChatListBatch(entries: readonly ChatListEntry[], { events }: ChatListBatch): ChatListEntry[] {
  const byId = new Map(entries.map((entry) => [entry.chatId, entry]));
  for (const { kind } of events) {
    if (kind?.$case === 'summaryRemoved') byId.delete(Number(kind.summaryRemoved.chatId));
    const entry = kind?.$case === 'summaryChanged' && kind.summaryChanged.summary && toSummaryVM(kind.summaryChanged.summary);
    // A summary that can't be converted is skipped, and the other events of the batch still apply.
    if (entry) byId.set(entry.chatId, entry);
  }
  return [...byId.values()].sort(compareEntries);
}

/** One account's list. */
export class ChatListStore extends Store<ChatList> {
  readonly #stream = new PageStream<ChatListBatch>({
    listen: (listener) => window.zelu?.chat?.onListEvent(listener),
    subscribe: (subscriptionId) => window.zelu?.chat?.subscribeList({ subscriptionId }),
    unsubscribe: (subscriptionId) => window.zelu?.chat?.unsubscribeList(subscriptionId),
    onBatch: (batch, isFirst) => this.#apply(batch, isFirst),
    // The rows stay: the next stream's first batch replaces them.
    onLost: () => {},
  });
  #entries: readonly ChatListEntry[] = [];
  #isLoadingMore = false;
  /** Chats that were marked as read and still show as unread. */
  readonly #marked = new Set<number>();

  constructor() {
    super(NO_CHATS);
    // The private fields don't exist yet while super runs, so it gets the empty list first. This
    // puts the real actions into the snapshot before anyone can read it.
    this.#publish();
  }

  open(): void {
    this.#stream.open();
  }

  close(): void {
    this.#stream.close();
  }

  #publish(): void {
    this.set({ sessions: this.#entries, loadMore: this.#loadMore, markRead: this.#markRead });
  }

  #apply(batch: ChatListBatch, isFirst: boolean): void {
    // The first batch of a stream tells the whole list, so it starts from nothing; later ones
    // change the rows there are.
    this.#entries = applyChatListBatch(isFirst ? [] : this.#entries, batch);
    // A mark ends once its chat is read or gone. If it stayed, the chat's next unread answer could
    // not be marked as read.
    for (const chatId of this.#marked) if (!this.#isUnread(chatId)) this.#marked.delete(chatId);
    this.#publish();
  }

  #isUnread(chatId: number): boolean {
    return this.#entries.some((entry) => entry.chatId === chatId && entry.unread);
  }

  /**
   * An arrow function in a field, as is markRead, so that it keeps its store when a caller takes
   * it out of the snapshot.
   */
  readonly #loadMore = async () => {
    if (this.#isLoadingMore) return;
    this.#isLoadingMore = true;
    await window.zelu?.chat?.loadMore().catch(() => {});
    this.#isLoadingMore = false;
  };

  readonly #markRead = async (chatId: number) => {
    if (this.#marked.has(chatId) || !this.#isUnread(chatId)) return;
    // Set before the wait, so that a second call in the meantime finds it.
    this.#marked.add(chatId);
    const result = await window.zelu?.chat?.markSessionRead({ chatId: `${chatId}` }).catch(() => undefined);
    // So that it can be tried again.
    if (!result?.ok) this.#marked.delete(chatId);
  };
}

/** The chats of the account. Without an account, there are none. */
export function useChatList(accountId: string | null): ChatList {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another account begins with a list of its own
  const store = useMemo(() => new ChatListStore(), [accountId]);
  useEffect(() => {
    // The store is never opened then and keeps its empty list.
    if (accountId === null) return;
    store.open();
    return () => store.close();
  }, [store, accountId]);
  return useStore(store);
}

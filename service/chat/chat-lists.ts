import { type ChatListBatch, type ChatListEvent, ChatReplyState, ChatSummary } from '../../common/services/chat/chat.ts';
import type { Routines } from '../routines/routines.ts';
import { type Chat, type Chats, statusOf } from './chats.ts';

/** More than a window shows, so that there always is something to scroll to. */
const PAGE_SIZE = 50;

export const readStateOf = (isUnread: boolean): number =>
  isUnread ? ChatReplyState.CHAT_REPLY_STATE_UNREAD : ChatReplyState.CHAT_REPLY_STATE_READ;

/** Somebody who shows the chats as a list. */
interface Reader {
  readonly account: number;
  readonly client: string;
  readonly emit: (batch: ChatListBatch) => void;
  /** The last row that was loaded, if there are more. */
  end?: Chat;
}

/** The chats of each account as a list, page by page, and what changes in it. */
export class ChatLists {
  readonly #chats: Chats;
  readonly #routines: Pick<Routines, 'referTo'>;
  readonly #isResponding: (chat: Chat) => boolean;
  readonly #readers = new Set<Reader>();
  /** Told together when the write that changes them has ended. */
  readonly #changed = new Map<number, Chat>();

  constructor(chats: Chats, routines: Pick<Routines, 'referTo'>, isResponding: (chat: Chat) => boolean) {
    this.#chats = chats;
    this.#routines = routines;
    this.#isResponding = isResponding;
    chats.onChange((chat) => {
      if (this.#changed.size === 0) queueMicrotask(() => this.#tellChanges());
      this.#changed.set(chat.id, chat);
    });
  }

  /** Tells the first page, and from then on what changes. */
  open(account: number, client: string, emit: Reader['emit']): () => void {
    const reader: Reader = { account, client, emit };
    this.#readers.add(reader);
    this.#tellPage(reader);
    return () => void this.#readers.delete(reader);
  }

  /** Tells the client's lists their next page, where they have one. */
  loadMore(account: number, client: string): void {
    for (const reader of this.#of(account)) {
      if (reader.client === client && reader.end) this.#tellPage(reader, reader.end);
    }
  }

  /** Tells the client's lists their first page again. */
  refresh(account: number, client: string): void {
    for (const reader of this.#of(account)) {
      if (reader.client === client) this.#tellPage(reader);
    }
  }

  #of(account: number): Reader[] {
    return [...this.#readers].filter((reader) => reader.account === account);
  }

  #tellPage(reader: Reader, after?: Chat): void {
    const found = this.#chats.list(reader.account, PAGE_SIZE + 1, after);
    const page = found.slice(0, PAGE_SIZE);
    // The row that had more behind it until now is told again, without its mark.
    const lastEnd = reader.end && this.#chats.find(reader.account, reader.end.id);
    reader.end = found.length > PAGE_SIZE ? page.at(-1) : undefined;
    reader.emit({ events: [...(lastEnd ? [lastEnd] : []), ...page].map((chat) => this.#toEvent(chat, reader)) });
  }

  #tellChanges(): void {
    const changed = [...this.#changed.values()];
    this.#changed.clear();
    for (const account of new Set(changed.map((chat) => chat.account))) {
      const chats = changed.filter((chat) => chat.account === account);
      for (const reader of this.#of(account)) reader.emit({ events: chats.map((chat) => this.#toEvent(chat, reader)) });
    }
  }

  #toEvent(chat: Chat, { end }: Reader): ChatListEvent {
    const chatId = String(chat.id);
    if (!chat.is_listed) return { kind: { $case: 'summaryRemoved', summaryRemoved: { chatId } } };
    const routine = this.#routines.referTo(chat);
    const summary = ChatSummary.create({
      chatId,
      chatType: chat.type,
      status: statusOf(chat),
      title: chat.title,
      lastActiveAt: chat.active_at,
      startAt: chat.start_at,
      endAt: chat.end_at,
      taskId: chat.task_id,
      routineId: chat.routine_id,
      routineName: routine?.name,
      routineCapabilities: routine?.capabilities,
      replyState: this.#isResponding(chat) ? ChatReplyState.CHAT_REPLY_STATE_RESPONDING : readStateOf(chat.is_unread === 1),
      loadMoreMarker: chat.id === end?.id && chat.active_at === end.active_at,
    });
    return { kind: { $case: 'summaryChanged', summaryChanged: { summary } } };
  }
}

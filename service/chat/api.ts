import * as v from 'valibot';
import {
  CHAT_TYPES,
  Chat as ChatService,
  ChatSessionStatus,
  CreateChatSessionError,
  CreateChatSessionResponse,
  DeleteChatSessionError,
  DeleteChatSessionResponse,
  MarkChatSessionReadError,
  MarkChatSessionReadResponse,
  RenameChatSessionError,
  RenameChatSessionResponse,
} from '../../common/services/chat/chat.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND as MISSING } from '../http.ts';
import { integer } from '../input.ts';
import { openTaskChat } from '../tasks/task-chat.ts';
import { ChatLists, readStateOf } from './chat-lists.ts';
import type { Chat } from './chats.ts';
import { type Client, sessionStatus } from './conversations.ts';

const { CHAT_SESSION_STATUS_INVALID_CHAT_ID: INVALID_CHAT_ID, CHAT_SESSION_STATUS_NOT_FOUND: NOT_FOUND } = ChatSessionStatus;
/** Says why a request was refused. */
const message = 'there is no such chat';

/** What the control interface lets the assistant say. */
const SaidMessage = v.object({
  account: integer,
  chat_id: integer,
  text: v.optional(v.string(), ''),
  cards: v.optional(v.array(v.unknown()), []),
});

/** `created_at` is in seconds. */
const DatedNote = v.object({ account: integer, text: v.string(), created_at: integer });

const clientOf = ({ clientInfo: { deviceId, timezone } }: Caller): Client => ({
  id: String(deviceId ?? ''),
  timezone: String(timezone ?? ''),
});

/** The number in a chat's id, which is a positive whole one. */
function idOf(chatId: string): number | undefined {
  const id = /^\d+$/.test(chatId) ? Number(chatId) : 0;
  return id > 0 && Number.isSafeInteger(id) ? id : undefined;
}

export function chat(context: ServiceContext): void {
  const { api, native, chats, conversations, routines, identity, accountOf } = context;
  const { sessions } = identity;
  identity.accounts.forgetAlso((account) => conversations.forget(account));
  const lists = new ChatLists(chats, routines, (chat) => conversations.isResponding(chat));

  const find = (chatId: string, { accessToken }: Caller): Chat | undefined => {
    const account = accountOf(accessToken);
    const id = idOf(chatId);
    return id === undefined ? undefined : chats.find(account, id);
  };

  api.onPrivate('POST /control/message', SaidMessage, ({ body: { account, chat_id, text, cards } }) => {
    const chat = chats.find(account, chat_id);
    if (!chat) throw new ApiFailure(MISSING, message);
    return conversations.say(chat, { text, cardsJson: cards.map((card) => JSON.stringify(card)) }).id;
  });

  api.onPrivate('POST /control/date-note', DatedNote, ({ body: { account, text, created_at } }) => {
    if (!chats.messages.dateNote(account, text, created_at)) throw new ApiFailure(MISSING, 'there is no such note');
  });

  /** Routines and tasks have one chat each. */
  const openChat = (account: number, type: Chat['type'], routineId = '', taskId = ''): Chat | undefined => {
    if (type === 'routine_chat') return routines.openChat(account, routineId);
    if (type === 'task_chat') return openTaskChat(account, taskId, context);
    return chats.create(account, { type, taskId });
  };

  native.add(ChatService, {
    subscribeChatSession: ({ chatId, pageSize }, emit, caller, end) => {
      const chat = find(chatId, caller);
      if (chat) return conversations.open(chat, clientOf(caller).id, pageSize, sessions.whileOpen(caller.accessToken, emit, end));
      emit({ events: [sessionStatus(idOf(chatId) === undefined ? INVALID_CHAT_ID : NOT_FOUND, message)] });
      end();
      return () => {};
    },
    loadChatGap: ({ chatId, gapToken }, caller) => {
      const chat = find(chatId, caller);
      if (chat) conversations.loadOlder(chat, gapToken);
      return {};
    },
    sendChatMessage: (request, caller) => {
      const chat = find(request.chatId, caller);
      return { accepted: chat !== undefined && conversations.send(chat, clientOf(caller), request) };
    },
    interruptChatSend: ({ chatId, stopToken }, caller) => {
      const chat = find(chatId, caller);
      if (chat) conversations.interrupt(chat, clientOf(caller).id, stopToken);
      return {};
    },

    subscribeChatList: (_, emit, caller, end) =>
      lists.open(accountOf(caller.accessToken), clientOf(caller).id, sessions.whileOpen(caller.accessToken, emit, end)),
    loadMoreChats: (_, caller) => {
      lists.loadMore(accountOf(caller.accessToken), clientOf(caller).id);
      return {};
    },
    refreshChatList: (_, caller) => {
      lists.refresh(accountOf(caller.accessToken), clientOf(caller).id);
      return {};
    },

    createChatSession: ({ chatType, taskId, routineId }, { accessToken }) => {
      const account = accountOf(accessToken);
      const type = CHAT_TYPES.find((type) => type === chatType);
      if (!type) return CreateChatSessionResponse.create({ error: CreateChatSessionError.CREATE_CHAT_SESSION_ERROR_INVALID_CHAT_TYPE });
      const chat = openChat(account, type, routineId, taskId);
      if (!chat) {
        const refusal = `there is no such ${type === 'task_chat' ? 'task' : 'routine'}`;
        return CreateChatSessionResponse.create({ error: CreateChatSessionError.CREATE_CHAT_SESSION_ERROR_REJECTED, message: refusal });
      }
      return CreateChatSessionResponse.create({
        error: CreateChatSessionError.CREATE_CHAT_SESSION_ERROR_OK,
        chatId: String(chat.id),
        routineRef: routines.referTo(chat),
      });
    },
    renameChatSession: ({ chatId, title: typed }, caller) => {
      const chat = find(chatId, caller);
      const title = typed.trim();
      if (!title) return RenameChatSessionResponse.create({ error: RenameChatSessionError.RENAME_CHAT_SESSION_ERROR_INVALID_TITLE });
      if (!chat) return RenameChatSessionResponse.create({ error: RenameChatSessionError.RENAME_CHAT_SESSION_ERROR_REJECTED, message });
      chats.rename(chat, title);
      return RenameChatSessionResponse.create({ error: RenameChatSessionError.RENAME_CHAT_SESSION_ERROR_OK, title });
    },
    deleteChatSession: ({ chatId }, caller) => {
      const chat = find(chatId, caller);
      if (!chat) return DeleteChatSessionResponse.create({ error: DeleteChatSessionError.DELETE_CHAT_SESSION_ERROR_REJECTED, message });
      const deletedAt = chats.delete(chat);
      return DeleteChatSessionResponse.create({ error: DeleteChatSessionError.DELETE_CHAT_SESSION_ERROR_OK, deletedAt });
    },
    markChatSessionRead: ({ chatId, unread }, caller) => {
      const chat = find(chatId, caller);
      const { MARK_CHAT_SESSION_READ_ERROR_OK: OK, MARK_CHAT_SESSION_READ_ERROR_REJECTED: REJECTED } = MarkChatSessionReadError;
      if (!chat) return MarkChatSessionReadResponse.create({ error: REJECTED, message });
      chats.change(chat, { is_unread: Number(unread) });
      if (!unread && chat.routine_id) routines.markRead(chat.account, chat.routine_id);
      return MarkChatSessionReadResponse.create({ error: OK, replyState: readStateOf(unread) });
    },
  });
}

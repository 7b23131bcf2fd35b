import { bool, enumeration, int64, member, message, type Of, oneOf, optional, plain, repeated, string } from '../../messages.ts';
import { ChatReplyState } from '../../native-enumerations.ts';
import { RoutineCapabilities } from '../core.ts';
import { ChatRoutineReference } from './session.ts';

export { ChatReplyState };

/** The one list of all chats, and what can be done with a chat. */

/** The chat of the user, of a listening session, of a task, and of a routine. */
export const CHAT_TYPES = ['main_chat', 'listening_chat', 'task_chat', 'routine_chat'] as const;
export type ChatType = (typeof CHAT_TYPES)[number];

export const ChatSummary = message('ChatSummary', {
  chatId: plain(1, string),
  chatType: plain(2, string),
  status: plain(3, string),
  title: plain(4, string),
  lastActiveAt: plain(5, int64),
  startAt: plain(6, int64),
  endAt: plain(7, int64),
  taskId: plain(8, string),
  replyState: plain(9, ChatReplyState),
  /** Older rows can be loaded when this one comes into view. */
  loadMoreMarker: plain(10, bool),
  routineId: plain(11, string),
  routineName: plain(12, string),
  routineIconUrl: plain(13, string),
  routineCapabilities: optional(14, RoutineCapabilities),
  pinned: plain(15, bool),
});
export type ChatSummary = Of<typeof ChatSummary>;

export const ChatSummaryChanged = message('ChatSummaryChanged', { summary: optional(1, ChatSummary) });
export const ChatSummaryRemoved = message('ChatSummaryRemoved', { chatId: plain(1, string) });

export const ChatListEvent = message('ChatListEvent', {
  kind: oneOf({ summaryChanged: member(1, ChatSummaryChanged), summaryRemoved: member(2, ChatSummaryRemoved) }),
});
export type ChatListEvent = Of<typeof ChatListEvent>;

export const SubscribeChatListRequest = message('SubscribeChatListRequest', {});
/** The first batch of a stream holds every row that is loaded, the later ones what changes. */
export const ChatListBatch = message('ChatListBatch', { events: repeated(1, ChatListEvent) });
export type ChatListBatch = Of<typeof ChatListBatch>;

export const LoadMoreChatsRequest = message('LoadMoreChatsRequest', {});
export const LoadMoreChatsResponse = message('LoadMoreChatsResponse', {});
export const RefreshChatListRequest = message('RefreshChatListRequest', {});
export const RefreshChatListResponse = message('RefreshChatListResponse', {});

// No outcome is a failure: success is 1. The same word has different numbers in the four outcomes.

export const CreateChatSessionError = enumeration({
  CREATE_CHAT_SESSION_ERROR_UNSPECIFIED: 0,
  CREATE_CHAT_SESSION_ERROR_OK: 1,
  CREATE_CHAT_SESSION_ERROR_INVALID_CHAT_TYPE: 2,
  CREATE_CHAT_SESSION_ERROR_REJECTED: 3,
  CREATE_CHAT_SESSION_ERROR_UNAVAILABLE: 4,
});

export const RenameChatSessionError = enumeration({
  RENAME_CHAT_SESSION_ERROR_UNSPECIFIED: 0,
  RENAME_CHAT_SESSION_ERROR_OK: 1,
  RENAME_CHAT_SESSION_ERROR_INVALID_TITLE: 2,
  RENAME_CHAT_SESSION_ERROR_REJECTED: 3,
  RENAME_CHAT_SESSION_ERROR_UNAVAILABLE: 4,
});

export const DeleteChatSessionError = enumeration({
  DELETE_CHAT_SESSION_ERROR_UNSPECIFIED: 0,
  DELETE_CHAT_SESSION_ERROR_OK: 1,
  DELETE_CHAT_SESSION_ERROR_REJECTED: 2,
  DELETE_CHAT_SESSION_ERROR_UNAVAILABLE: 3,
});

export const MarkChatSessionReadError = enumeration({
  MARK_CHAT_SESSION_READ_ERROR_UNSPECIFIED: 0,
  MARK_CHAT_SESSION_READ_ERROR_OK: 1,
  MARK_CHAT_SESSION_READ_ERROR_REJECTED: 2,
  MARK_CHAT_SESSION_READ_ERROR_UNAVAILABLE: 3,
});

export const CreateChatSessionRequest = message('CreateChatSessionRequest', {
  chatType: plain(1, string),
  listeningReplaceActive: optional(2, bool),
  listeningProactiveVariant: optional(3, string),
  listeningEpisodeRecapCapable: optional(4, bool),
  taskId: optional(5, string),
  routineId: optional(6, string),
});
export type CreateChatSessionRequest = Of<typeof CreateChatSessionRequest>;

export const CreateChatSessionResponse = message('CreateChatSessionResponse', {
  error: plain(1, CreateChatSessionError),
  message: plain(2, string),
  chatId: plain(3, string),
  routineRef: optional(4, ChatRoutineReference),
});
export type CreateChatSessionResponse = Of<typeof CreateChatSessionResponse>;

export const RenameChatSessionRequest = message('RenameChatSessionRequest', { chatId: plain(1, string), title: plain(2, string) });
export const RenameChatSessionResponse = message('RenameChatSessionResponse', {
  error: plain(1, RenameChatSessionError),
  message: plain(2, string),
  title: plain(3, string),
});
export type RenameChatSessionResponse = Of<typeof RenameChatSessionResponse>;

export const DeleteChatSessionRequest = message('DeleteChatSessionRequest', { chatId: plain(1, string) });
export const DeleteChatSessionResponse = message('DeleteChatSessionResponse', {
  error: plain(1, DeleteChatSessionError),
  message: plain(2, string),
  deletedAt: plain(3, int64),
});
export type DeleteChatSessionResponse = Of<typeof DeleteChatSessionResponse>;

export const MarkChatSessionReadRequest = message('MarkChatSessionReadRequest', { chatId: plain(1, string), unread: plain(2, bool) });
export const MarkChatSessionReadResponse = message('MarkChatSessionReadResponse', {
  error: plain(1, MarkChatSessionReadError),
  message: plain(2, string),
  replyState: plain(3, ChatReplyState),
});
export type MarkChatSessionReadResponse = Of<typeof MarkChatSessionReadResponse>;

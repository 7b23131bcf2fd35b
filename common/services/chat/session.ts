import { bool, member, message, type Of, oneOf, optional, plain, repeated, string, uint32 } from '../../messages.ts';
import { ChatSendPhase, ChatSessionStatus } from '../../native-enumerations.ts';
import { RoutineCapabilities } from '../core.ts';
import { ChatMessage, ChatMessageReference } from './message.ts';

export { ChatSendPhase, ChatSessionStatus };

/** The stream of one open chat, and what is asked of it. All effects of a request arrive on the stream. */

export const SubscribeChatSessionRequest = message('SubscribeChatSessionRequest', {
  chatId: plain(1, string),
  /** 0 leaves the number of messages to the service. */
  pageSize: plain(2, uint32),
});
export type SubscribeChatSessionRequest = Of<typeof SubscribeChatSessionRequest>;

/** Replaces the message of the same id as a whole. */
export const ChatMessageChanged = message('ChatMessageChanged', { message: optional(1, ChatMessage) });
export const ChatMessageRemoved = message('ChatMessageRemoved', { id: plain(1, string) });

export const ChatSessionStatusChanged = message('ChatSessionStatusChanged', {
  status: plain(1, ChatSessionStatus),
  message: plain(2, string),
});

/** How the client's own message and its run stand. */
export const ChatSendStateChanged = message('ChatSendStateChanged', {
  phase: plain(1, ChatSendPhase),
  /** How a completed run ended: "aborted", "cancelled", "interrupted" or "error"; it succeeded with any other word. */
  outcome: plain(2, string),
  message: plain(3, string),
});
export type ChatSendStateChanged = Of<typeof ChatSendStateChanged>;

export const ChatServerTurn = message('ChatServerTurn', {
  messageId: plain(1, string),
  startedBy: plain(2, string),
  fromChatId: plain(3, string),
  fromRoutineId: optional(4, string),
});
export type ChatServerTurn = Of<typeof ChatServerTurn>;

/** The runs of others in this chat. */
export const ChatServerTurnStateChanged = message('ChatServerTurnStateChanged', {
  isRunning: plain(1, bool),
  turns: repeated(2, ChatServerTurn),
  holdsSends: plain(3, bool),
});
export type ChatServerTurnStateChanged = Of<typeof ChatServerTurnStateChanged>;

export const ChatSessionEvent = message('ChatSessionEvent', {
  kind: oneOf({
    messageChanged: member(1, ChatMessageChanged),
    statusChanged: member(2, ChatSessionStatusChanged),
    sendStateChanged: member(3, ChatSendStateChanged),
    messageRemoved: member(4, ChatMessageRemoved),
    serverTurnStateChanged: member(5, ChatServerTurnStateChanged),
  }),
});
export type ChatSessionEvent = Of<typeof ChatSessionEvent>;

export const ChatComposerState = message('ChatComposerState', {
  canSend: plain(1, bool),
  /** Names the run that an interrupt would stop. */
  stopToken: plain(2, string),
  canStop: plain(3, bool),
});
export type ChatComposerState = Of<typeof ChatComposerState>;

/** A routine as a chat names it. */
export const ChatRoutineReference = message('ChatRoutineReference', {
  routineId: plain(1, string),
  name: plain(2, string),
  iconUrl: plain(3, string),
  capabilities: optional(4, RoutineCapabilities),
});
export type ChatRoutineReference = Of<typeof ChatRoutineReference>;

export const ChatSessionDetails = message('ChatSessionDetails', { routineRef: optional(1, ChatRoutineReference) });
export type ChatSessionDetails = Of<typeof ChatSessionDetails>;

/** Applied as one. What is absent stays as it was. */
export const ChatSessionBatch = message('ChatSessionBatch', {
  events: repeated(1, ChatSessionEvent),
  composer: optional(2, ChatComposerState),
  details: optional(3, ChatSessionDetails),
});
export type ChatSessionBatch = Of<typeof ChatSessionBatch>;

export const LoadChatGapRequest = message('LoadChatGapRequest', { chatId: plain(1, string), gapToken: plain(2, string) });
export const LoadChatGapResponse = message('LoadChatGapResponse', {});

export const SendChatMessageRequest = message('SendChatMessageRequest', {
  chatId: plain(1, string),
  text: plain(2, string),
  /** Always empty: quotations travel in `refer`. */
  quotedText: plain(3, string),
  chatType: plain(4, string),
  /** Goes to the assistant with the message and isn't shown as the user's words. */
  hiddenText: optional(5, string),
  refer: optional(6, ChatMessageReference),
});
export type SendChatMessageRequest = Of<typeof SendChatMessageRequest>;
export const SendChatMessageResponse = message('SendChatMessageResponse', { accepted: plain(1, bool) });

export const InterruptChatSendRequest = message('InterruptChatSendRequest', {
  chatId: plain(1, string),
  /** Empty for the message that this client has in transit. */
  stopToken: plain(2, string),
});
export type InterruptChatSendRequest = Of<typeof InterruptChatSendRequest>;
export const InterruptChatSendResponse = message('InterruptChatSendResponse', {});

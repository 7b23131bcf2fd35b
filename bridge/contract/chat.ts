import type { BridgeResult, StreamPush } from '../../common/bridge-result.ts';
import type {
  ChatListBatch,
  ChatMessageReference,
  ChatSessionBatch,
  ChatType,
  CreateChatSessionRequest,
} from '../../common/services/chat/chat.ts';
import type { Subscribe, Unsubscribe } from '../rows.ts';
import { push, request } from '../rows.ts';

type NewChatSession = Omit<CreateChatSessionRequest, 'chatType'> & { chatType: ChatType };

interface NewChatMessage {
  chatId: string;
  /** Empty where the message only refers to something. */
  text: string;
  chatType?: string;
  /** Goes to the assistant and isn't shown as the user's words. */
  hiddenText?: string;
  refer?: Partial<Omit<ChatMessageReference, 'insightIds'>>;
}

export const chat = {
  chat: {
    /** A task's chat names its task, and a routine's chat its routine. */
    createSession: request<(chat: NewChatSession) => BridgeResult<{ chatId: string }>>(),
    /** Answers the title that the chat now has. */
    renameSession: request<(chat: { chatId: string; title: string }) => BridgeResult<{ title: string }>>(),
    deleteSession: request<(chat: { chatId: string }) => BridgeResult>(),
    markSessionRead: request<(chat: { chatId: string }) => BridgeResult>(),
    subscribeList: request<Subscribe>(),
    unsubscribeList: request<Unsubscribe>('subscriptionId'),
    onListEvent: push<StreamPush<ChatListBatch>>(),
    loadMore: request<() => BridgeResult>(),
    subscribeSession:
      request<(stream: { subscriptionId: string; chatId: string; pageSize?: number }) => BridgeResult<{ subscriptionId: string }>>(),
    unsubscribeSession: request<Unsubscribe>('subscriptionId'),
    onSessionEvent: push<StreamPush<ChatSessionBatch>>(),
    /** Loads older messages of a chat, which come on its stream. */
    loadGap: request<(gap: { chatId: string; gapToken: string }) => BridgeResult>(),
    /** Refused as "rejected" while an answer is on its way. */
    sendMessage: request<(message: NewChatMessage) => BridgeResult>(),
    interruptSend: request<(run: { chatId: string; stopToken?: string }) => BridgeResult>(),
  },
};

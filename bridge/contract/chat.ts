import type { BridgeResult, StreamPush } from '../../common/bridge-result.ts';
import type { ChatListBatch, ChatSessionBatch, ChatType } from '../../common/services/chat/chat.ts';
import type { Unsubscribe } from '../rows.ts';
import { push, request } from '../rows.ts';

export interface NewChatSession {
  readonly chatType: ChatType;
  readonly listeningReplaceActive?: boolean;
  readonly listeningProactiveVariant?: string;
  readonly listeningEpisodeRecapCapable?: boolean;
  readonly taskId?: string;
  readonly routineId?: string;
}

/** What a message refers to. A list that is absent counts as empty. */
export interface ChatSendReference {
  readonly homeContentJson?: string;
  readonly quotedText?: string;
  readonly resourceIds?: readonly string[];
  readonly todoIds?: readonly string[];
  readonly taskIds?: readonly string[];
  readonly routineIds?: readonly string[];
  readonly outputIds?: readonly string[];
  readonly topicIds?: readonly string[];
  readonly eventIds?: readonly string[];
  readonly profileIds?: readonly string[];
  readonly skillIds?: readonly string[];
  readonly skillEditId?: string;
  readonly view?: { readonly page: string; readonly snapshotJson: string };
  readonly editor?: { readonly viewJson: string; readonly selectionJson: string; readonly quickAction: string };
}

export interface ChatSend {
  readonly chatId: string;
  readonly text: string;
  readonly chatType?: string;
  readonly hiddenText?: string;
  readonly refer?: ChatSendReference;
}

export const chat = {
  chat: {
    createSession: request<(request: NewChatSession) => BridgeResult<{ chatId: string }>>(),
    /** Answers the title as it was stored. */
    renameSession: request<(request: { chatId: string; title: string }) => BridgeResult<{ title: string }>>(),
    deleteSession: request<(request: { chatId: string }) => BridgeResult>(),
    markSessionRead: request<(request: { chatId: string }) => BridgeResult>(),
    subscribeList: request<(request: { subscriptionId: string }) => BridgeResult<{ subscriptionId: string }>>(),
    unsubscribeList: request<Unsubscribe>('subscriptionId'),
    onListEvent: push<StreamPush<ChatListBatch>>(),
    loadMore: request<() => BridgeResult>(),
    subscribeSession:
      request<(request: { subscriptionId: string; chatId: string; pageSize?: number }) => BridgeResult<{ subscriptionId: string }>>(),
    unsubscribeSession: request<Unsubscribe>('subscriptionId'),
    onSessionEvent: push<StreamPush<ChatSessionBatch>>(),
    /** Loads older messages of a chat. */
    loadGap: request<(request: { chatId: string; gapToken: string }) => BridgeResult>(),
    sendMessage: request<(request: ChatSend) => BridgeResult>(),
    interruptSend: request<(request: { chatId: string; stopToken?: string }) => BridgeResult>(),
  },
};

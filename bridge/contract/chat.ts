import type { BridgeResult } from '../../common/bridge-result.ts';
import type { Unsubscribe } from '../rows.ts';
import { later } from '../rows.ts';

export const chat = {
  chat: {
    createSession: later.request(),
    /** Answers the title as it was stored. */
    renameSession: later.request<(request: { chatId: string; title: string }) => BridgeResult<{ title: string }>>(),
    deleteSession: later.request<(request: { chatId: string }) => BridgeResult>(),
    markSessionRead: later.request(),
    subscribeList: later.request(),
    unsubscribeList: later.request<Unsubscribe>('subscriptionId'),
    onListEvent: later.push(),
    loadMore: later.request(),
    subscribeSession: later.request(),
    unsubscribeSession: later.request<Unsubscribe>('subscriptionId'),
    onSessionEvent: later.push(),
    /** Loads older messages of a chat. */
    loadGap: later.request(),
    sendMessage: later.request(),
    interruptSend: later.request(),
  },
};

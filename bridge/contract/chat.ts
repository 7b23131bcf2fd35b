import type { Unsubscribe } from '../rows.ts';
import { later } from '../rows.ts';

export const chat = {
  chat: {
    createSession: later.request(),
    renameSession: later.request(),
    deleteSession: later.request(),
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

import { message } from '../messages.ts';
import { call, type ProxyOf, service } from '../service.ts';

export const RefreshChatListRequest = message('RefreshChatListRequest', {});
export const RefreshChatListResponse = message('RefreshChatListResponse', {});

export const Chat = service(9, 'Chat', {
  /** Brings the live chat list up to date; does nothing while there is none. */
  refreshChatList: call(11, RefreshChatListRequest, RefreshChatListResponse),
});
export type ChatProxy = ProxyOf<typeof Chat>;

import { call, type ProxyOf, service, stream } from '../../service.ts';
import * as list from './list.ts';
import * as session from './session.ts';

export * from './list.ts';
export * from './message.ts';
export * from './session.ts';

export const Chat = service(9, 'Chat', {
  subscribeChatSession: stream(1, session.SubscribeChatSessionRequest, session.ChatSessionBatch),
  loadChatGap: call(2, session.LoadChatGapRequest, session.LoadChatGapResponse),
  /** Refused while a run goes, without an open session stream, and without anything to say. */
  sendChatMessage: call(3, session.SendChatMessageRequest, session.SendChatMessageResponse),
  interruptChatSend: call(4, session.InterruptChatSendRequest, session.InterruptChatSendResponse),
  subscribeChatList: stream(5, list.SubscribeChatListRequest, list.ChatListBatch),
  loadMoreChats: call(6, list.LoadMoreChatsRequest, list.LoadMoreChatsResponse),
  createChatSession: call(7, list.CreateChatSessionRequest, list.CreateChatSessionResponse),
  renameChatSession: call(8, list.RenameChatSessionRequest, list.RenameChatSessionResponse),
  deleteChatSession: call(9, list.DeleteChatSessionRequest, list.DeleteChatSessionResponse),
  markChatSessionRead: call(10, list.MarkChatSessionReadRequest, list.MarkChatSessionReadResponse),
  /** Brings the live chat list up to date; does nothing while there is none. */
  refreshChatList: call(11, list.RefreshChatListRequest, list.RefreshChatListResponse),
});
export type ChatProxy = ProxyOf<typeof Chat>;

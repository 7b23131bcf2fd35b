import type { HomeChatTarget, HomeFeedItem, HomeMeetingItem, HomeRecapReference } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { AskZeluOptions, HomeReference } from '../../workspace/ask-zelu.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import { homeRecapChatId } from '../feed/content-item.ts';

/** How a chat about an item of the home page begins. */

export const isAboutRecap = (item: HomeFeedItem): item is HomeMeetingItem & { chat: Extract<HomeChatTarget, { kind: 'recap' }> } =>
  (item.kind === 'meeting' || item.kind === 'listening') && item.chat?.kind === 'recap';

/** What the first message is about. */
export function chatReference({ title, chat }: HomeFeedItem): HomeReference | undefined {
  const refer = chat && referOf(chat, title);
  return refer ? { title, refer } : undefined;
}

function referOf(chat: HomeChatTarget, title: string): MessageRefer {
  switch (chat.kind) {
    case 'delivery':
      return { home_content: { ...chat.delivery, anchor: chat.anchor } };
    case 'recap':
      return { home_content: { ...chat.recap } };
    case 'prep':
      return { resource_ids: [chat.resource_id] };
    case 'insight': {
      const view = { page: 'insight_detail', snapshot: { insight_id: chat.insight_id } };
      return { quoted_text: title.trim() || i18n.t('forYou.feed.insight'), view };
    }
  }
}

/** What a routine or a task has brought is asked about in its own chat, all else in a new one. */
export function chatSession({ chat }: HomeFeedItem): Pick<AskZeluOptions, 'session' | 'sessionRequest'> {
  if (chat?.kind !== 'delivery') return { sessionRequest: { chatType: 'main_chat' } };
  const { chat_id: chatId, chat_type: chatType, delivery } = chat;
  if (chatId) return { session: { chatId, chatType } };
  return delivery.kind === 'routine_delivery'
    ? { sessionRequest: { chatType: 'routine_chat', routineId: delivery.routine_id } }
    : { sessionRequest: { chatType: 'task_chat', taskId: delivery.task_id } };
}

/** For a question that stayed open in a recap. The message also says from where it was asked. */
export function recapRefer(recap: HomeRecapReference, title: string): MessageRefer {
  const home_content = { ...recap };
  const listening_chat_id = homeRecapChatId(recap);
  if (!listening_chat_id) return { home_content };
  const snapshot = { listening_chat_id, ...(recap.recap_id && { recap_id: recap.recap_id }) };
  return { home_content, quoted_text: title.trim() || i18n.t('recap.untitled'), view: { page: 'listening_detail', snapshot } };
}

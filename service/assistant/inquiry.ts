import { ChatMessage } from '../../common/services/chat/chat.ts';
import type { Chat } from '../chat/chats.ts';
import type { Inquiry } from './abilities.ts';

/**
 * Searches name places and days as seen from a question. This one has no chat and no day, so that each finding names its
 * own in full.
 */
export function inquiryOutsideOfChats(account: number, words: readonly string[], timeZone: string, limit: number): Inquiry {
  const question = { chat: { id: 0, account } as Chat, message: ChatMessage.create({}), hiddenText: '', timezone: timeZone };
  return { question, account, text: '', earlier: '', now: 0, timeZone, words, limit };
}

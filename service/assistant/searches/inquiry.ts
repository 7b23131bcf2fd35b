import type { Inquiry, Request } from './searches.ts';

/** Looks for what a message asks. */
export const inquiryOf = ({ question: { chat, message }, account, text, now, timeZone }: Request, words: readonly string[]): Inquiry => ({
  ...{ account, text, now, timeZone, words },
  chat: chat.id,
  message: message.id,
  files: message.refer?.resourceIds,
});

/** Searches name days as seen from a question. This one has no day, so that each finding names its own in full. */
export const inquiryOutsideOfChats = (account: number, words: readonly string[], timeZone: string, limit: number): Inquiry => ({
  ...{ account, words, timeZone, limit },
  chat: 0,
  text: '',
  now: 0,
});

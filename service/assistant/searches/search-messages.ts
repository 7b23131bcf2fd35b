import { isQuestion } from '../../language/language.ts';
import { passageOf } from '../../language/passage.ts';
import { describeDay } from '../../language/wall-clock.ts';
import { plain } from '../../language/write-markdown.ts';
import { readWishes } from '../orders/read-wishes.ts';
import { withOtherWords } from './search-words.ts';
import type { Search } from './searches.ts';

const LIMIT = 30;

export const searchMessages: Search = {
  name: 'search_messages',
  place: 'your messages',
  find: ({ chat: asked, message, account, words, now, timeZone, limit = LIMIT, isQuick, since }, { chats }) =>
    withOtherWords(words, (some) => chats.messages.search(account, some, limit, isQuick ? asked : undefined, since))
      .filter(({ messageId }) => messageId !== message)
      .map(({ chatId, messageId, chatTitle, text, createdAt }) => {
        const chat = Number(chatId) === asked ? 'earlier in this chat' : `in the chat “${plain(chatTitle)}”`;
        const told = readWishes(text).before.filter((sentence) => !isQuestion(sentence));
        const source = `You wrote this ${chat} on ${describeDay(createdAt, now, timeZone)}.`;
        return { text: passageOf(told, words), source, createdAt, record: `message/${messageId}`, isTold: true };
      }),
};

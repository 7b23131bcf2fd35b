import { isQuestion } from '../../language/language.ts';
import { passageOf } from '../../language/passage.ts';
import { mentions } from '../../language/phrases.ts';
import { sourceLine } from '../../language/source-line.ts';
import { plain } from '../../language/write-markdown.ts';
import { splitPasted, type Writer } from '../../memory/own-words.ts';
import { correctionsOf } from '../../memory/taken-back.ts';
import { readWishes } from '../orders/read-wishes.ts';
import { withOtherWords } from './search-words.ts';
import type { Search } from './searches.ts';

const LIMIT = 30;

/** Who asks "Where do I live?" is told nothing that somebody else says of themselves: "I live in Bern, come and see me" */
const ABOUT_ASKER = mentions('i, my, mine, we, our');
const OF_WRITER = /\b(?:i|i['’](?:m|ve|d|ll)|my|mine|we|our)\b(?!.*\byour?\b)/i;

/** What a message tells, for somebody who asks that. */
function toldIn(text: string, question: string, writer: Writer): string[] {
  const told = readWishes(text).before.filter((sentence) => !isQuestion(sentence));
  const { own, pasted } = splitPasted(text, writer);
  if (!pasted || !ABOUT_ASKER.test(question)) return told;
  return told.filter((sentence) => own.includes(sentence) || !OF_WRITER.test(sentence));
}

export const searchMessages: Search = {
  name: 'search_messages',
  place: 'your messages',
  find: ({ chat: asked, message, account, text: question, words, now, timeZone, limit = LIMIT, isQuick, since }, { chats, identity }) =>
    withOtherWords(words, (some) => chats.messages.search(account, some, limit, isQuick ? asked : undefined, since))
      .filter(({ messageId }) => messageId !== message)
      .map(({ chatId, messageId, chatTitle, text, createdAt }) => {
        const place = Number(chatId) === asked ? '' : `in “${plain(chatTitle)}”`;
        return {
          text: passageOf(toldIn(text, question, identity.accounts.profile(account)), words),
          replies: correctionsOf(account, { id: messageId, text, createAt: createdAt }, chats.messages).map((text) => ({ text })),
          source: sourceLine({ by: 'You', place, at: createdAt }, now, timeZone),
          createdAt,
          record: `message/${messageId}`,
          isTold: true,
        };
      }),
};

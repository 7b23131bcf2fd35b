import type { Reply } from '../../chat/reply.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { begins, holds } from '../../language/phrases.ts';
import type { Order } from '../abilities.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { Kind } from '../wanted.ts';
import { askToRemove } from './change-todos.ts';
import { askToForget } from './forget-notes.ts';
import { takeTimed } from './take-todos.ts';
import { findTodos } from './which-todo.ts';

/** Files, chats and recaps are deleted on their own pages. */
const TODOS: ReadonlySet<Kind | undefined> = new Set([undefined, 'to-do', 'meeting', 'person']);
const NOTES: ReadonlySet<Kind | undefined> = new Set([undefined, 'note', 'recap', 'person']);

/** "Stop reminding me to take a break" */
const ABOUT_REMINDER = holds('remind/reminding me');

const ALL_ABOUT_USER = holds('everything/all/anything/whatever … about me');
const WHERE_TO_FORGET =
  'All that I know about you is in [About you](zelu://memory/about-you), and you can delete it there. Or tell me what to forget, such as “Forget the wifi password”.';

/** "Scrap the trip" is the end of a plan. What was told of it isn't to be forgotten. */
const ENDS_PLAN = begins('scrap/scratch/ditch/drop/cancel/kill/skip/dismiss');
/** "…, they never called back" */
const REASON = /[,;:.!–—]\s+(?<told>\S.*)$/su;

/** The end of a plan of which no to-do knows, with what else was told of it. */
async function noteEnd({ question, text }: Request, { chats }: Sources, reply: Reply): Promise<boolean> {
  if (wordsOf(REASON.exec(text)?.groups?.told ?? '').length === 0) return false;
  chats.messages.remember(question.message);
  await reply.write('I’ve noted that. There is nothing like it on your to-dos, so I’ve removed none.');
  return true;
}

/** "Delete the invoice", "Forget the wifi password": to-dos, or what the user told. */
export const removeThings: Order = {
  takes: ({ want }) => want === 'remove',
  carryOut: async (request, sources, reply) => {
    const { aim, kind, sentence } = request.wanted;
    if (!aim) return false;
    if (ALL_ABOUT_USER.test(sentence)) {
      await reply.write(WHERE_TO_FORGET);
      return true;
    }
    // What is to be forgotten was rather told, unless a to-do says all of it.
    const isTold =
      aim.isForgotten &&
      kind !== 'to-do' &&
      !findTodos(aim, request, sources).some(({ content }) => wordsIn(content, aim.words, false).length === aim.words.length);
    if (!isTold && TODOS.has(kind) && (await askToRemove(aim, request, sources, reply))) return true;
    if (ENDS_PLAN.test(sentence) && kind !== 'note') return aim.words.length > 0 && noteEnd(request, sources, reply);
    if (!aim.isForgotten && (await takeTimed(request, sources, reply))) return true;
    return NOTES.has(kind) && !ABOUT_REMINDER.test(sentence) && askToForget(aim, request, sources, reply);
  },
};

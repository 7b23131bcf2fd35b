import { wordsIn } from '../../language/language.ts';
import type { Order } from '../abilities.ts';
import type { Kind } from '../wanted.ts';
import { askToRemove } from './change-todos.ts';
import { askToForget } from './forget-notes.ts';
import { findTodos } from './which-todo.ts';

/** Files, chats and recaps are deleted on their own pages. */
const TODOS: ReadonlySet<Kind | undefined> = new Set([undefined, 'to-do', 'meeting', 'person']);
const NOTES: ReadonlySet<Kind | undefined> = new Set([undefined, 'note', 'recap', 'person']);

/** "Stop reminding me to take a break" */
const ABOUT_REMINDER = /\bremind(?:ing)? me\b/i;

/** "Delete the invoice", "Forget the wifi password": to-dos, or what the user told. */
export const removeThings: Order = {
  takes: ({ want }) => want === 'remove',
  carryOut: async (request, sources, reply) => {
    const { aim, kind, sentence } = request.wanted;
    if (!aim) return false;
    // What is to be forgotten was rather told, unless a to-do says all of it.
    const isTold =
      aim.isForgotten &&
      kind !== 'to-do' &&
      !findTodos(aim, request, sources).some(({ content }) => wordsIn(content, aim.words, false).length === aim.words.length);
    if (!isTold && TODOS.has(kind) && (await askToRemove(aim, request, sources, reply))) return true;
    return NOTES.has(kind) && !ABOUT_REMINDER.test(sentence) && askToForget(aim, request, sources, reply);
  },
};

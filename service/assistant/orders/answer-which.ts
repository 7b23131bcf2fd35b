import { isQuestion, wordsIn } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { asMeant } from '../../language/typing.ts';
import type { Order } from '../abilities.ts';
import { readWanted } from '../wanted.ts';
import { changeTodos, finishTodos, WHICH } from './change-todos.ts';
import { namesOf, readAim } from './read-aim.ts';
import { readWishes } from './read-wishes.ts';
import { takeTodos, WHEN_IS_THAT } from './take-todos.ts';
import { lastShown } from './which-todo.ts';

const LONGEST_ANSWER = 80;

/** "At three", after Zelu has asked for the time of a reminder. */
export const answerWhen: Order = {
  takes: ({ want }, text) => want === 'change' && text.length <= LONGEST_ANSWER && splitTime(text) !== undefined,
  carryOut: async (request, sources, reply) => {
    const { question, text } = request;
    const [asked, ordered] = sources.chats.messages.recent(question.chat, 2, Number(question.message.id));
    if (asked?.role !== 'assistant' || !asked.text.includes(WHEN_IS_THAT) || !ordered) return false;
    const time = splitTime(text)?.time;
    const wishes = readWishes(await asMeant(ordered.text, sources.reader)).wishes.map(({ event, ...wish }) => ({ ...wish, time }));
    return takeTodos.carryOut({ ...request, wanted: { want: 'add', sentence: text, isNote: false, wishes } }, sources, reply);
  },
};

/** "The one with Maria", after Zelu has asked which to-do is meant: what was ordered then is done with that one. */
export const answerWhich: Order = {
  takes: ({ want, isTold }, text) =>
    (isTold || !['add', 'finish', 'remove'].includes(want)) && text.length <= LONGEST_ANSWER && !isQuestion(text) && !splitTime(text),
  carryOut: async (request, sources, reply) => {
    const { question, text } = request;
    const [asked, ordered] = sources.chats.messages.recent(question.chat, 2, Number(question.message.id));
    if (asked?.role !== 'assistant' || !asked.text.includes(WHICH) || !ordered) return false;
    const shown = lastShown(request, sources);
    const { place } = readAim(text, text);
    const held = shown.map(({ content }) => wordsIn(content, namesOf(text)).length);
    const most = Math.max(1, ...held);
    const meant = shown.filter((_, at) => held[at] === most);
    const [todo, ...others] = place === undefined || meant.length === 1 ? meant : shown.slice(place).slice(0, 1);
    const before = await readWanted(ordered.text, sources.reader);
    if (!todo || others.length > 0 || !before.aim) return false;
    const { isTold, isDeed, ...wanted } = before;
    const words = namesOf(todo.content);
    const order = [finishTodos, changeTodos].find((each) => each.takes(wanted, ordered.text));
    return order?.carryOut({ ...request, wanted: { ...wanted, aim: { ...before.aim, words, beside: words } } }, sources, reply) ?? false;
  },
};

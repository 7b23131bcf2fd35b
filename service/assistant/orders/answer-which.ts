import type { Todo } from '../../../common/server/api/tasks.ts';
import { isQuestion, wordsIn } from '../../language/language.ts';
import { splitTime } from '../../language/moments.ts';
import { holds } from '../../language/phrases.ts';
import { asMeant } from '../../language/typing.ts';
import type { Order } from '../abilities.ts';
import { withSaidOfTodo } from '../said-of-todos/wanted-of-todo.ts';
import { readWanted, type Wanted } from '../wanted.ts';
import { changeTodos, finishTodos, offeredIn, removeChosen, WHICH } from './change-todos.ts';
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

const ALL = /^(?:yes,? )?(?:them )?(?:both|all|everything)(?: of (?:them|these|those)| (?:two|three|four|five))?(?:,? please)?[\s.!]*$/i;
const BOTH = holds('both');
/** "The first one", but not "First of all, thanks" */
const PLACE = /^(?:(?:yes|just|only|i meant?),? )*(?:the )?\p{L}+(?: (?:one|to-do))?(?:,? please)?[\s.!]*$/iu;

/** Those of a few to-dos that an answer picks: "both", "the first one", "the one with Maria". `isSure` where it says nothing else. */
function picked(answer: string, shown: readonly Todo[], isSure = false): readonly Todo[] {
  if (ALL.test(answer)) return BOTH.test(answer) && shown.length !== 2 ? [] : shown;
  const names = namesOf(answer);
  const held = shown.map(({ content }) => wordsIn(content, names).length);
  const most = Math.max(1, ...held);
  const meant = shown.filter((_, at) => held[at] === most);
  if (meant.length === 1 && (!isSure || most === names.length)) return meant;
  const { place } = readAim(answer, answer);
  return place === undefined || !PLACE.test(answer) ? [] : shown.slice(place).slice(0, 1);
}

const isPick = ({ want, isTold }: Wanted, text: string) =>
  (isTold || !['add', 'finish', 'remove'].includes(want)) && text.length <= LONGEST_ANSWER && !isQuestion(text) && !splitTime(text);

/** After Zelu has asked which to-do is meant, what was ordered then is done with those that the user picks. */
export const answerWhich: Order = {
  takes: isPick,
  carryOut: async (request, sources, reply) => {
    const { question, text } = request;
    const [asked, ordered] = sources.chats.messages.recent(question.chat, 2, Number(question.message.id));
    if (asked?.role !== 'assistant' || !asked.text.includes(WHICH) || !ordered) return false;
    const chosen = picked(text, lastShown(request, sources)).map(({ id_str }) => id_str);
    const meant = await asMeant(ordered.text, sources.reader);
    const before = await withSaidOfTodo(meant, await readWanted(meant, sources.reader), request.account, sources);
    if (chosen.length === 0 || !before.aim) return false;
    const { isTold, ...wanted } = before;
    const order = [finishTodos, changeTodos].find((each) => each.takes(wanted, ordered.text));
    const aim = { ...before.aim, parts: [], isAll: true, chosen };
    return order?.carryOut({ ...request, wanted: { ...wanted, aim } }, sources, reply) ?? false;
  },
};

/** Says as much as the only button of a card. */
export const YES = /^(?:yes|yeah|yep)(?:,? please|,? do (?:it|that))?[\s.!]*$/i;

/** "Both", after a card has asked which ones to remove, or "yes" where it asked of one: that is as good as its button. */
export const answerRemove: Order = {
  takes: isPick,
  carryOut: async ({ question, account, text }, sources, reply) => {
    const [asked] = sources.chats.messages.recent(question.chat, 1, Number(question.message.id));
    const offered = asked?.role === 'assistant' ? asked.cardsJson.flatMap((card) => offeredIn(JSON.parse(card))) : [];
    const shown = sources.todos.some(account, offered);
    const chosen = offered.length === 1 && YES.test(text) ? shown : offered.length > 1 ? picked(text, shown, true) : [];
    if (chosen.length === 0) return false;
    const ids = chosen.map(({ id_str }) => id_str);
    await reply.write(removeChosen(account, question.chat.id, ids, sources));
    return true;
  },
};

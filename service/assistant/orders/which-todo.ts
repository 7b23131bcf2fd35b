import type { Todo } from '../../../common/server/api/tasks.ts';
import { CLOCK, readClock } from '../../language/clock-words.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { toWall } from '../../language/wall-clock.ts';
import { readPeriod } from '../../language/when.ts';
import type { Request, Sources } from '../searches/searches.ts';
import type { Aim } from './read-aim.ts';
import { meantRoutines } from './which-routine.ts';

/** Finds the to-dos that an order is about. */

/** "Prepare the slides", of "Prepare the slides for the launch": "The launch moves to April" is no word about them. */
const objectOf = ({ content }: Todo): string => content.split(/ (?:for|about|of|from|to|at|with|in|on|by|that) /i, 1)[0] ?? content;

/** "The train leaves an hour later" says too little of "Buy the train tickets to Prague". */
const LEAST_TOLD = 0.3;

/** The one to-do that says the same as a plan, in whatever words: "ring Maria", of "Call Maria". */
export function findSame(thing: string, account: number, { todos }: Sources): Todo | undefined {
  const words = wordsOf(thing);
  const isAlike = ({ content }: Todo) => {
    const own = wordsOf(content);
    return own.length > 0 && wordsIn(content, words).length === words.length && wordsIn(thing, own).length === own.length;
  };
  const [same, ...others] = todos.open(account).filter((todo) => !todo.recurrence && isAlike(todo));
  return others.length === 0 ? same : undefined;
}

const MOST = 1000;
const LAST_MESSAGES = 10;

/** Those that an answer has shown last in this chat: "it". */
export function lastShown({ question: { chat, message }, account }: Request, { chats, todos }: Sources): Todo[] {
  for (const { cardsJson } of chats.messages.recent(chat, LAST_MESSAGES, Number(message.id))) {
    const ids = cardsJson.flatMap((card) => (JSON.parse(card)?.dataSource?.todo_id_strs as string[] | undefined) ?? []);
    if (ids.length > 0) return todos.some(account, ids);
  }
  return [];
}

/** "Maria at two instead of half past eleven": the time that no longer holds tells which one. */
const OLD_TIME = new RegExp(`\\b(?:instead of|rather than|not|from) (?:at )?(?<clock>${CLOCK})(?![\\p{L}\\p{N}])`, 'iu');

/** Whether a text says that the time of a to-do no longer holds. */
export function isOldTime({ deadline_at }: Todo, text: string, timeZone: string): boolean {
  const { clock = '' } = OLD_TIME.exec(text)?.groups ?? {};
  const { minutes = -1, isVague = false } = readClock(clock) ?? {};
  const wall = toWall(deadline_at ?? 0, timeZone);
  const due = wall.getUTCHours() * 60 + wall.getUTCMinutes();
  return deadline_at !== null && (due === minutes || (isVague && due === minutes + 12 * 60));
}

/** "I won't reach Maria, move that call": the rest of the message tells which call, or what was shown just before. */
function narrowed(found: Todo[], words: readonly string[], request: Request, sources: Sources): Todo[] {
  // The user's own words count for more than others with their sense.
  const held = found.map(({ content }) => wordsIn(content, words).length + wordsIn(content, words, false).length);
  const named = found.filter((todo) => isOldTime(todo, request.wanted.sentence, request.timeZone));
  if (named.length > 0) return named;
  const nearest = found.filter((_, at) => held[at] === Math.max(...held));
  const shown = new Set(lastShown(request, sources).map(({ id_str }) => id_str));
  const seen = nearest.filter(({ id_str }) => shown.has(id_str));
  return seen.length > 0 ? seen : nearest;
}

/** Those whose words fit best. `isDone` where one is meant that is done already. */
export function findTodos(aim: Aim, request: Request, sources: Sources, isDone = false): Todo[] {
  const { wanted, account, now, timeZone } = request;
  if (aim.chosen) return sources.todos.some(account, aim.chosen);
  if (aim.words.length > 0 && meantRoutines(request, sources)) return [];
  const isWaiting = wanted.sentence.includes(' wait ');
  const isTold = wanted.isTold && !isWaiting;
  const all = isDone ? sources.todos.list(account, { limit: MOST, offset: 0, stage: 'formal' }) : sources.todos.open(account);
  const shown = lastShown(request, sources);
  const isPointed = aim.words.length === 0;
  // "Move the call with Tom" is no "Call Maria".
  const people = aim.words.filter((word) => sources.people.called(account, [word]));
  for (const words of [aim.words, aim.beside]) {
    if (words.length === 0) continue;
    const judged = all.map((todo) => {
      const own = wordsOf(todo.content);
      // Another word for it says less than the word itself.
      const held = wordsIn(todo.content, words).length * 0.75 + wordsIn(todo.content, words, false).length * 0.25;
      return { todo, held, share: held / Math.max(1, own.length) };
    });
    const most = Math.max(0, ...judged.map(({ held }) => held));
    const isMeant = ({ todo, held }: (typeof judged)[number]) =>
      held === most &&
      wordsIn(todo.content, people, false).length === people.length &&
      // "The meeting from yesterday" is no "Call Maria".
      (wanted.kind !== 'meeting' || wordsIn(todo.content, words, false).length > 0) &&
      // What stands beside a time alone may be about anything: the dinner of "Put our dinner into my calendar" is no cat food.
      (!isPointed || wordsIn(todo.content, words, false).length > 0) &&
      // What is to go is named by its own words: "Stop reminding me to take a break" is about no repair.
      (wanted.want !== 'remove' || wordsIn(todo.content, words, false).length > 0) &&
      (!wanted.isTold ||
        most >= 2 ||
        wordsIn(objectOf(todo), words).length > 0 ||
        // What can wait is something to do, and "the library" may name it, but "the cake for Ben" is no present for him.
        (isWaiting && wordsIn(todo.content, words).length === words.length));
    const best = judged.filter(isMeant);
    const share = Math.max(...best.map((each) => each.share));
    // One word is too little where something else was shown, or where the user only tells what has moved.
    const isMoved = isTold && wanted.want === 'change';
    const isElsewhere = most < 2 && (isPointed ? shown.length > 0 && share < 1 : isMoved && share < LEAST_TOLD);
    // One word of many is a chance, unless a single to-do holds it.
    const isChance = most < 3 && most / words.length < 1 / 3 && (best.length > 1 || !isPointed);
    if (most === 0 || best.length === 0 || isElsewhere || isChance) continue;
    // "Call Maria" is nearer to "Maria call" than "Read Maria's contract": but with one word for both, either can be meant.
    const nearest = best.filter((each) => most === 1 || each.share === share).map(({ todo }) => todo);
    return nearest.length > 1 ? narrowed(nearest, aim.beside, request, sources) : nearest;
  }
  if (!isPointed) return [];
  if (aim.isAll && aim.isOverdue) return all.filter(({ overdue }) => overdue);
  const then = aim.isAll ? readPeriod(aim.period, now, timeZone) : undefined;
  if (then) return all.filter(({ deadline_at }) => deadline_at !== null && deadline_at >= then.from && deadline_at < then.to);
  return aim.place === undefined ? shown : shown.slice(aim.place).slice(0, 1);
}

/** "Tick off the rubbish and the cat food": several, where each part names one. */
export function findEach({ parts, ...aim }: Aim, request: Request, sources: Sources): Todo[] {
  const found = parts.map((words) => findTodos({ ...aim, parts: [], words, beside: words }, request, sources));
  return found.every(({ length }) => length === 1) ? [...new Map(found.flat().map((todo) => [todo.id_str, todo])).values()] : [];
}

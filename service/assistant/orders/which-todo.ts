import type { Todo } from '../../../common/server/api/tasks.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment, readRepeat, withClock } from '../../language/moments.ts';
import { readPeriod } from '../../language/when.ts';
import type { Request, Sources } from '../searches/searches.ts';

/** Finds the to-dos that an order is about. */

/** What says what to do with them, and not which. */
const COMMANDS =
  /^(?:undo|take|tick|ticked|check|cross|strike|mark|marked|done|finish(?:ed)?|complet(?:e|ed)|close|move|push|postpone|reschedule|shift|delay|snooze|change|rename|delete|remove|erase|throw|away|trash|get|rid|scrap|drop|cancel|kill|clear|put|set|back|forward|bring|make|task|tasks|reminder|reminders|list|entry|item|thing|one|important|urgent|flag|flagged|star|untick|uncheck|reopen|already|just|finally|instead|later|earlier|need|longer|anymore|kind|possible|last|first|second|third|fourth|fifth|top|one|ones|again|that|both|all|everything|same|overdue|two|three|four|five|six|ten|couple|half|days?|hours?|minutes?|weeks?|better|skip|wait|forget|remind|reminding|stop)$/i;

/** "The first one"; at the begin, the last. */
const PLACES = [
  /\blast\b/i,
  /\b(?:first|1st|top)\b/i,
  /\b(?:second|2nd)\b/i,
  /\b(?:third|3rd)\b/i,
  /\b(?:fourth|4th)\b/i,
  /\b(?:fifth|5th)\b/i,
];

/** "Prepare the slides", of "Prepare the slides for the launch": "The launch moves to April" is no word about them. */
const objectOf = ({ content }: Todo): string => content.split(/ (?:for|about|of|from|to|at|with|in|on|by|that) /i, 1)[0] ?? content;

/** "Everything from today" */
export const ALL = /\b(?:undo|all|every(?:thing| one)?|alles?|both|them|they)\b/i;

/** Whether the words tell all that is to be done, and nothing else. */
function isSame(todo: Todo, words: readonly string[]): boolean {
  const own = wordsOf(objectOf(todo));
  return wordsIn(todo.content, words, false).length === words.length && wordsIn(words.join(' '), own, false).length === own.length;
}

const MOST = 1000;
const LAST_MESSAGES = 10;

function withoutTime(text: string, now: number, timeZone: string): string {
  const first = withClock(readRepeat(text)?.first ?? text);
  return readMoment(first, now, timeZone)?.rest ?? first;
}

const subjectIn = (text: string, { now, timeZone }: Request): string[] =>
  wordsOf(withoutTime(text, now, timeZone)).filter((word) => !COMMANDS.test(word));

/** Those that an answer has shown last in this chat: "it". */
export function lastShown({ question: { chat, message }, account }: Request, { chats, todos }: Sources): Todo[] {
  for (const { cardsJson } of chats.messages.recent(chat, LAST_MESSAGES, Number(message.id))) {
    const ids = cardsJson.flatMap((card) => (JSON.parse(card)?.dataSource?.todo_id_strs as string[] | undefined) ?? []);
    if (ids.length > 0) return todos.some(account, ids);
  }
  return [];
}

/** "I won't reach Maria, move that call": the rest of the message tells which call, or what was shown just before. */
function narrowed(found: Todo[], request: Request, sources: Sources): Todo[] {
  const words = subjectIn(request.text, request);
  // The user's own words count for more than others with their sense.
  const held = found.map(({ content }) => wordsIn(content, words).length + wordsIn(content, words, false).length);
  const nearest = found.filter((_, at) => held[at] === Math.max(...held));
  const shown = new Set(lastShown(request, sources).map(({ id_str }) => id_str));
  const seen = nearest.filter(({ id_str }) => shown.has(id_str));
  return seen.length > 0 ? seen : nearest;
}

/** Those whose words fit best. `isDone` where one is meant that is done already. */
export function findTodos(request: Request, sources: Sources, isDone = false): Todo[] {
  const { text, wanted, account } = request;
  const all = isDone ? sources.todos.list(account, { limit: MOST, offset: 0, stage: 'formal' }) : sources.todos.open(account);
  // "Move the invoice to Monday": what follows is what becomes of it.
  const named = wanted.want === 'change' ? wanted.sentence.replace(/ (?:to|into|until|till) (?!.* to ).*$/i, '') : wanted.sentence;
  const shown = lastShown(request, sources);
  for (const words of [named, wanted.sentence, text].map((part) => subjectIn(part, request))) {
    if (words.length === 0) continue;
    const judged = all.map((todo) => {
      const own = wordsOf(todo.content);
      // Another word for it says less than the word itself.
      const held = wordsIn(todo.content, words).length * 0.75 + wordsIn(todo.content, words, false).length * 0.25;
      return { todo, held, share: held / Math.max(1, own.length) };
    });
    const most = Math.max(0, ...judged.map(({ held }) => held));
    const isMeant = ({ todo, held, share }: (typeof judged)[number]) =>
      held === most &&
      // "The meeting from yesterday" is no "Call Maria".
      (wanted.kind !== 'meeting' || wordsIn(todo.content, words, false).length > 0) &&
      (!wanted.isDeed || share === 1 || isSame(todo, words)) &&
      (!wanted.isTold || most >= 2 || wordsIn(objectOf(todo), words).length > 0);
    const best = judged.filter(isMeant);
    const isPointed = subjectIn(wanted.sentence, request).length === 0;
    const share = Math.max(...best.map((each) => each.share));
    // "This one" was rather shown than told of in one word, unless that says all of it: "I bought the milk, mark it as done".
    const isShown = (shown.length > 0 && share < 1) || wanted.isTold;
    // "Ben's birthday: Friday" moves nothing.
    const isElsewhere = most < 2 && (isPointed ? isShown : best.length > 1 && wanted.isTold);
    // One word of many is a chance, unless a single to-do holds it.
    const isChance = most < 3 && most / words.length < 1 / 3 && (best.length > 1 || !isPointed);
    if (most === 0 || best.length === 0 || isElsewhere || isChance) continue;
    // "Call Maria" is nearer to "Maria call" than "Read Maria's contract": but with one word for both, either can be meant.
    const nearest = best.filter((each) => most === 1 || each.share === share).map(({ todo }) => todo);
    return nearest.length > 1 ? narrowed(nearest, request, sources) : nearest;
  }
  if (subjectIn(wanted.sentence, request).length > 0 || wanted.isDeed) return [];
  if (ALL.test(named) && /\boverdue\b/i.test(named)) return all.filter(({ overdue }) => overdue);
  const then = ALL.test(named) ? readPeriod(named.replace(/\b(?:from|for|of) /gi, 'on '), request.now, request.timeZone) : undefined;
  if (then) return all.filter(({ deadline_at }) => deadline_at !== null && deadline_at >= then.from && deadline_at < then.to);
  const place = PLACES.findIndex((words) => words.test(wanted.sentence));
  return place < 0 ? shown : shown.slice(place === 0 ? -1 : place - 1).slice(0, 1);
}

/** "Tick off the rubbish and the cat food": several, where each part names one. */
export function findEach(request: Request, sources: Sources): Todo[] {
  const parts = request.wanted.sentence.split(/,? and |, /i);
  if (parts.length < 2 || parts.some((part) => subjectIn(part, request).length === 0)) return [];
  const found = parts.map((part) => findTodos({ ...request, text: part, wanted: { ...request.wanted, sentence: part } }, sources));
  return found.every(({ length }) => length === 1) ? [...new Map(found.flat().map((todo) => [todo.id_str, todo])).values()] : [];
}

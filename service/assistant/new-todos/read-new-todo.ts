import { readMoment, readRepeat } from '../../language/moments.ts';
import { holds, saidWords } from '../../language/phrases.ts';
import { eachTime } from '../../language/noted-times.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { readSequences } from '../../language/sequences.ts';
import { lettersOf } from '../../memory/sections.ts';
import { isFirstName } from '../../people/first-names.ts';
import { withPartOfDay } from '../orders/part-of-day.ts';
import { AT_CLOCK, nameTask, POINTING, type Task, type Wish } from '../orders/read-wishes.ts';
import { PARTS, type Part, stepsOf } from './parts.ts';
import { AHEAD_OF, type Unit, unitsOf } from './units.ts';
import learnt from './weights.json' with { type: 'json' };

/**
 * Reads from an order what is to be done, and when: "The shop shuts at five, so remind me at four to fetch the shoes". It is learned
 * from many people's orders, in which both are marked.
 */

export interface ReadTodo extends Task {
  /** All that is to be done, each by itself: "8 am and 8 pm" makes two. */
  readonly tasks: readonly Task[];
  /** How likely it is meant so. */
  readonly likely: number;
  /** Where its name begins in the text. */
  readonly start: number;
}

/** The name as it was written, without what stands between its words and is none of it. */
function nameFrom(text: string, units: readonly Unit[], parts: readonly Part[]): string {
  const pieces: string[] = [];
  for (const [at, { start, end }] of units.entries()) {
    if (parts[at] !== 'name') continue;
    const before = units[at - 1];
    const isSame = parts[at - 1] === 'name' && before;
    const said = text.slice(isSame ? before.end : start, end);
    const from = parts.lastIndexOf('name', at - 1);
    // "Eggs and rye, and Carol says dish soap"
    const isListed = !isSame && from >= 0 && units[from + 1]?.text === ',' && !/^(?:and|with|for|from|at|in|on|to|of)$/i.test(said);
    pieces.push(isSame ? said : `${isListed ? ',' : ''} ${said}`);
  }
  return pieces.join('').trim();
}

/** The words that say when, as they are read together: "1 day before saturday in the evening". */
function timeFrom(units: readonly Unit[], parts: readonly Part[]): string {
  const chosen = units.filter((_, at) => parts[at] === 'time');
  const time = units
    .flatMap(({ text, plain = text, time: told }, at) => {
      if (parts[at] === 'day') return plain.replace(AT_CLOCK, '').trim();
      return parts[at] === 'time' && !told.includes('ahead') ? plain : [];
    })
    .join(' ');
  const ahead = chosen.find(({ time: told }) => told.includes('ahead'))?.text;
  if (!ahead) return time;
  const { part } = AHEAD_OF.exec(ahead)?.groups ?? {};
  const isEvening = part === 'evening' || part === 'night';
  const distance =
    isEvening || part === 'day'
      ? '1 day before'
      : ahead.replace(/^on /i, '').replace(/(?:before(?:hand)?|earlier|in advance|ahead)(?: \p{L}+)?$/iu, 'before');
  const evening = isEvening && !readMoment(time, 0, 'UTC')?.hasClock ? ' in the evening' : '';
  return `${distance} ${time.replace(/^(?:on|at|by) /i, '')}${evening}`;
}

/** What is to be done, each by itself. */
export function tasksFrom(text: string, units: readonly Unit[], parts: readonly Part[]): Task[] {
  const next = parts.indexOf('next');
  if (next >= 0) {
    const ends = [[0, next] as const, [next + 1] as const];
    return ends.flatMap(([from, to]) => tasksFrom(text, units.slice(from, to), parts.slice(from, to)));
  }
  const thing = nameTask(nameFrom(text, units, parts));
  return eachTime(timeFrom(units, parts)).map((time) => {
    const repeat = readRepeat(time);
    const first = repeat?.first ?? time;
    return { thing, time: first ? withPartOfDay(first, thing) : undefined, repeat };
  });
}

/** So many readings are followed at once. */
const MOST = 30;

/** What an order can mean, the likeliest first. Whether a comma belongs to a name, say, makes no other meaning. */
export function readNewTodos(text: string, read: readonly ReadWord[], weights = learnt as Weights): ReadTodo[] {
  const units = unitsOf(text, read);
  const meanings = new Map<string, ReadTodo>();
  for (const { parts, likely } of readSequences(stepsOf(units), weights, PARTS.length, MOST)) {
    const own = parts.map((part) => PARTS[part] ?? 'beside');
    const tasks = tasksFrom(text, units, own);
    const meaning = tasks.map(({ thing, time, repeat }) => [lettersOf(thing), time, repeat?.recurrence].join()).join('; ');
    const known = meanings.get(meaning) ?? { thing: '', ...tasks[0], tasks, likely: 0, start: units[own.indexOf('name')]?.start ?? 0 };
    meanings.set(meaning, { ...known, likely: known.likely + likely });
  }
  return [...meanings.values()].toSorted((one, other) => other.likely - one.likely);
}

/** Below, a reading is worse than what the patterns have read, or than the whole text. */
const LEAST_LIKELY = 0.3;
/** What the patterns have read holds, unless another reading is so many times as likely. */
const FAR_LIKELIER = 5;
const LONGEST = 400;

const momentOf = ({ time = '', repeat }: Task) => `${readMoment(time, 0, 'UTC')?.at} ${repeat?.recurrence}`;
/** "Buy some" says less than "Buy some light bulbs", which was told before. */
const OPEN = /\b(?:some|one|ones|it|that|them|more)$/i;
/** "Sharpen the scissors to my to-dos" */
const ORDER = /\b(?:list|to-dos?|remind me)\b/i;
/** So many letters tell where a name begins in another one. */
const BEGINNING = 12;

/** A name that is worse than the known one: it says less, holds the order itself or a reason besides, or has the same words in a worse order. */
function isWorse(name: string, known: string): boolean {
  if ((name && POINTING.test(name)) || [OPEN, ORDER].some((pattern) => pattern.test(name) && !pattern.test(known))) return true;
  if (!known) return false;
  const [own, other] = [lettersOf(name), lettersOf(known)];
  const holdsOrder = own.indexOf(other.slice(0, BEGINNING)) > 0;
  const holdsMore = own.length > other.length && own.startsWith(other);
  const knownWords = saidWords(known);
  const isReordered = !other.includes(own) && saidWords(name).every((word) => knownWords.includes(word));
  return holdsOrder || holdsMore || isReordered;
}

const HOLDS_IT = holds('it/them');
const LONGEST_DEED = 5;

/** "Damn, the aquarium! I must clean it" is to clean it, which names the aquarium later on. The aquarium alone says nothing to do. */
function losesDeed(name: string, known: string, read: readonly ReadWord[]): boolean {
  const [first] = saidWords(name);
  const isDeed = read.some(({ text, kind }) => kind === 'VERB' && text.toLowerCase() === first);
  return !isDeed && HOLDS_IT.test(known) && saidWords(known).length <= LONGEST_DEED;
}

const isSame = (one: Task, other: Task) => lettersOf(one.thing) === lettersOf(other.thing) && momentOf(one) === momentOf(other);

/** What was told before a name begins: "The steamer leaks. I want to bring it back". */
const toldBefore = (text: string) => /^.*(?=[.!?;,:] | (?:so|and|but) )/su.exec(text)?.[0];

/** "Remind me not to eat anything" must never become "Eat anything". */
const NEGATED = /\b(?:not|never|(?<!n['’]t\b.*)without)(?: to)?\s*$|n['’]t\s*$/i;

type Reader = Pick<LanguageReader, 'read'>;

/**
 * Whether what is known is nearly as likely as the best reading, or has a time that no reading can tell: "between 10 and 12". A time
 * that it has left in the name belongs there: "a table for Friday".
 */
const isAsLikely = (known: Task, readings: readonly ReadTodo[], best: ReadTodo) =>
  readings.some((each) => each.likely * FAR_LIKELIER >= best.likely && isSame(each, known)) ||
  !readings.some((each) => momentOf(each) === momentOf(known)) ||
  (!known.time && best.time !== undefined && lettersOf(known.thing).includes(lettersOf(best.time)));

/** Whether most words are known. Other languages are read by patterns alone, and people have the same names in all of them. */
export function isEnglish(words: readonly ReadWord[]): boolean {
  const written = words.filter(({ text }) => /^\p{L}{2,}$/u.test(text) && !isFirstName(text));
  const unknown = written.filter(({ isKnown }) => !isKnown);
  return unknown.length < 2 || unknown.length * 2 < written.length;
}

/** The name and the time of what a text wants done, where there is little doubt, and the patterns' own reading is none of the likely ones. */
async function likelyTodo(text: string, reader: Reader, known?: Task, weights?: Weights): Promise<(Task & Pick<Wish, 'told'>) | undefined> {
  if (text.length > LONGEST) return undefined;
  const [words = []] = await reader.read([text]);
  if (!isEnglish(words)) return undefined;
  const readings = readNewTodos(text, words, weights);
  const best = readings.find(({ thing }) => !known || !isWorse(thing, known.thing));
  if (!best || best.likely < LEAST_LIKELY) return undefined;
  if (known && (isAsLikely(known, readings, best) || losesDeed(best.thing, known.thing, words))) return undefined;
  const { thing, time, repeat, start } = best;
  const isRead = !time || repeat !== undefined || readMoment(time, 0, 'UTC') !== undefined;
  return isRead && !NEGATED.test(text.slice(0, start)) ? { thing, time, repeat, told: toldBefore(text.slice(0, start)) } : undefined;
}

/** What the user has put in quotes is one name, whatever it holds: “Lisbon. Porto”. */
const isQuoted = (thing: string) => /[“”]/.test(thing);

const FRAME =
  /^(?:please )?(?:(?:add|put)(?: down)?(?: (?:to|on) (?:my|the) (?:to-dos|(?:to-do )?list))?|new to-do|remind me)[\s:]+|,? (?:to|on) (?:my|the) (?:to-dos|(?:to-do )?list)(?:,? please)?[\s.!]*$/gi;

/** "New to-do: book a table for Friday", "Remind me at five to lock up" and what the user has put in quotes need no guess. */
export function isPlain({ thing, time }: Task, text: string): boolean {
  const framed = text.replace(FRAME, '');
  const plain = [thing, `${time} ${thing}`, `${time} to ${thing}`].map(lettersOf);
  return isQuoted(thing) || (framed !== text && plain.includes(lettersOf(framed)));
}

/** The wish that an order holds, with another name or time where these are far likelier. */
export async function withLikelyParts(wish: Wish, text: string, reader: Reader, weights?: Weights): Promise<Wish> {
  const isOpen = (wish.thing !== '' && POINTING.test(wish.thing)) || isQuoted(wish.thing) || (wish.event !== undefined && !wish.time);
  const isClear = isPlain(wish, text) && !wish.thing.includes(', ');
  const likely = isOpen || isClear ? undefined : await likelyTodo(text, reader, wish, weights);
  return likely ? { ...wish, ...likely, told: wish.told ?? likely.told } : wish;
}

/** The wish of a text that is known to hold one, whether it orders it or only tells of it: "I promised Mr Falk the photos by Friday". */
export async function readNewWish(text: string, reader: Reader, weights?: Weights): Promise<Wish | undefined> {
  const todo = await likelyTodo(text, reader, undefined, weights);
  return todo && { ...todo, isReminder: todo.time !== undefined, isPlan: todo.repeat !== undefined };
}

import { withoutLead } from '../../language/clauses.ts';
import { wordsOf } from '../../language/language.ts';
import { firstDayIn, isOnlyTime, type Repeat, readMoment, readRepeat, withoutFirstDay } from '../../language/moments.ts';
import { eachTime, firstOfMany, isTimeWord } from '../../language/noted-times.ts';
import { saidWords } from '../../language/phrases.ts';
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
  /** How often other words stand between those of its name. */
  readonly gaps: number;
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

/** "Every other Friday by 3, next one's the 22nd": the date says which Friday. */
const DAY_BEFORE_DATE = /\bon \p{L}+day (?=.*\b(?:the )?\d+(?:st|nd|rd|th)\b)/u;

/** What is to be done, each by itself. */
export function tasksFrom(text: string, units: readonly Unit[], parts: readonly Part[], firstDay?: string): Task[] {
  const next = parts.indexOf('next');
  if (next >= 0) {
    const ends = [[0, next] as const, [next + 1] as const];
    const [first = [], others = []] = ends.map(([from, to]) => tasksFrom(text, units.slice(from, to), parts.slice(from, to), firstDay));
    // "Two things for tomorrow: print the poster, and fetch the bag"
    const isForAll = first.length === 1 && parts.includes('time') && parts.indexOf('time') < parts.indexOf('name');
    return [...first, ...others.map((task) => (isForAll && !task.time && !task.repeat ? { ...first[0], thing: task.thing } : task))];
  }
  const name = nameFrom(text, units, parts);
  const said = timeFrom(units, parts);
  const repeat = readRepeat(said) && readRepeat(firstDay ? `${said} starting ${firstDay}` : said);
  // "My turn to cook is every other Friday"
  const thing = nameTask(withoutLead(repeat ? name.replace(/ (?:is|are)$/i, '') : name));
  const asTask = (first: string, again: Repeat | undefined) => ({
    thing,
    time: first ? withPartOfDay(first, thing) : undefined,
    repeat: again,
  });
  // "Mondays and Thursdays at 9" is one to-do, and "every day at 8 and at 20" are two.
  if (repeat?.recurrence) return eachTime(repeat.first).map((first) => asTask(first, repeat));
  return eachTime(said).map((time) => {
    const each = readRepeat(time);
    const first = (each && !each.recurrence && firstOfMany(time)?.replace(DAY_BEFORE_DATE, '')) || (each?.first ?? time);
    return asTask(first, each);
  });
}

const gapsIn = (parts: readonly Part[]): number =>
  parts
    .join()
    .split('name')
    .slice(1, -1)
    .filter((between) => between.includes('beside')).length;

/** "Again", "already", "on both days": nothing that could be done. */
const SAYS_NOTHING: ReadonlySet<string> = new Set([
  'ADV',
  'ADP',
  'DET',
  'PRON',
  'AUX',
  'SCONJ',
  'CCONJ',
  'PART',
  'INTJ',
  'PUNCT',
  'TIME',
  'LOOSE',
]);

/** "Before I get mum from the airport" only says when, and "Note to self" that it is an order: no name begins within these. */
const NEVER_BEHIND = /(?:^|\P{L})(?:(?:before|after|when|while|until|once) (?:i|we)|(?:note|memo) to) $/iu;

/** So many readings are followed at once. */
const MOST = 16;

/** What an order can mean, the likeliest first. Whether a comma belongs to a name, say, makes no other meaning. */
export function readNewTodos(text: string, read: readonly ReadWord[], weights = learnt as Weights, firstDay?: string): ReadTodo[] {
  const units = unitsOf(text, read);
  const meanings = new Map<string, ReadTodo>();
  for (const { parts, likely } of readSequences(stepsOf(units), weights, PARTS.length, MOST)) {
    const own = parts.map((part) => PARTS[part] ?? 'beside');
    const tasks = tasksFrom(text, units, own, firstDay);
    const isNamed = units.some(({ kind }, at) => own[at] === 'name' && !SAYS_NOTHING.has(kind));
    const start = units[own.indexOf('name')]?.start ?? 0;
    if (!isNamed || NEVER_BEHIND.test(text.slice(0, start))) continue;
    if (tasks.some(({ thing }) => wordsOf(thing).length === 0 || isOnlyTime(thing))) continue;
    const meaning = tasks.map(({ thing, time, repeat }) => [lettersOf(thing), time, repeat?.recurrence].join()).join('; ');
    const known = meanings.get(meaning) ?? {
      thing: '',
      ...tasks[0],
      tasks,
      likely: 0,
      start,
      gaps: gapsIn(own),
    };
    meanings.set(meaning, { ...known, likely: known.likely + likely });
  }
  return [...meanings.values()].toSorted((one, other) => other.likely - one.likely);
}

export const momentOf = ({ time = '', repeat }: Task) => `${readMoment(time, 0, 'UTC', repeat !== undefined)?.at} ${repeat?.recurrence}`;

/** Nobody minds a name with a few words more. */
const MOST_MORE = 45;
/** What such a name is worth, where another one is right; and a name from which words are left out. */
const WORTH_LONGER = 0.8;
const WORTH_GAP = 0.75;
/** Who names a time mostly wants to be told then, and a reminder that never comes is worse than one too many. */
const WORTH_TIMELESS = 0.5;
/** "Move it", "order them": on the day, nobody knows what. */
const WORTH_POINTING = 0.4;
export const saysNothingAlone = ({ thing }: Task): boolean => HOLDS_POINTER.test(thing) && wordsOf(thing).length < 2;
const HOLDS_POINTER = /\b(?:it|them|him|her|this|that|one|ones|some|there)\b/i;

/** "Put the invoice" is no better name for the invoice. */
const ORDERING = /^(?:put|add|remindme|note|write|tell|make|set|poke|dont|ihave|ineed)/;

/** What is compared of a to-do. */
interface Said {
  readonly name: string;
  readonly moment: string;
}

function worthOf(one: readonly Said[], right: readonly Said[]): number {
  if (one.length !== right.length) return 0;
  return one.reduce((worth, { name, moment }, at) => {
    const other = right[at];
    if (!other || moment !== other.moment) return 0;
    if (name === other.name) return worth;
    const start = name.indexOf(other.name);
    const isGood = start >= 0 && name.length < other.name.length + MOST_MORE && !ORDERING.test(name.slice(0, start));
    return isGood ? worth * WORTH_LONGER : 0;
  }, 1);
}

/** The reading that is right or nearly so most often, and how likely that is: a name that lacks something is worse than a long one. */
export function bestOf(readings: readonly ReadTodo[]): { readonly todo: ReadTodo; readonly likely: number } | undefined {
  // Many readings have the same time.
  const moments = new Map<string, string>();
  const momentIn = (task: Task) => {
    const key = `${task.time} ${task.repeat?.words}`;
    const moment = moments.get(key) ?? momentOf(task);
    moments.set(key, moment);
    return moment;
  };
  const said = readings.map(({ tasks }) => tasks.map((task) => ({ name: lettersOf(task.thing), moment: momentIn(task) })));
  const isTimed = readings.some(({ time }) => time);
  const judged = readings.map((todo, at) => {
    const isTimeless = isTimed && todo.tasks.every(({ time, repeat }) => !time && !repeat);
    const likely =
      readings.reduce((sum, other, place) => sum + other.likely * worthOf(said[at] ?? [], said[place] ?? []), 0) *
      WORTH_GAP ** todo.gaps *
      (todo.tasks.some(saysNothingAlone) ? WORTH_POINTING : 1);
    return { todo, likely, worth: isTimeless ? likely * WORTH_TIMELESS : likely };
  });
  return judged.toSorted((one, other) => other.worth - one.worth)[0];
}

/** Whether most words are known. Other languages are read by patterns alone, and people have the same names in all of them. */
export function isEnglish(words: readonly ReadWord[]): boolean {
  const written = words.filter(({ text }) => /^\p{L}{2,}$/u.test(text) && !isFirstName(text));
  const unknown = written.filter(({ isKnown }) => !isKnown);
  return unknown.length < 2 || unknown.length * 2 < written.length;
}

/** Below, the patterns' reading is better, or the whole text. */
const LEAST_LIKELY = 0.3;
const LONGEST = 400;
const NEARLY_ALL = 0.75;

/** What was told before a name begins: "The steamer leaks. I want to bring it back". */
const toldBefore = (text: string) => /^.*(?=[.!?;,:] | (?:so|and|but) )/su.exec(text)?.[0];

/** "Remind me not to eat anything" must never become "Eat anything". */
const NEGATED = /\b(?:not|never|(?<!n['’]t\b.*)without)(?: to)?\s*$|n['’]t\s*$/i;

/** What the user has put in quotes is one name, whatever it holds: “Lisbon. Porto”. */
const isQuoted = (thing: string) => /[“”]/.test(thing);

const FRAME =
  /^(?:please )?(?:(?:add|put)(?: down)?(?: (?:to|on) (?:my|the) (?:to-dos|(?:to-do )?list))?|new to-do|remind me)[\s:,]+|,? (?:to|on) (?:my|the) (?:to-dos|(?:to-do )?list)(?:,? please)?[\s.!]*$/gi;

/** Without what only says that it is for the list. */
export const withoutFrame = (text: string): string => text.replace(FRAME, '');

/** "New to-do: book a table for Friday", "Remind me at five to lock up" and what the user has put in quotes need no guess. */
export function isPlain({ thing, time }: Task, text: string): boolean {
  const framed = withoutFrame(text);
  const plain = [thing, `${time} ${thing}`, `${time} to ${thing}`].map(lettersOf);
  return isQuoted(thing) || (framed !== text && plain.includes(lettersOf(framed)));
}

/** What no reader can better: it is plain, points at what was said before, or waits for something whose time nobody knows. */
export const isSettled = (wish: Wish, text: string): boolean =>
  (isPlain(wish, text) && !wish.thing.includes(', ')) ||
  (wish.thing !== '' && POINTING.test(wish.thing) && !/^again$/i.test(wish.thing)) ||
  (wish.event !== undefined && !wish.time);

/** What the patterns have read holds, unless another reading is so many times as likely. */
const FAR_LIKELIER = 6;

/** Whether what is known is nearly as likely as the likeliest reading, or has a time that no reading can tell. */
function isAsLikely([known, ...others]: readonly Wish[], readings: readonly ReadTodo[]): boolean {
  if (!known || others.length > 0) return false;
  const [name, moment] = [lettersOf(known.thing), momentOf(known)];
  const timed = readings.filter(({ tasks: [task, ...more] }) => task && more.length === 0 && momentOf(task) === moment);
  // "Wake up the son, Friday 5:45" still holds a part of its time.
  const words = saidWords(known.thing);
  const isCut = [words[0], words.at(-1)].some((word) => word !== undefined && isTimeWord(word));
  if (isCut && !known.time && readings[0]?.time) return false;
  if (timed.length === 0) return known.time !== undefined && !isCut && readings.every(({ tasks }) => tasks.length === 1);
  return timed.some(({ thing, likely }) => lettersOf(thing) === name && likely * FAR_LIKELIER >= (readings[0]?.likely ?? 0));
}

/** "An hour before Friday at 3": what counts from another time is read as a whole by patterns, and only in parts by what is learned. */
const COUNTED = /\b(?:minutes?|hours?|days?|weeks?) before (?=.*\d)/i;
const countedTime = ([{ time = '' } = {}, ...others]: readonly Partial<Wish>[]): string | undefined =>
  others.length === 0 && COUNTED.test(time) && readMoment(time, 0, 'UTC') ? time : undefined;

/** What a text wants done: as it was learned, where that is likely, else as the patterns have read it. */
export async function withLearned(
  known: readonly Wish[],
  asked: string,
  reader: Pick<LanguageReader, 'read'>,
  weights?: Weights,
): Promise<readonly Wish[]> {
  // "Every other Friday by 3, next one's the 22nd": when it begins stands apart, and would be taken for a part of the name.
  const isRepeated = readRepeat(asked) !== undefined;
  const text = isRepeated ? withoutFirstDay(asked) : asked;
  if (text.length > LONGEST || known.some((wish) => isSettled(wish, text))) return known;
  const [words = []] = await reader.read([text]);
  const readings = isEnglish(words) ? readNewTodos(text, words, weights, isRepeated ? firstDayIn(asked) : undefined) : [];
  const [likeliest] = readings;
  // A longer name is no better where both agree on the shorter one.
  const isAgreed = likeliest?.tasks.length === 1 && known.length === 1 && lettersOf(known[0]?.thing ?? '') === lettersOf(likeliest.thing);
  const best = isAgreed ? { todo: likeliest, likely: likeliest.likely } : bestOf(readings);
  if (!best || best.likely < LEAST_LIKELY || isAsLikely(known, readings)) return known;
  const { tasks, start } = best.todo;
  // "Remind me to call Anna, and put milk on my list": who orders each by itself gets each.
  if (known.length > tasks.length) return known;
  const [{ thing: name = '', time: when = undefined } = {}] = tasks;
  const [own, whole] = [lettersOf(name), lettersOf(text)];
  // A whole message is as good a name as nearly all of it.
  if (tasks.length === 1 && !when && whole.startsWith(own) && own.length > whole.length * NEARLY_ALL) return known;
  const isRead = tasks.every(({ thing, time, repeat }) => thing && (!time || repeat || readMoment(time, 0, 'UTC')));
  if (!isRead || NEGATED.test(text.slice(0, start))) return known;
  const told = toldBefore(text.slice(0, start));
  const counted = tasks.length === 1 ? countedTime(known) : undefined;
  return tasks.map((task) => ({
    isReminder: known[0]?.isReminder ?? task.time !== undefined,
    isPlan: known[0]?.isPlan ?? task.repeat !== undefined,
    told: known[0]?.told ?? told,
    ...task,
    ...(counted && { time: counted }),
  }));
}

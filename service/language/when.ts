import { CLOCK, CLOCK_HOUR, type Clock, readClock, SURE_CLOCK } from './clock-words.ts';
import {
  anyOf,
  GERMAN_MONTHS,
  GERMAN_NUMBERS,
  GERMAN_WEEKDAYS,
  MONTHS,
  NUMBERS,
  numbered,
  ORDINALS,
  TOMORROW,
  WEEKDAYS,
} from './date-words.ts';
import { dayOf, fromWall, toWall } from './wall-clock.ts';

/** Reads when something is to happen, as people write it: "next Friday at half past nine", "in 20 minutes", "am 3. Mai um 10 Uhr". */

export interface When {
  readonly at: number;
  /** The text without the words that say when. */
  readonly rest: string;
  /** Whether the words name a day, and a time of the day. What they leave open was guessed. */
  readonly hasDay: boolean;
  readonly hasClock: boolean;
}

const MINUTE = 60;
const HOUR = 60 * MINUTE;

const byWord = (groups: Record<number, string>): Record<string, number> =>
  Object.fromEntries(Object.entries(groups).flatMap(([value, words]) => words.split('|').map((word) => [word, Number(value)])));
const anyWord = (words: Readonly<Record<string, number>>) => anyOf(Object.keys(words));

/** How many hours or days somebody counts. */
export const COUNTS: Readonly<Record<string, number>> = {
  ...numbered(NUMBERS),
  ...numbered(GERMAN_NUMBERS),
  ...byWord({
    0.25: 'a quarter of an|quarter of an|einer viertel',
    0.5: 'half an|half a|einer halben',
    0.75: 'three quarters of an',
    1: 'an|a|ein|eine|einen|einer|einem',
    2: 'a couple of',
    15: 'fifteen|fünfzehn',
    20: 'twenty|zwanzig',
    25: 'twenty-five',
    30: 'thirty|dreißig',
    40: 'forty|vierzig',
    45: 'forty-five|fünfundvierzig',
    50: 'fifty|fünfzig',
    90: 'ninety|neunzig',
  }),
};
const ORDINAL_WORDS: Readonly<Record<string, number>> = { ...numbered(ORDINALS), ersten: 1 };
const WEEKDAY_WORDS: Readonly<Record<string, number>> = {
  ...numbered(WEEKDAYS, 0),
  ...numbered(GERMAN_WEEKDAYS, 0),
  ...{ mon: 1, tue: 2, tues: 2, thu: 4, thurs: 4, fri: 5, sonnabend: 6 },
};
const MONTH_WORDS: Readonly<Record<string, number>> = {
  ...numbered(MONTHS),
  ...numbered(GERMAN_MONTHS),
  ...{ jan: 1, feb: 2, mar: 3, apr: 4, jun: 6, jul: 7, aug: 8, sept: 9, sep: 9, oct: 10, okt: 10, nov: 11, dec: 12, dez: 12 },
};
/** The hour that is meant where only a part of the day is named. */
const PARTS_OF_DAY = byWord({ 9: 'morning|früh|vormittag', 15: 'afternoon|nachmittag', 19: 'evening|eve|abend', 20: 'night|nacht' });

const numberOf = (text = '') => COUNTS[text.toLowerCase()] ?? ORDINAL_WORDS[text.toLowerCase()] ?? Number(text.replace(',', '.'));

const NUMBER = `\\d+(?:[.,]\\d+)?|${anyWord(COUNTS)}`;
const PART = `(?:,? (?:(?<within>in the )|am |at )?(?:early |late |mid-?)?(?<part>${anyWord(PARTS_OF_DAY)})s?)?`;

type Groups = Record<string, string | undefined>;
/** A pattern with its reader, which answers nothing where the words only look like it. */
type Phrase<T> = readonly [pattern: RegExp, read: (groups: Groups, today: Date) => T | undefined];

/** A phrase as whole words, with the small word that leads to it. */
const phrase = (pattern: string, lead = 'on|by|until|for|(?<!\\d ?)am|bis|ab|für') =>
  new RegExp(`(?<![\\p{L}\\p{N}./:-])(?:(?:${lead}) )?(?:${pattern})(?![\\p{L}\\p{N}]|['’]s|-\\p{L})`, 'giu');

/** The next such date, unless the year is named. */
function dateOf(today: Date, month: number, day: number, year?: string): Date | undefined {
  const inYear = (each: number) => new Date(Date.UTC(each, month - 1, day));
  const named = year ? Number(year.padStart(4, '20')) : undefined;
  const thisYear = inYear(named ?? today.getUTCFullYear());
  const date = named === undefined && thisYear < today ? inYear(today.getUTCFullYear() + 1) : thisYear;
  return date.getUTCMonth() === month - 1 && date.getUTCDate() === day ? date : undefined;
}

/** Whether a word names a month or a day of the week. */
export const isDateWord = (word: string): boolean => word.toLowerCase() in MONTH_WORDS || word.toLowerCase() in WEEKDAY_WORDS;

const monthOf = (text = '') => MONTH_WORDS[text.toLowerCase()] ?? Number(text);

const isWeekday = ({ day = '' }: Groups) => day.toLowerCase() in WEEKDAY_WORDS;

function weekday({ which = '', day = '' }: Groups, today: Date): Date {
  const ahead = ((WEEKDAY_WORDS[day.toLowerCase()] ?? 0) - today.getUTCDay() + 7) % 7;
  const isNextWeek = /^(?:next|nächste)/i.test(which);
  // The week begins on Monday: on a Wednesday, "next Friday" isn't the one in two days.
  const isThisWeek = ahead < 7 - ((today.getUTCDay() + 6) % 7);
  return dayOf(today, isNextWeek && isThisWeek ? ahead + 7 : ahead);
}

/** The next such day: "the 23rd". */
function dayOfMonth({ day, word }: Groups, today: Date): Date | undefined {
  const number = numberOf(day ?? word);
  const inMonth = (later: number) => new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + later, number));
  return [0, 1, 2].map(inMonth).find((date) => date >= today && date.getUTCDate() === number);
}

/** "The third Thursday of February" */
function weekdayOfMonth({ place = '', day = '', which = '', month }: Groups, today: Date): Date | undefined {
  const at = month ? monthOf(month) - 1 : today.getUTCMonth() + (which.toLowerCase() === 'next' ? 1 : 0);
  const inYear = (later: number): Date => {
    const isLast = place.toLowerCase() === 'last';
    const [year, number] = [today.getUTCFullYear() + later, WEEKDAY_WORDS[day.toLowerCase()] ?? 0];
    const first = new Date(Date.UTC(year, isLast ? at + 1 : at, 1));
    return dayOf(first, ((number - first.getUTCDay() + 7) % 7) + 7 * (isLast ? -1 : numberOf(place) - 1));
  };
  const date = inYear(0);
  if (date >= today) return date;
  // "The first Monday of this month", once it is over, is meant of what comes every month.
  return month ? inYear(1) : weekdayOfMonth({ place, day, which: 'next' }, today);
}

/** "Monday, 25 January": the date says which one. */
const NAMED = `(?:(?:${anyWord(WEEKDAY_WORDS)}),? )?`;
const DAYS: readonly Phrase<Date>[] = [
  [phrase(`(?:(?:the )?day after tomorrow|übermorgen)${PART}`), (_, today) => dayOf(today, 2)],
  [phrase(`(?:${TOMORROW}|morgen)${PART}`), (_, today) => dayOf(today, 1)],
  [phrase(`(?:today|heute|this(?= (?:morning|afternoon|evening)))${PART}`), (_, today) => dayOf(today)],
  [phrase(`to(?<part>night)`), (_, today) => dayOf(today)],
  [phrase(`(?:(?:the )?(?<which>next|this|coming|nächsten?|kommenden) )?(?<day>${anyWord(WEEKDAY_WORDS)})${PART}`), weekday],
  [phrase(`(?<day>${anyWord(WEEKDAY_WORDS)}) (?:of )?next week`), ({ day }, today) => weekday({ which: 'next', day }, today)],
  [phrase(`next week,? (?:on )?(?<day>${anyWord(WEEKDAY_WORDS)})${PART}`), ({ day }, today) => weekday({ which: 'next', day }, today)],
  // "A week today", "a week on Friday"
  [phrase('(?:a|one) week (?:from )?(?:today|now)'), (_, today) => dayOf(today, 7)],
  [phrase(`a week (?:from |on )?(?<day>${anyWord(WEEKDAY_WORDS)})`), ({ day }, today) => dayOf(weekday({ day }, today), 7)],
  [phrase(`(?:the )?(?<day>${anyWord(WEEKDAY_WORDS)}) after next`), ({ day }, today) => dayOf(weekday({ day }, today), 7)],
  [
    phrase(`(?<count>${NUMBER}) weeks (?:from |on )(?<day>${anyWord(WEEKDAY_WORDS)})`),
    ({ count, day }, today) => dayOf(weekday({ day }, today), 7 * numberOf(count)),
  ],
  // "In two weeks on Monday" is the Monday of that week.
  [
    phrase(`in (?<count>${NUMBER}) weeks,? on (?<day>${anyWord(WEEKDAY_WORDS)})`),
    ({ count, day = '' }, today) =>
      dayOf(today, 7 * numberOf(count) + (((WEEKDAY_WORDS[day.toLowerCase()] ?? 0) + 6) % 7) - ((today.getUTCDay() + 6) % 7)),
  ],
  [
    phrase(
      `(?:the )?(?<place>first|second|third|fourth|last) (?<day>${anyWord(WEEKDAY_WORDS)}) (?:of|in) (?:(?<which>this|next) month|(?<month>${anyWord(MONTH_WORDS)}))`,
    ),
    weekdayOfMonth,
  ],
  // "Tuesday week"
  [phrase(`(?<day>${anyWord(WEEKDAY_WORDS)}) week`), ({ day }, today) => dayOf(weekday({ day }, today), 7)],
  [phrase('(?:this|next|(?:at|on|over) the) weekend'), (_, today) => dayOf(today, (6 - today.getUTCDay() + 7) % 7)],
  [phrase('(?:at )?(?:the )?end of next week'), (_, today) => weekday({ which: 'next', day: 'friday' }, today)],
  [
    phrase('(?:(?:at )?(?:the )?(?:start|beginning) of |early )?next week|(?:right |straight )?after the weekend|nächste woche'),
    (_, today) => dayOf(today, 7 - ((today.getUTCDay() + 6) % 7)),
  ],
  [phrase('(?:at )?(?:the )?end of (?:the|this) week|before the weekend'), (_, today) => dayOf(today, (5 - today.getUTCDay() + 7) % 7)],
  [
    phrase('(?:at )?(?:the )?(?:end|last day) of (?:the|this) month'),
    (_, today) => new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + 1, 0)),
  ],
  [
    phrase(`(?:at )?(?:the )?(?<side>end|last day|beginning|start) of (?<month>${anyWord(MONTH_WORDS)})`),
    ({ side, month }, today) => {
      const first = dateOf(today, monthOf(month), 1);
      if (/^[bs]/i.test(side ?? '')) return first;
      const last = (year: number) => new Date(Date.UTC(year, monthOf(month), 0));
      return last(today.getUTCFullYear()) < today ? last(today.getUTCFullYear() + 1) : last(today.getUTCFullYear());
    },
  ],
  [
    phrase(`(?:the )?(?<day>\\d{1,2}|${anyOf(ORDINALS)})(?:st|nd|rd|th)? of next month`),
    ({ day }, today) => {
      const month = new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + 1, 1));
      return dateOf(month, month.getUTCMonth() + 1, numberOf(day));
    },
  ],
  [phrase('next month|nächsten monat'), (_, today) => new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + 1, 1))],
  [
    phrase(
      `${NAMED}(?:the )?(?<day>\\d{1,2}|${anyOf(ORDINALS)}|ersten)(?:st|nd|rd|th|\\.)?(?: of)? (?<month>${anyWord(MONTH_WORDS)})(?:,? (?<year>\\d{4}))?${PART}`,
    ),
    ({ month, day, year }, today) => dateOf(today, monthOf(month), numberOf(day), year),
  ],
  [
    phrase(
      `${NAMED}(?<month>${anyWord(MONTH_WORDS)}) (?:the )?(?<day>\\d{1,2}(?![:.]\\d)|${anyOf(ORDINALS)})(?:st|nd|rd|th)?(?:,? (?<year>\\d{4}))?${PART}`,
    ),
    ({ month, day, year }, today) => dateOf(today, monthOf(month), numberOf(day), year),
  ],
  [
    phrase('(?<year>\\d{4})-(?<month>\\d{2})-(?<day>\\d{2})'),
    ({ month, day, year }, today) => dateOf(today, Number(month), Number(day), year),
  ],
  [
    phrase('(?<day>\\d{1,2})\\.(?<month>\\d{1,2})\\.(?<year>\\d{4}|\\d{2})?'),
    ({ month, day, year }, today) => dateOf(today, Number(month), Number(day), year),
  ],
  [
    phrase('(?<month>\\d{1,2})/(?<day>\\d{1,2})(?:/(?<year>\\d{4}|\\d{2}))?'),
    ({ month, day, year }, today) =>
      Number(month) > 12 ? dateOf(today, Number(day), Number(month), year) : dateOf(today, Number(month), Number(day), year),
  ],
  [
    // "The second one" is no day.
    phrase(
      `(?:${NAMED}the |(?:${anyWord(WEEKDAY_WORDS)}),? )(?:(?<day>\\d{1,2})(?:st|nd|rd|th)|(?<word>${anyOf(ORDINALS)})(?=\\s*(?:$|[,.;!]|(?:at|in the|to) )))`,
    ),
    dayOfMonth,
  ],
  // "Saturday the twenty-third we play"
  [phrase(`${anyWord(WEEKDAY_WORDS)},? the (?<word>${anyOf(ORDINALS)})`), dayOfMonth],
];

const IS_SURE = new RegExp(`^${SURE_CLOCK}$`, 'iu');
const LEAD = '(?:(?<lead>at|by|before|around|um|gegen|@) ?)?';
const clockIn = ({ lead, clock = '', within }: Groups): Clock | undefined =>
  lead || within || IS_SURE.test(clock) ? readClock(clock) : undefined;

const CLOCKS: readonly Phrase<Clock>[] = [
  [phrase(`${LEAD}(?<clock>${CLOCK})(?: (?:or so|sharp|on the dot))?${PART}`, 'on|until|for|am|bis|ab|für'), clockIn],
  [phrase(`in the (?<part>${anyWord(PARTS_OF_DAY)}),? (?<lead>at) (?<clock>${CLOCK})`), clockIn],
  [
    phrase(`in the (?<part>${anyWord(PARTS_OF_DAY)})`),
    ({ part = '' }) => ({ minutes: (PARTS_OF_DAY[part.toLowerCase()] ?? 0) * 60, isVague: false }),
  ],
];

/** Words before a phrase that make it a part of the thing itself: "the tickets for Friday". */
const BELONGS = /(?:^|\s)(?:from|of|since|about|the|my|our|your|his|her|their|black|good|vom|seit)\s+$/iu;
/** "Clear the sofa for her on Friday" */
const OBJECT = /\bher\s+$/i;
/** "Tomorrow's 10 o'clock" is a meeting, but "it's 10 o'clock" a time. */
const OWNED = /(?<!\b(?:it|that|let|there|s?he|what|who))['’]s\s+$/iu;

/** A longer text was pasted. None of the dates in it says when, and to read them all would hold up the service. */
const LONGEST_READ = 2000;

interface Found<T> {
  readonly value: T;
  readonly groups: Groups;
  /** The text without it. */
  readonly rest: string;
  readonly index: number;
  readonly end: number;
}

/** All phrases of a text, in their order. */
function findAll<T>(text: string, phrases: readonly Phrase<T>[], today: Date): Found<T>[] {
  if (text.length > LONGEST_READ) return [];
  const found = phrases.flatMap(([pattern, read]) =>
    [...text.matchAll(pattern)].flatMap(({ 0: match, index, groups = {} }) => {
      const before = text.slice(0, index);
      const belongs =
        before.trim() !== '' &&
        ((BELONGS.test(before) && !(OBJECT.test(before) && /^(?:(?:on|by|at|until) |to(?:day|morrow|night)\b)/i.test(match))) ||
          /^(?:for|für)\s/i.test(match) ||
          (OWNED.test(before) && /^\d/.test(match)));
      const value = belongs ? undefined : read(groups, today);
      if (value === undefined) return [];
      const rest = `${before.trimEnd()} ${text.slice(index + match.length).trimStart()}`.trim();
      return [{ value, groups, rest, index, end: index + match.length }];
    }),
  );
  // Of phrases within each other, the longest counts.
  const whole = found.filter(
    (each) =>
      !found.some(
        (other) => other !== each && other.index <= each.index && other.end >= each.end && other.end - other.index > each.end - each.index,
      ),
  );
  return whole.toSorted((a, b) => a.index - b.index);
}

/** Takes one phrase out of a text: the one that it begins with, else the last one. */
function take<T>(text: string, phrases: readonly Phrase<T>[], today: Date): Found<T> | undefined {
  const found = findAll(text, phrases, today);
  return found[0]?.index === 0 ? found[0] : found.at(-1);
}

/** Where something else begins that has a day of its own: "write it tomorrow and send it on Friday". */
function endOfFirst(text: string, today: Date): number | undefined {
  const days = findAll(text, DAYS, today);
  const ends = days.slice(1).flatMap(({ index }, place) => {
    const end = days[place]?.end ?? 0;
    // "On Monday and Tuesday" is about one thing.
    const next = text.slice(end, index).search(/\s(?:and|und)\s+\S/i);
    return next < 0 ? [] : [end + next];
  });
  return ends[0];
}

/** How many seconds, days and months a unit has, by how it begins. */
const UNITS: Readonly<Record<string, readonly [seconds: number, days: number, months: number]>> = {
  ...{ mon: [0, 0, 1], m: [MINUTE, 0, 0], st: [HOUR, 0, 0], se: [1, 0, 0], h: [HOUR, 0, 0] },
  ...{ d: [0, 1, 0], t: [0, 1, 0], w: [0, 7, 0], y: [0, 0, 12], j: [0, 0, 12] },
};
export const unitOf = (unit: string) =>
  Object.entries(UNITS).find(([start]) => unit.toLowerCase().startsWith(start))?.[1] ?? ([0, 0, 0] as const);
const UNIT =
  'seconds?|secs?|sekunden?|minutes?|mins?|minuten?|hours?|hrs?|h|stunden?|days?|tag(?:en?)?|weeks?|wochen?|months?|monat(?:en?)?|years?|jahr(?:en?)?';
const DISTANCE: readonly Phrase<Groups>[] = [
  [
    phrase(
      `(?:in|after) (?:about )?(?<count>${NUMBER}) ?(?<unit>${UNIT})(?<half> and a half)?(?: (?:and |und )?(?<more>${NUMBER}) (?:minutes?|mins?|minuten))?(?!,? on ${anyWord(WEEKDAY_WORDS)})`,
    ),
    (groups) => groups,
  ],
];

/** What lies so far ahead: minutes and hours to the second, days at the same time of the day. */
function ahead({ count, unit = '', half, more }: Groups, wall: Date): { wall: Date; isDay: boolean } {
  const number = numberOf(count) + (half ? 0.5 : 0);
  const [seconds, days, months] = unitOf(unit);
  const date = new Date(wall.getTime() + (number * seconds + (more ? numberOf(more) * MINUTE : 0)) * 1000);
  date.setUTCDate(date.getUTCDate() + Math.round(number * days));
  date.setUTCMonth(date.getUTCMonth() + Math.round(number * months));
  return { wall: date, isDay: seconds === 0 };
}

const NOON = 12 * 60;
/** "At three" is hardly ever in the night. */
const EARLIEST_HOUR = 7;
/** When something is due of which only the day is named. */
export const MORNING = 9 * 60;
export const EVENING = 18 * 60;

/** Minutes since midnight, where a part of the day or the present time tells which half of the day is meant. */
function settle({ minutes, isVague }: Clock, part: string | undefined, passed: number): number {
  // "At 3 tonight" is after midnight.
  const isPastMidnight = part?.toLowerCase() === 'night' && (minutes < EARLIEST_HOUR * 60 - 60 || (isVague && minutes === NOON));
  if (isPastMidnight && (passed < 0 || passed >= minutes)) return minutes + (minutes === NOON ? NOON : 2 * NOON);
  if (!isVague || minutes >= NOON + 60) return minutes;
  const hour = part && PARTS_OF_DAY[part.toLowerCase()];
  if (hour) return minutes < NOON && hour * 60 > NOON ? minutes + NOON : minutes;
  if (minutes >= NOON) return minutes;
  return minutes < EARLIEST_HOUR * 60 || minutes <= passed ? minutes + NOON : minutes;
}

/** What people often have to do, and what nobody counts: "Friday 9 call Anna", but "Friday 9 guests". */
const DEEDS =
  'call|ring|phone|talk|speak|meet|ask|tell|send|write|pick|fetch|collect|bring|take|get|buy|pay|book|go|check|clean|charge|feed|walk|wash|put|pack|print|order|check|study|finish|start|leave|remind me';
/** Beside a day, a number is a time where it counts nothing: "tomorrow 12.30", "Friday 9 to call Anna". */
const BESIDE_DAY = new RegExp(
  `^,? (?=${CLOCK_HOUR}(?:\\.\\d{2}| ?h|-?ish)(?![\\p{L}\\p{N}])|${CLOCK}(?:\\s*(?:$|[,.;:!?])| (?:to|in the|at|please|i|we|${DEEDS})(?!\\p{L})))`,
  'iu',
);

const withClock = (text: string, { index, end }: Found<unknown>): string =>
  `${text.slice(0, index).trimEnd()} ${text.slice(end).replace(BESIDE_DAY, 'at ').trimStart()}`.trim();

/** Whether only blanks lie between two phrases. */
const touch = (text: string, one: { index: number; end: number }, other: { index: number; end: number }) =>
  text.slice(Math.min(one.end, other.end), Math.max(one.index, other.index)).trim() === '';

/** The time on a day. "On Sunday to clean up, as Anna comes on Monday at eleven": that one belongs to another day. */
function clockOf(text: string, day: Found<Date>, today: Date): Found<Clock> | undefined {
  const rest = withClock(text, day);
  const place = text.slice(0, day.index).trimEnd().length;
  const others = findAll(rest, DAYS, today);
  const isOwn = (clock: Found<Clock>) =>
    touch(rest, clock, { index: place, end: place }) || !others.some((other) => touch(rest, clock, other));
  const clocks = findAll(rest, CLOCKS, today).filter(isOwn);
  return clocks[0]?.index === 0 ? clocks[0] : clocks.at(-1);
}

/** Nothing where the text doesn't say when. What it says may have passed. Of what repeats, "at 9" is always the morning. */
export function readWhen(text: string, now: number, timeZone: string, isRepeated = false): When | undefined {
  const wall = toWall(now, timeZone);
  const today = dayOf(wall);
  const end = endOfFirst(text, today);
  if (end !== undefined) {
    const first = readWhen(text.slice(0, end), now, timeZone, isRepeated);
    return first && { ...first, rest: first.rest + text.slice(end) };
  }
  const distance = take(text, DISTANCE, today);
  const reached = distance && ahead(distance.value, wall);
  if (distance && reached && !reached.isDay) {
    return { at: now + (reached.wall.getTime() - wall.getTime()) / 1000, rest: distance.rest, hasDay: true, hasClock: true };
  }
  const day = distance && reached ? { ...distance, value: dayOf(reached.wall) } : take(text, DAYS, today);
  const clock = day ? clockOf(text, day, today) : take(text, CLOCKS, today);
  if (!day && !clock) return undefined;

  // Who means today says so: "by Friday", said on a Friday, leaves a week.
  const isNextWeek = day !== undefined && isWeekday(day.groups) && !day.groups.which && !day.groups.part && !clock;
  const date = isNextWeek && day.value.getTime() === today.getTime() ? dayOf(today, 7) : (day?.value ?? today);
  const present = (wall.getTime() - today.getTime()) / 1000 / MINUTE;
  const passed = date.getTime() === today.getTime() ? present : -1;
  const part = clock?.groups.part ?? day?.groups.part;
  let minutes: number;
  if (clock) minutes = settle(clock.value, part, isRepeated ? -1 : passed);
  else if (reached) minutes = present;
  else if (part) minutes = (PARTS_OF_DAY[part.toLowerCase()] ?? 0) * 60;
  else minutes = passed < MORNING ? MORNING : Math.max(EVENING, Math.ceil((passed + 30) / 60) * 60);
  const next = minutes > passed ? 0 : !day ? 1 : isWeekday(day.groups) ? 7 : 0;
  const at = fromWall(new Date(dayOf(date, next).getTime() + minutes * MINUTE * 1000), timeZone);
  return { at, rest: clock?.rest ?? day?.rest ?? text, hasDay: day !== undefined, hasClock: Boolean(clock ?? part) };
}

export interface Period {
  readonly from: number;
  readonly to: number;
  /** The text without the words that name it. */
  readonly rest: string;
}

const WEEK = /\b(?:in )?(?<which>this|next|diese|nächste) (?:week|woche)\b/iu;

/** The day or the week that a question is about. */
export function readPeriod(text: string, now: number, timeZone: string): Period | undefined {
  const today = dayOf(toWall(now, timeZone));
  const period = (first: Date, days: number, rest: string) => ({
    from: fromWall(first, timeZone),
    to: fromWall(dayOf(first, days), timeZone),
    rest,
  });
  const week = WEEK.exec(text);
  if (week) {
    const restOfWeek = 7 - ((today.getUTCDay() + 6) % 7);
    const rest = text.replace(WEEK, '');
    return /^n/i.test(week.groups?.which ?? '') ? period(dayOf(today, restOfWeek), 7, rest) : period(today, restOfWeek, rest);
  }
  const day = take(text, DAYS, today);
  return day && period(day.value, /\bweekend\b/i.test(text) && !day.rest.includes('weekend') ? 2 : 1, day.rest);
}

import type { Recurrence } from '../todos/recurrence.ts';
import { CLOCK } from './clock-words.ts';
import { anyOf, GERMAN_MONTHS, GERMAN_WEEKDAYS, MONTHS, NUMBER, ORDINALS, WEEKDAY, WEEKDAYS } from './date-words.ts';
import { anyPhrase } from './phrases.ts';
import { fromWall, toWall } from './wall-clock.ts';
import { COUNTS, readWhen, unitOf, type When } from './when.ts';

/** Times that are counted from others ("two weeks before 12 May"), and those that come again ("every Monday"). */

/** "Two", "half an", "the" */
export const COUNT = `\\d{1,3}|the|${anyOf(Object.keys(COUNTS))}`;
const UNIT = 'minutes?|mins?|minuten?|hours?|hrs?|h|stunden?|days?|tage?|weeks?|wochen?|months?|monate?|years?|jahre?';
/** "Two days before", "on the Friday before" */
const BESIDE = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:on (?=the ))?(?<count>${COUNT}) (?<unit>${UNIT}|${WEEKDAY}) (?<side>before|after|vor|nach) (?=\\S)`,
  'iu',
);
const LATER = new RegExp(
  `(?:\\b(?:by|for|um) )?(?<![\\p{L}\\p{N}])(?<count>${COUNT}|another)(?: |(?<=\\d))(?:more )?(?<unit>${UNIT})(?: (?<side>later|earlier|forward|back|ahead|sooner|später|früher))?(?![\\p{L}\\p{N}])`,
  'iu',
);

const countOf = (text: string) => COUNTS[text.toLowerCase()] ?? (Number(text) || 1);

/** The same time of the day, so many days, months or years away; minutes and hours to the second. */
function shifted(at: number, count: number, unit: string, timeZone: string): number {
  const [seconds, days, months] = unitOf(unit);
  if (seconds > 0) return at + count * seconds;
  const wall = toWall(at, timeZone);
  const weekday = WEEKDAYS.indexOf(unit.toLowerCase());
  if (weekday >= 0) {
    // On a Friday, "the Friday before" is a week ago.
    const away = ((weekday - wall.getUTCDay()) * Math.sign(count) + 7) % 7 || 7;
    wall.setUTCDate(wall.getUTCDate() + away * Math.sign(count));
    return fromWall(wall, timeZone);
  }
  wall.setUTCDate(wall.getUTCDate() + count * days);
  wall.setUTCMonth(wall.getUTCMonth() + count * months);
  return fromWall(wall, timeZone);
}

const OCCASIONS = anyPhrase(
  `wedding, party, birthday, anniversary, christening, trip, holiday, holidays, vacation, conference, fair, festival, concert, race, marathon, regatta, reunion, offsite,
  match, tournament, exam, exams, course, camp, visit`,
);
/** "Ask Olga about the regatta in May": that is when it is, and not when to ask. But "remind me about the roses in May" is then. */
const IN_MONTH = new RegExp(
  `\\b(?:(?<!(?<!\\bme)(?<=\\p{L}) about (?:\\S+ ){1,4}|\\b${OCCASIONS}(?: to \\S+)? )(?<!${WEEKDAY} )in|until|till|by|on|im|bis) (?=${anyOf([...MONTHS, ...GERMAN_MONTHS])}(?! \\d|\\p{L}))`,
  'iu',
);

const FIRST = 'on 1 ';

/** Like `readWhen`, and knows "two days before Friday" and "in March". */
export function readMoment(asked: string, now: number, timeZone: string, isRepeated = false): When | undefined {
  const lead = IN_MONTH.exec(asked)?.[0] ?? '';
  const text = asked.replace(IN_MONTH, FIRST);
  const beside = BESIDE.exec(text);
  if (!beside?.groups) {
    const when = readWhen(text, now, timeZone, isRepeated);
    // "Tomorrow book the hut in April" has another time.
    return when && lead ? { ...when, rest: when.rest.replace(FIRST, lead) } : when;
  }
  const { count = '', unit = '', side = '' } = beside.groups;
  const after = text.slice(beside.index + beside[0].length);
  // "Two weeks before the party" names no day, whatever day comes later in the sentence; but "before 11" is a time.
  const from = [after, `at ${after}`]
    .map((time) => ({ first: time.split(' ', 1)[0], when: readWhen(time, now, timeZone) }))
    .find(({ first, when }) => when && when.rest.split(' ', 1)[0] !== first)?.when;
  if (!from) return undefined;
  const direction = /^(?:before|vor)$/i.test(side) ? -1 : 1;
  return {
    ...from,
    at: shifted(from.at, direction * countOf(count), unit, timeZone),
    rest: `${text.slice(0, beside.index)}${from.rest}`.trim(),
  };
}

const BARE_CLOCK = new RegExp(
  `\\b(?:to|until|till|for|it|that|on) (?=${CLOCK}(?: instead| then)?(?: (?:today|tomorrow|this|in the) ?\\p{L}*)*[\\s.!]*$)`,
  'iu',
);

/** "Make it ten" means a time of the day. */
export const withClock = (text: string): string => text.replace(BARE_CLOCK, 'at ');

const EARLIER: readonly string[] = ['earlier', 'sooner', 'früher', 'forward', 'ahead'];

/** "By two days", "an hour later": how far something moves from where it is. */
export function readShift(text: string, from: number, timeZone: string): number | undefined {
  const { count = '', unit = '', side = '' } = LATER.exec(text)?.groups ?? {};
  // "The end of the month" is no month from now.
  if (!unit || (count.toLowerCase() === 'the' && !side)) return undefined;
  const isEarlier = EARLIER.includes(side.toLowerCase()) || /\bbring\b/i.test(text);
  return shifted(from, (isEarlier ? -1 : 1) * countOf(count), unit, timeZone);
}

const DAYS = `${WEEKDAY}s?|${anyOf(GERMAN_WEEKDAYS)}`;
const PLURAL_WEEKDAY = new RegExp(`\\b(${WEEKDAY})s\\b`, 'i');
const EVERY = '(?:every|each|jede[ns]?)';
const WORKDAY = '(?:weekday|work(?:ing)? ?day|business day)';
const DATE = '\\d{1,2}(?:st|nd|rd|th)';
const PART = '(?=morning|afternoon|evening|night)';
/** "Daily", "every week": by the first letter of the unit. */
const BY_UNIT: Readonly<Record<string, Recurrence>> = {
  ...{ d: 'daily', t: 'daily', w: 'weekly', m: 'monthly', y: 'yearly', a: 'yearly', j: 'yearly' },
};
/** What names a first time keeps it: "every Monday" begins on Monday. Without a recurrence, a to-do can't repeat so. */
const REPEATS: readonly (readonly [pattern: RegExp, recurrence: Recurrence | 'by unit' | undefined, first: string])[] = [
  [new RegExp(`\\b(?:on )?(?:${EVERY} )?${WORKDAY} ${PART}`, 'i'), 'weekdays', 'in the '],
  // "Mondays to Fridays", "every day from Monday to Friday", "Monday to Friday at 9"
  [
    new RegExp(
      `\\b(?:on )?(?:${EVERY} (?:single )?${WORKDAY}|weekdays|(?<=on )${WORKDAY}s)\\b|\\b(?:(?:on |from )?mondays|${EVERY} (?:day,? )?(?:from )?monday|(?:from )?monday(?=\\W+\\w* ?friday (?:at|in))) ?(?:to|till|until|through|-|–) ?fridays?\\b`,
      'i',
    ),
    'weekdays',
    '',
  ],
  // "Every second Sunday", "twice a week", "every first Monday of the month"
  [
    new RegExp(
      `\\b(?:on )?(?:${EVERY}|the) (?:first|second|third|fourth|last) (?:${DAYS}) (?:of|in) (?:the|a|${EVERY}) month\\b|\\b${EVERY} (?:other|second|third|few|hour|half|quarter|\\d+|${NUMBER})(?: (?:${UNIT}|${DAYS}))?\\b|\\b(?:twice|\\w+ times) (?:a|per) (?:day|week|month|year)\\b|\\b(?:on )?weekends\\b|\\bbiweekly\\b`,
      'i',
    ),
    undefined,
    '',
  ],
  // "On the 1st and the 15th of every month", "on Mondays and Thursdays"
  [new RegExp(`\\b(?:on )?the (${DATE}) and (?:on )?(?:the )?${DATE} of (?:${EVERY}|the) month\\b`, 'i'), undefined, 'on the $1'],
  [new RegExp(`\\b(?:on |every )(${WEEKDAY})s?(?:,? and |, )${WEEKDAY}s?\\b`, 'i'), undefined, 'on $1'],
  [new RegExp(`\\b(?:on )?${EVERY} (?=${DAYS})`, 'i'), 'weekly', 'on '],
  [new RegExp(`\\b(?:at |on )?${EVERY} weekend\\b`, 'i'), 'weekly', 'on saturday'],
  // "On Fridays at 10 change the menu, every week"
  [new RegExp(`\\bon (${WEEKDAY})s\\b(?:(.*?),? every week\\b)?`, 'i'), 'weekly', 'on $1$2'],
  [new RegExp(`\\b(?:in the |on )?${EVERY} ${PART}`, 'i'), 'daily', 'in the '],
  [new RegExp(`\\b(?:on )?(?:the )?(?:last day|end) of ${EVERY} month\\b`, 'i'), 'monthly', 'at the end of the month'],
  // "On the 5th of every month", "every first of the month", "every 15th"
  [
    new RegExp(
      `\\b(?:on )?(?:the |${EVERY} )?(?:(?:(${DATE}|\\d{1,2}|${anyOf(ORDINALS)}) (?:day )?(?:of|in) (?:${EVERY}|the|a) month\\b)|(?<=${EVERY} )(${DATE})(?= (?!(?:and|${DAYS}|${UNIT})\\b)|[\\s,.]*$))`,
      'i',
    ),
    'monthly',
    'on the $1$2',
  ],
  [
    new RegExp(
      `\\b(?:(?:once (?:in )?a|${EVERY}) (?:single )?(?<unit>day|week|month|year|tag|woche|monat|jahr)|(?<adverb>daily|weekly|monthly|yearly|annually|täglich|wöchentlich|monatlich|jährlich))\\b`,
      'i',
    ),
    'by unit',
    '',
  ],
];

/** "Starting on the 20th, … daily", "from Monday on, … every night" */
const STARTING = new RegExp(
  `\\b(?:(?:starting|beginning)(?: on| from)?|from(?= (?:\\S+ ){1,3}on(?:wards)?\\b)) (?=(?:next )?${WEEKDAY}|tomorrow|the \\d)(?:(\\S+) on(?:wards)?\\b)?`,
  'i',
);

/** What comes again from a day on, as if it began there by itself. */
export const withFirstDay = (text: string): string => (readRepeat(text) ? text.replace(STARTING, 'on $1') : text);

export interface Repeat {
  /** Nothing where a to-do can't repeat so. */
  readonly recurrence: Recurrence | undefined;
  /** The words that say it. */
  readonly words: string;
  /** The text with only its first time. */
  readonly first: string;
}

const QUOTED = /“[^“”]*”/g;
/** Stands for a quote while the words around it are read. */
const QUOTE = '\uFFFC';

/** What somebody quotes, such as the name of “Weekly plans”, doesn't say how often. */
export function readRepeat(text: string): Repeat | undefined {
  const quotes = text.match(QUOTED) ?? [];
  const own = text.replace(QUOTED, QUOTE);
  for (const [pattern, recurrence, first] of REPEATS) {
    const { 0: words, groups: { unit, adverb = unit ?? '' } = {} } = pattern.exec(own) ?? {};
    if (words === undefined) continue;
    const rest = own
      .replace(pattern, first)
      .replace(PLURAL_WEEKDAY, '$1')
      .replace(STARTING, 'on $1')
      .replace(/\bon the first\b/i, 'on the 1st');
    return {
      recurrence: recurrence === 'by unit' ? BY_UNIT[adverb.charAt(0).toLowerCase()] : recurrence,
      words: words.trim(),
      first: rest.replaceAll(QUOTE, () => quotes.shift() ?? ''),
    };
  }
  return undefined;
}

const bare = (word: string) => word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '').toLowerCase();

/** The words that say when and how often, wherever they stand, and the text without them. Nothing where there are none. */
export function splitTime(text: string): { readonly time: string; readonly rest: string } | undefined {
  const repeat = readRepeat(text);
  const first = repeat?.first ?? text;
  const rest = (readMoment(first, 0, 'UTC')?.rest ?? (repeat && first))?.replace(/^[\s,;:–-]+|\s+(?=[,;])/g, '');
  if (rest === undefined) return undefined;
  const left = rest.split(/\s+/).map(bare).filter(Boolean);
  const words = text.split(/\s+/);
  const plain = words.map(bare);
  const pairAt = (some: readonly string[], at: number) => `${some[at]} ${some[at + 1] ?? '.'}`;
  const lastPlaces = new Map(plain.map((_, at) => [pairAt(plain, at), at]));
  const time = words.filter((_, at) => {
    const pair = pairAt(left, 0);
    // "In the morning clean the car": of two that are alike, the one is left that goes on as what is left.
    if (plain[at] !== left[0] || (pairAt(plain, at) !== pair && (lastPlaces.get(pair) ?? 0) > at)) return true;
    left.shift();
    return false;
  });
  return { time: time.join(' ').replace(/[\s,;:.!?]+$/, ''), rest };
}

/** Whether a text says when, and nothing else. */
export const isOnlyTime = (text: string): boolean => /^\W*$/.test(splitTime(text)?.rest ?? text);

/** Whether a text says when something is to be, or how far it moves. */
export const saysWhen = (text: string): boolean => (splitTime(text) ?? readShift(text, 0, 'UTC')) !== undefined;

import { everyFew, everySo, onceAMonth, onWeekdays } from '../todos/recurrence.ts';
import { CLOCK } from './clock-words.ts';
import { anyOf, GERMAN_MONTHS, GERMAN_WEEKDAYS, MONTHS, NUMBER, numbered, ORDINALS, WEEKDAY, WEEKDAYS } from './date-words.ts';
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
const RANGE = ' ?(?:to|till|until|thru|through|-|–) ?';
const SOME_WEEKDAYS = (weekday: string) => `${weekday}(?:(?:,? (?:and|&) |, ?)(?:on |every )?${weekday})+`;
const UNITS_BY_LETTER: Readonly<Record<string, string>> = { d: 'day', t: 'day', w: 'week', m: 'month', y: 'year', a: 'year', j: 'year' };
const unitNamed = (word = '') => UNITS_BY_LETTER[word.charAt(0).toLowerCase()] ?? 'day';
const ORDINAL_NUMBERS = numbered(ORDINALS);
/** "Every other", "every 2nd", "every two" */
const everyHowMany = (word = '') =>
  /^other$/i.test(word) ? 2 : (ORDINAL_NUMBERS[word.toLowerCase()] ?? COUNTS[word.toLowerCase()] ?? Number.parseInt(word, 10));

type Said = Readonly<Record<string, string | undefined>>;

function fromTo({ from = '', to = '' }: Said): string {
  const [first, last] = [from, to].map((day) => WEEKDAYS.indexOf(day.toLowerCase())) as [number, number];
  return onWeekdays(Array.from({ length: ((last - first + 7) % 7) + 1 }, (_, more) => WEEKDAYS[(first + more) % 7] ?? ''));
}

function everyFewOf({ count, unit, weekday }: Said): string | undefined {
  const many = everyHowMany(count);
  return weekday ? (everyFew(many, weekday) ?? everySo(many, 'week')) : everySo(many, unitNamed(unit));
}

const HOW_MANY = `(?<count>other|${anyOf(ORDINALS.slice(1, 12))}|[1-9]\\d?(?:st|nd|rd|th)?|${NUMBER})`;

/** What names a first time keeps it: "every Monday" begins on Monday. Without a recurrence, a to-do can't repeat so. */
const REPEATS: readonly (readonly [
  pattern: RegExp,
  recurrence: string | ((said: Said) => string | undefined) | undefined,
  first: string,
])[] = [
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
  // "Every evening, Monday to Saturday", "Mondays to Thursdays"; but what goes from Monday to Thursday may be moved
  [
    new RegExp(`\\b${EVERY} (?<part>morning|afternoon|evening|night),? (?:from )?(?<from>${WEEKDAY})s?${RANGE}(?<to>${WEEKDAY})s?\\b`, 'i'),
    fromTo,
    'in the $<part>',
  ],
  [
    new RegExp(
      `\\b(?:on |from )?(?:(?:${EVERY} (?:day,? )?(?:from )?|(?=${WEEKDAY}s))(?<from>${WEEKDAY})s?${RANGE}(?<to>${WEEKDAY})s?\\b)`,
      'i',
    ),
    fromTo,
    '',
  ],
  // "Every first Monday of the month", "every month on the last Friday"
  [
    new RegExp(
      `\\b(?:${EVERY} month,? |monthly,? )?(?:on )?(?:(?:${EVERY}|the) )?(?<place>first|second|third|fourth|last|1st|2nd|3rd|4th) (?<weekday>${WEEKDAY})s?(?: (?:of|in) (?:the|a|${EVERY}) month\\b|(?<=(?:${EVERY} month|monthly),? .*))`,
      'i',
    ),
    ({ place = '', weekday = '' }) => onceAMonth(ORDINALS[Number.parseInt(place, 10) - 1] ?? place, weekday),
    'the $<place> $<weekday> of this month',
  ],
  // "Every other Friday", "every three months"
  [new RegExp(`\\b(?:on )?${EVERY} ${HOW_MANY} (?<weekday>${WEEKDAY})s?\\b`, 'i'), everyFewOf, 'on $<weekday>'],
  [new RegExp(`\\b${EVERY} ${HOW_MANY} (?<unit>days?|weeks?|months?|years?)\\b`, 'i'), everyFewOf, ''],
  [new RegExp(`\\b(?:${EVERY} fortnight|fortnightly|bi-?weekly)\\b`, 'i'), everySo(2, 'week'), ''],
  [new RegExp(`\\b${EVERY} quarter\\b(?! (?:of|to|past|hour))`, 'i'), everySo(3, 'month'), ''],
  [new RegExp(`\\b${EVERY} half(?: a)?[ -]year\\b`, 'i'), everySo(6, 'month'), ''],
  [
    new RegExp(
      `\\b${EVERY} (?:other|second|third|few|hour|half|quarter|\\d+|${NUMBER})(?: (?:${UNIT}|${DAYS}))?\\b|\\b(?:twice|\\w+ times) (?:a|per) (?:day|week|month|year)\\b`,
      'i',
    ),
    undefined,
    '',
  ],
  [/\b(?:on )?weekends\b/i, onWeekdays(['saturday', 'sunday']), ''],
  // "On the 1st and the 15th of every month"
  [new RegExp(`\\b(?:on )?the (${DATE}) and (?:on )?(?:the )?${DATE} of (?:${EVERY}|the) month\\b`, 'i'), undefined, 'on the $1'],
  // "Every Monday and Thursday", "Tuesdays and Fridays"; "on Monday and Thursday" may be those of this week
  [
    new RegExp(`\\b(?:on )?(?:${EVERY} (?<some>${SOME_WEEKDAYS(`${WEEKDAY}s?`)})|(?<all>${SOME_WEEKDAYS(`${WEEKDAY}s`)}))\\b`, 'i'),
    ({ all = '', some = all }) => onWeekdays(some.match(new RegExp(WEEKDAY, 'gi')) ?? []),
    '',
  ],
  [new RegExp(`\\bon (${WEEKDAY})s?(?:,? and |, )${WEEKDAY}s?\\b`, 'i'), undefined, 'on $1'],
  [new RegExp(`\\b(?:on )?${EVERY} (?<weekday>${WEEKDAY})s?\\b`, 'i'), 'weekly', 'on $<weekday>'],
  [new RegExp(`\\b(?:on )?${EVERY} (?=${DAYS})`, 'i'), 'weekly', 'on '],
  [new RegExp(`\\b(?:at |on )?${EVERY} weekend\\b`, 'i'), 'weekly', 'on saturday'],
  // "On Fridays at 10 change the menu, every week"
  [new RegExp(`\\bon (?<weekday>${WEEKDAY})s\\b(?:(?<more>.*?),? every week\\b)?`, 'i'), 'weekly', 'on $<weekday>$<more>'],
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
    ({ unit, adverb = unit }) => everySo(1, unitNamed(adverb)),
    '',
  ],
];

/** "Starting on the 20th, … daily", "from Monday on, … every night" */
const STARTING = new RegExp(
  `\\b(?:(?:starting|beginning)(?: on| from)?|from(?= (?:\\S+ ){1,3}on(?:wards)?\\b)) (?=(?:next )?${WEEKDAY}|tomorrow|the \\d)(?:(\\S+) on(?:wards)?\\b)?`,
  'i',
);

const ANY_MONTH = anyOf([...MONTHS, ...MONTHS.map((month) => month.slice(0, 3))]);
const A_DATE = `(?:the )?(?:\\d{1,2}(?:st|nd|rd|th)?(?: of)? ${ANY_MONTH}\\b|\\d{1,2}(?:st|nd|rd|th)\\b|\\d{1,2}\\.\\d{1,2}\\b\\.?)|${ANY_MONTH} \\d{1,2}(?:st|nd|rd|th)?\\b`;
/** "Starts next week", "next one's the 22nd", "first time in April", "every three months from 1 April" */
const FIRST_TIME = new RegExp(
  `(?:, ?)?(?:\\b(?:and|let['’]?s|the) )*\\b(?:(?:start(?:ing|s)?|begin(?:ning|s)?|(?:first|next) (?:one|time))(?:['’]s| is)?(?: on| from| with)?|(?:first|next)(?: on)?(?= ${A_DATE})|(?<=(?:${EVERY}|ly)(?: \\S+){0,2} )from(?= (?:${A_DATE}))) (?<date>tomorrow|today|next (?:week|month)\\b|in ${ANY_MONTH}\\b|${A_DATE})`,
  'i',
);
/** "Starting this week" says no more than the weekday does. */
const FROM_NOW = /,? (?:start|begin)(?:n?ing|s)?(?: with| from)? (?:this (?:week|one|month)|now)\b/i;

/** The day from which on something repeats, where words such as "starting" lead to it. */
export const firstDayIn = (text: string): string | undefined => FIRST_TIME.exec(text)?.groups?.date;

/** The text without the words for it. */
export const withoutFirstDay = (text: string): string => text.replace(FIRST_TIME, '').replace(FROM_NOW, '');

/** What comes again from a day on, as if it began there by itself. */
export const withFirstDay = (text: string): string => (readRepeat(text) && !firstDayIn(text) ? text.replace(STARTING, 'on $1') : text);

export interface Repeat {
  /** Nothing where a to-do can't repeat so. */
  readonly recurrence: string | undefined;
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
  const begins = firstDayIn(own);
  for (const [pattern, recurrence, first] of REPEATS) {
    const { 0: words, groups = {} } = pattern.exec(own) ?? {};
    if (words === undefined) continue;
    const { weekday } = groups;
    const rest = own
      .replace(FIRST_TIME, /\d/.test(begins ?? '') ? ' on $<date>' : ' $<date>')
      .replace(FROM_NOW, '')
      .replace(pattern, begins ? first.replace(/^.*\$<weekday>(?: of this month)?/, '') : first)
      .replace(PLURAL_WEEKDAY, '$1')
      .replace(STARTING, 'on $1')
      .replace(/\bon the first\b/i, 'on the 1st');
    return {
      recurrence: typeof recurrence === 'function' ? recurrence(groups) : begins && weekday ? onWeekdays([weekday]) : recurrence,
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

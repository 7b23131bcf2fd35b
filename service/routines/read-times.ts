import { LONGEST_SENTENCE } from '../language/clauses.ts';
import { CLOCK as ANY_CLOCK, CLOCK_HOUR, SURE_CLOCK } from '../language/clock-words.ts';
import { ANY_WEEKDAY, anyOf, MONTH, NUMBER, NUMBERS, ORDINALS, WEEKDAY, WEEKDAYS } from '../language/date-words.ts';
import { inOneLine } from '../language/wording.ts';
import { DAY, DAYTIME, FIRST_MORNING, HOUR, inTheirOrder, timesOf } from './clock-times.ts';
import { ENDS, KIND, LEAD_TIMES, MEETING_TIMES } from './meeting-times.ts';
import { meetingTimeOf, type When } from './plan.ts';
import type { Schedule } from './schedule.ts';
import { EVERY, inUsualWords, SPOKEN_MINUTES } from './spoken-times.ts';
import { withoutTakenForGranted } from './taken-for-granted.ts';

/** Reads when a routine is to run, as people write it: "on Mondays and Thursdays at 8:30", "every two hours", "after each meeting". */

export interface TimesRead {
  readonly when?: When;
  /** All that the words can mean, where that isn't clear: "every day at 6". */
  readonly choices?: readonly When[];
  /** The words that say a time to which no routine can keep: "every other Friday". */
  readonly unclear?: string;
  /** The text without the words that say when. */
  readonly rest: string;
  /** Whether the words name a time of the day, and not only days. */
  readonly isExact?: boolean;
  /** Or at least a part of the day. */
  readonly hasPart?: boolean;
}

const EVERY_DAY = [1, 2, 3, 4, 5, 6, 0];
const WORKDAYS = [1, 2, 3, 4, 5];
const LAST_DAY = 31;
/** Where only a part of the day is named, or none. */
const PARTS: Readonly<Record<string, number>> = { morning: 8, noon: 12, midday: 12, afternoon: 16, evening: 19, night: 19 };
const USUAL_HOUR = 8;
/** What people do themselves may come at seven in the evening as well: dinner, the bins, tablets. */
const FIRST_OWN_MORNING = 8;
/** At the weekend, they are at home all day. */
const FIRST_FREE_MORNING = 9;
/** Who hears from a routine more often turns it off. */
const SHORTEST_STEP = 15;

const numberOf = (word: string) =>
  NUMBERS.indexOf(word.toLowerCase()) + 1 || ORDINALS.indexOf(word.toLowerCase()) + 1 || Number.parseInt(word, 10);

const AND = '(?:\\s*[,&/]\\s*(?:and\\s+)?|\\s+and\\s+)';
const listOf = (item: string, lead = '') => `${item}(?:${AND}${lead}${item})*`;

const SHORT_WEEKDAY = `${ANY_WEEKDAY}s?\\b`;
const PART_NAME = '(?:morning|afternoon|evening|night)s?';
const PART = `(?:,? (?:in the |at )?(?<part>${listOf(PART_NAME, '(?:in the |at |every |each )?')}))?`;
const ORDINAL = `(?:\\d{1,2}(?:st|nd|rd|th)|${anyOf(ORDINALS)}|last)`;
const OF_MONTH = '(?: day)?(?: of| in)? (?:every|each|the|a) month';
const OF_DAY = '(?: (?:in the|at) (?:morning|afternoon|evening|night))?';
const CLOCK = `${ANY_CLOCK}${OF_DAY}`;
/** Without "at", only these are times. */
const PLAIN_CLOCK = `(?:${SURE_CLOCK}${OF_DAY}|${CLOCK_HOUR}(?:[.:h]\\d{2})? (?:in the|at) (?:morning|afternoon|evening|night))`;
const MEETING = '(?:meetings?|calls?|sessions?|conversations?|recordings?)';
/** "Whenever the budget comes up" */
export const COMES_UP = '(?:comes? up|(?:is|are|gets?) (?:mentioned|named|discussed|brought up))';
const SOMEBODY = '(?:someone|somebody|anyone|anybody|people|they|we|i|(?:an?|any) \\p{L}+)';

/** Stands where a phrase was taken out. */
const GAP = '\u0001';

/** What one phrase says. */
export interface Piece {
  readonly weekdays?: readonly number[];
  readonly monthDays?: readonly number[];
  readonly places?: readonly number[];
  readonly everyOther?: 'next';
  readonly part?: string | undefined;
  readonly clocks?: readonly string[];
  /** "Every day except Sundays" */
  readonly without?: readonly number[];
  /** All day long. */
  readonly times?: readonly number[];
  readonly event?: Exclude<When, Schedule>;
  /** "Ten minutes ahead is enough" */
  readonly lead?: number;
}

export type Groups = Readonly<Record<string, string | undefined>>;

const found = (text: string, pattern: string) => [...text.matchAll(new RegExp(pattern, 'gi'))].map(([match]) => match);
export const weekdayOf = (name: string) => WEEKDAYS.findIndex((day) => day.startsWith(name.slice(0, 2).toLowerCase()));
const weekdaysIn = (text: string) => [...new Set(found(text, `\\b${ANY_WEEKDAY}s?\\b`).map(weekdayOf))];
const monthDaysIn = (text: string) =>
  [...new Set(found(text, ORDINAL).map((word) => (/^last$/i.test(word) ? LAST_DAY : numberOf(word))))].toSorted((a, b) => a - b);

function weekdaysBetween(text: string): number[] {
  const [first = 0, last = 0] = weekdaysIn(text);
  return Array.from({ length: ((last - first + 7) % 7) + 1 }, (_, later) => (first + later) % 7);
}

/** "Every two hours", "every half hour from 9 to 5". Steps that no day can be divided into say nothing. */
function readSteps({ count = '1', unit = '', from, to }: Groups): Piece | undefined {
  const step = /half/i.test(unit) ? HOUR / 2 : numberOf(count) * (/^h/i.test(unit) ? HOUR : 1);
  if (!(step >= SHORTEST_STEP) || DAY % step !== 0) return undefined;
  const first = from ? (timesOf(from, 'morning')[0] ?? 0) : 0;
  const [end = DAY - 1] = to ? timesOf(to, 'evening').map((time) => (time <= first ? time + DAY / 2 : time)) : [];
  return { times: Array.from({ length: Math.floor((end - first) / step) + 1 }, (_, place) => first + place * step) };
}

const namedDays = ({ part }: Groups, text: string): Piece => ({ weekdays: weekdaysIn(text), part });
const everyDay = ({ part }: Groups): Piece => ({ weekdays: EVERY_DAY, part });
const WEEKLY = `(?:weekly|${EVERY} week|once a week)`;
const MONTHLY = `(?:monthly|${EVERY} month|once a month)`;

/** "Every day except Sundays" */
const EXCEPTIONS: typeof DAYS = [
  [
    `,? ?(?:(?:but |just |only |and )*(?:not|never)|except(?:ing)?|apart from|other than|excluding|without|leav(?:e|ing) out|skip(?:ping)?|(?<=days? )but)(?: (?:on|for|at))?(?: the)? (?:weekends?|weekdays?|${listOf(SHORT_WEEKDAY, '(?:on )?')})`,
    (_, text) => ({ without: /weekend/i.test(text) ? [6, 0] : /weekday/i.test(text) ? WORKDAYS : weekdaysIn(text) }),
  ],
];

const PLACES = ['first', 'second', 'third', 'fourth', 'last'];
const placesIn = (text: string) =>
  [...new Set(found(text, ORDINAL).map((word) => (/^last$/i.test(word) ? PLACES.length : numberOf(word))))].toSorted((a, b) => a - b);

/** These hold words that would be another time alone. */
const ODD_DAYS: typeof DAYS = [
  // "The first Monday of every month", "every 2nd and 4th Tuesday"
  [
    `(?:on )?(?:the |${EVERY} )?(?<places>${listOf(ORDINAL, '(?:the )?')}) (?<day>${ANY_WEEKDAY})s?${OF_MONTH}${PART}`,
    ({ places = '', day = '', part }) =>
      placesIn(places).some((place) => place > PLACES.length) ? undefined : { weekdays: weekdaysIn(day), places: placesIn(places), part },
  ],
  [
    `(?:on )?${EVERY} (?<places>first|last|${ORDINAL}${AND}(?:the )?${ORDINAL}) (?<day>${ANY_WEEKDAY})s?\\b${PART}`,
    ({ places = '', day = '', part }) => ({ weekdays: weekdaysIn(day), places: placesIn(places), part }),
  ],
  [
    `(?:on )?(?:${EVERY} (?:other|second|2nd|alternate)|alternate) ${listOf(SHORT_WEEKDAY, '(?:on )?')}(?!${OF_MONTH})${PART}`,
    ({ part }, text) => ({ weekdays: weekdaysIn(text.replace(/^.*?(?:other|second|2nd|alternate) /i, '')), everyOther: 'next', part }),
  ],
];

/** What says on which days, the more telling first. Of the words that a phrase has taken, later ones see nothing. */
const DAYS: readonly (readonly [pattern: string, read: (groups: Groups, text: string) => Piece | undefined])[] = [
  [
    `(?:${EVERY} (?:(?<count>\\d+|${NUMBER}) )?(?<unit>half(?: an)? hour|hours?|minutes?)|hourly)(?:,? (?:from|between) (?<from>${CLOCK}) (?:to|and|until|till|-) (?<to>${CLOCK}))?`,
    (groups, text) => readSteps(/^hourly/i.test(text) ? { ...groups, unit: 'hour' } : groups),
  ],
  [
    `(?:on )?(?:the |every )?${listOf(ORDINAL, '(?:the )?')}${OF_MONTH}${PART}`,
    ({ part }, text) => ({ monthDays: monthDaysIn(text), part }),
  ],
  [
    `${MONTHLY},? (?:say |maybe )?(?:on )?the ${listOf(ORDINAL, '(?:the )?')}${PART}`,
    ({ part }, text) => ({ monthDays: monthDaysIn(text), part }),
  ],
  // "Every 1st and 15th"
  [
    `(?:on )?${EVERY} ${listOf('\\d{1,2}(?:st|nd|rd|th)', '(?:the )?')}(?=\\W*(?:$|[,:]|at \\d|(?:please )?remind\\b))`,
    (_, text) => ({ monthDays: monthDaysIn(text) }),
  ],
  [`(?:at )?the (?:beginning|start) of (?:every|each|the) month${PART}`, ({ part }) => ({ monthDays: [1], part })],
  [`(?:at )?the end of (?:every|each|the) month${PART}`, ({ part }) => ({ monthDays: [LAST_DAY], part })],
  [`(?:at )?the (?:beginning|start) of (?:every|each|the) (?:working )?week${PART}`, ({ part }) => ({ weekdays: [1], part })],
  ['(?:at )?the end of (?:every|each|the) (?:working )?week', () => ({ weekdays: [5], part: 'afternoon' })],
  [
    `(?:(?:on |from )?${ANY_WEEKDAY}s?|${EVERY} ${ANY_WEEKDAY}) ?(?:-|–|to|through) ?${ANY_WEEKDAY}s?\\b${PART}`,
    // "Move the call from Monday to Tuesday"
    ({ part }, text) => (/^from /i.test(text) && weekdaysBetween(text).length < 3 ? undefined : { weekdays: weekdaysBetween(text), part }),
  ],
  [`${WEEKLY},? (?:on )?${listOf(SHORT_WEEKDAY, '(?:on )?')}${PART}`, namedDays],
  [`(?:on )?${listOf(SHORT_WEEKDAY, '(?:on )?')} ${EVERY} week${PART}`, namedDays],
  [`(?:on )?${EVERY} ${listOf(SHORT_WEEKDAY, `(?:on |${EVERY} )*`)}${PART}`, namedDays],
  [`(?:on )?${SHORT_WEEKDAY}${AND}(?:on )?${listOf(SHORT_WEEKDAY, '(?:on )?')}${PART}`, namedDays],
  [`(?:on )?${WEEKDAY}s${PART}`, namedDays],
  [`(?:on )?${WEEKDAY} (?<part>morning|afternoon|evening|night)s`, namedDays],
  [`(?:on |${EVERY} )?(?:weekdays?|(?:work(?:ing)?|business|school) ?days?)${PART}`, ({ part }) => ({ weekdays: WORKDAYS, part })],
  [`(?<!\\b(?:this|next|last|coming) )(?:on |at |${EVERY} )?(?:the )?weekends?${PART}`, ({ part }) => ({ weekdays: [6, 0], part })],
  [`(?:${EVERY} day|everyday|once a day|(?<=\\d ?[ap]m[\\s,–-]+)daily|daily(?=[\\s,–-]+(?:at )?\\d))${PART}`, everyDay],
  [`(?:in the )?${EVERY} (?<part>${listOf(DAYTIME, `(?:${EVERY} |in the |at )?`)})`, everyDay],
  // "In the morning and at night"
  [`(?:in the |at )?(?<part>${DAYTIME}${AND}(?:in the |at )?${listOf(DAYTIME, '(?:in the |at )?')})`, everyDay],
  [`(?:(?:in|at|during|on) (?:the )?)?(?<part>${listOf('(?:morning|afternoon|evening|night)s', '(?:in the )?')})`, everyDay],
];

/** Beside days, this says the same once more, but not in "send the weekly numbers". */
const ONCE_MORE = new RegExp(`(?<!\\b(?:the|an?|my|our|your|his|her|their) ?),? ?\\b(?:${EVERY} (?:week|month)|weekly|monthly)\\b`, 'i');

/** These may only describe what is wanted: "my weekly summary". */
const LOOSE_DAYS: typeof DAYS = [
  [`daily${PART}`, everyDay],
  [`${WEEKLY}${PART}`, ({ part }) => ({ weekdays: [1], part })],
  [`${MONTHLY}${PART}`, ({ part }) => ({ monthDays: [1], part })],
];

const EVENTS: typeof DAYS = [
  // "Whenever a guest names a book while you’re listening"
  [
    "(?:when(?:ever)?|every time|each time|if) (?:an?|any) \\p{L}+ \\p{L}+s(?= [^.]*\\b(?:while|when|as) (?:you|i|we)(?:[’'](?:re|m)| are| am)? listen)",
    () => ({ event: 'while-listening' }),
  ],
  [
    `(?:at the end of (?:each|every|all|any|a|my) ${MEETING}|(?:when(?:ever)?|once|as soon as|every time|each time) (?:a|any|each|every|my) ${MEETING} ${ENDS})(?! (?:with|about|on|in|at|for|of)\\b)`,
    () => ({ event: 'after-meetings' }),
  ],
  [
    `(?:(?:while|when(?:ever)?|every time|as) (?:i|we|you)(?:['’]m| am|['’]re| are)? (?:listen(?:ing)?|in (?:a|any) ${MEETING})|while listening)(?: (?:in )?(?:to|on) (?:an?|any|my|our|the|each|every) ${MEETING})?(?! to\\b)`,
    () => ({ event: 'while-listening' }),
  ],
  // "While a committee meeting is going on"
  [
    `(?:while|when(?:ever)?|as long as) (?:an?|any|my|our|the|each|every) (?:[\\p{L}-]+ ){0,2}?${MEETING} (?:is|are) (?:going on|on|running|under way|in progress)`,
    () => ({ event: 'while-listening' }),
  ],
  [
    `(?:when(?:ever)?|every time|each time|as soon as|if) ${SOMEBODY} (?:mentions?|says?|talks? about|speaks? (?:about|of)|brings? up|discuss(?:es)?)`,
    () => ({ event: 'while-listening' }),
  ],
  [`(?:when(?:ever)?|every time|each time|as soon as|if)(?= [^,.]+ ${COMES_UP})`, () => ({ event: 'while-listening' })],
];
/** Where a time is named too, these only say where to look. */
const DURING: typeof DAYS = [
  [
    `during (?:(?:each|every|all|any|a)(?: of)? )?(?:my )?${MEETING}(?! (?:with|about|on|in|at|for|of)\\b)`,
    () => ({ event: 'while-listening' }),
  ],
];
const LOOSE_EVENTS: typeof DAYS = [
  ...DURING,
  [`(?<=(?:prepare|ready|brief) (?:me )?(?:for )?)${EVERY}(?= ${MEETING})`, () => ({ event: 'before-meetings' })],
  // "A summary of each meeting"
  [`(?:of|from|in) ${EVERY} ${MEETING}(?! (?:with|about|on|in|at|for|of)\\b)`, () => ({ event: 'after-meetings' })],
  [`${EVERY}(?= ${MEETING})`, () => ({ event: 'after-meetings' })],
];

/** A number is a time beside a day, and where nothing follows that it could count: "look at 3 houses". */
const BESIDE = `(?<=^\\W*|${GAP}\\W*)`;
const NOTHING_COUNTED = `(?![.:]\\d)(?=\\W*(?:$|${GAP}|[,.;:!?]|(?:to|please|and|for me)\\b))`;
const CLOCKS_BESIDE = 3;
const CLOCKS: typeof DAYS = [
  `${BESIDE}(?:at |@ ?|by |around )${listOf(CLOCK, '(?:at )?')}`,
  // "Fridays 16.00", "every morning 8"
  `(?<=${GAP}\\W*)(?:\\d{1,2}[.h]\\d{2}(?: ?[ap]\\.?m\\b)?|${CLOCK_HOUR}(?=\\W*$|[,:] ))`,
  // "8.20 every morning"
  `(?:at |around )?\\d{1,2}[.h]\\d{2}(?: ?[ap]\\.?m\\b)?(?=\\W*${GAP})`,
  `(?<!\\bby )(?:at |@ ?|around )${listOf(CLOCK, '(?:at )?')}${NOTHING_COUNTED}`,
  `(?<!\\bby )(?:at |@ ?|around )?${listOf(PLAIN_CLOCK, '(?:at )?')}`,
].map((pattern) => [pattern, (_, text) => ({ clocks: found(text, `\\b${CLOCK}`) })]);

const THING = "(?:(?:the|my|our|next|an?) )?(?:new )?[\\w'’-]+";
const ABOUT = ` (?:with|about|on|in|at|for|of) ${THING}`;
const UNIT = `days?|nights?|weeks?|months?|quarters?|years?|hours?|minutes?|mornings?|afternoons?|evenings?|weekends?|weekdays?|${ANY_WEEKDAY}s?`;
/** Times to which no routine can keep. Some of them hold words that would be another time alone. */
const IMPOSSIBLE = [
  // "Whenever I write that somebody is coming"
  '(?:when(?:ever)?|every time|each time|as soon as) i (?:write|type|note|enter|tell you|let you know)\\b[^,:;.!?]*',
  // "When a question comes up in a second meeting"
  `(?:when(?:ever)?|if|as soon as) (?:an?|the same|any) question [^,:;.!?]*\\b(?:again|twice|(?:in|for) (?:an?|the|two|several) (?:second|other|next|${MEETING}))\\b[^,:;.!?]*`,
  // "After every call with Anna"
  `(?:after|when) (?:[\\w-]+ ){0,4}?${MEETING}${ABOUT}(?: ${ENDS})?`,
  // "Ten minutes before every meeting"
  `(?:[\\w-]+ minutes|half an hour|[\\w-]+ hours|right|just|shortly) before (?:[\\w-]+ ){0,4}?${MEETING}(?:${ABOUT})?`,
  // "Before every meeting with Anna"
  `(?:an hour )?before (?:[\\w-]+ ){0,4}?${MEETING}${ABOUT}`,
  // "The first Monday of every month"
  `(?:on )?(?:the |${EVERY} )?(?:${listOf(ORDINAL, '(?:the )?')}|other|alternate) ${ANY_WEEKDAY}s?(?:${OF_MONTH})?`,
  // "Every second day"
  `(?:on )?${EVERY} (?:other|few|couple of|${ORDINAL}) (?:${UNIT})`,
  // "At the end of every quarter"
  '(?:at )?the (?:end|beginning|start) of (?:every|each|the|my) (?:(?:[\\w-]+ )?day|quarter|year)',
  // "Every January"
  `(?:in |on )?${EVERY} (?:year|${MONTH}|spring|summer|autumn|winter)(?: on (?:the )?[\\w ]+$)?`,
  // "Twice a day"
  '(?:twice|thrice|(?:a )?[\\w-]+ times|a couple of times) (?:a|per|each|every) \\w+',
  // "Some evenings"
  '(?:on )?some (?:mornings|afternoons|evenings|nights|days|weekdays|weekends)',
  // "The last working day of the month"
  `(?:on )?(?:the |${EVERY} )?${ORDINAL} (?:work(?:ing)?|business|week) ?day${OF_MONTH}`,
  // "Fortnightly"
  '(?:bi-?weekly|bi-?monthly|fortnightly|quarterly|yearly|annually|every now and then|regularly|from time to time)',
  // "Every weekday, but not on holidays"
  'but (?:not )?(?:on )?(?:the )?(?:bank )?holidays?',
  // "Every day except in August"
  `(?:except|apart from|unless|starting|beginning|as of)(?: (?:on|for|from|in))? ${THING}`,
  // "Every day until Friday"
  `(?:from|until|till) (?:tomorrow|next \\w+|${WEEKDAY}(?! (?:to|through)\\b))`,
  // "Every morning for two weeks"
  'for (?:the next |(?!the\\b)[\\w-]+ )(?:days|weeks?|months?)',
  // "Every Tuesday it's my turn, remind me the evening before"
  '(?:on )?the (?:evening|day|night|morning) before(?! (?:each|every|my|the|an?|our|it)\\b)',
];
/** "Mondays at 9, before the team meeting, list …": beside a clock, it only says why then. */
const WHY_THEN = new RegExp(`(?<=${GAP}),? (?:just |right )?(?:before|after|ahead of) (?:the|my|our) [^,:;.!?${GAP}]+(?=[,:])`, 'iu');
/** What no other phrase has taken, and still says how often. */
const ODD = [
  // "After the meeting"
  `(?:after|before|when) (?:[\\w-]+ ){0,4}?(?:${MEETING}|${KIND})`,
  // "Every 3 days"
  `(?:on |in )?${EVERY} (?:[\\w-]+ ){0,3}?(?:${UNIT})`,
];
const SEASON = `${MONTH}|spring|summer|autumn|fall|winter`;
const ZONE = 'utc|gmt|cet|cest|bst|eet|eest|wet|west|est|edt|cst|cdt|mst|mdt|pst|pdt|ist|jst|(?:[\\w-]+ ){1,2}time';
/** Beside a day, these say when in a way that nobody here can read. */
const UNREAD = [
  // "Every day at 9, except in the holidays", "…, no, make that Tuesdays"
  '(?:except|apart from|unless|other than|excluding|(?:but|just|only) not)(?! to\\b)(?: [\\w’-]+){1,4}',
  '(?:(?:no|sorry|wait),? )+(?:make|say) (?:it|that) [^,.]+',
  // "Every day from 9 to 5"
  `(?:from|between) ${CLOCK} (?:to|and|until|till) ${CLOCK}`,
  // "Every hour during work"
  '(?:during|in) (?:(?:the|my) )?(?:day|workday|work|(?:working|office|business) hours)',
  // "Every day at 9 or 10"
  `(?<=${GAP},? )(?:and|or) (?:on |at )?(?:${WEEKDAY}s?|${CLOCK}|${GAP})`,
  // "Every Monday in May"
  `(?:in|during|from|until|till) (?:${SEASON})`,
  // "Every night at 9 New York time"
  `(?<=${GAP} )(?:(?:this|next) (?:week|month|year)|${ZONE})`,
  // "The evening of every Monday"
  `[\\w-]+ of ${GAP}`,
  // "Every day at nine thirty-one", "every morning and now and then in the evening"
  `(?<=${GAP}[\\s,–-]*)(?:(?:and|or) )?(?:in the |at )?(?:\\d+|${NUMBER}|${anyOf(SPOKEN_MINUTES)}|${DAYTIME})s?`,
  // "Look at 3 houses every day"
  `(?:at|by|around) (?:\\d[\\w:.]*|${NUMBER})|(?:at )?(?:noon|midnight)`,
];
/** Where a time ends and the order begins. */
const OTHER_WORD = "(?!(?:please|remind|list|tell|show|send|give|sum|summari[sz]e|let|write|nudge|ping)\\b)[\\w'’-]+";
/** Beside a time of the day, these belong to what is to be done: "what was decided on Monday". */
const LOOSE_UNREAD = [
  // "Every month on a Tuesday"
  `(?:on (?:an? )?|next |this |last )?${WEEKDAY}s?`,
  // "A daily summary at night"
  '(?:at|in the|during the) (?:night|morning|afternoon|evening)s?',
  // "Every day before breakfast"
  `(?:before|after|until(?! (?:when|next time)\\b)) ${OTHER_WORD}(?: ${OTHER_WORD}){0,2}`,
  // "Every day at sunrise"
  '(?:at|around|during|over) (?:(?:my|the) )?(?:lunch|breakfast|dinner|supper|tea|bed|break|sunrise|sunset|dawn|dusk)(?: ?time)?',
];

const asWords = (pattern: string) => new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, 'iu');

/** The text of which phrases are taken out one by one, with what these have said. */
class Remainder {
  text: string;
  readonly pieces: Piece[] = [];
  readonly #words: string[] = [];

  readonly #whole: string;

  constructor(text: string) {
    this.text = text;
    this.#whole = text;
  }

  /** All words that were taken, in their order. */
  get words(): string {
    return this.#words.toSorted((a, b) => this.#whole.indexOf(a) - this.#whole.indexOf(b)).join(' ');
  }

  take(phrases: typeof DAYS): void {
    for (const [pattern, read] of phrases) {
      const phrase = asWords(pattern);
      for (let match = phrase.exec(this.text); match; match = phrase.exec(this.text)) {
        const piece = read(match.groups ?? {}, match[0]);
        if (!piece) break;
        this.pieces.push(piece);
        this.#words.push(match[0]);
        this.text = `${this.text.slice(0, match.index)}${GAP}${this.text.slice(match.index + match[0].length)}`;
      }
    }
  }

  /** Times beside the days count. All others do only where there are none: "Every day at 4, remind me to fetch Emil at 5". */
  takeClocks(): void {
    const [beside = [], ...others] = [CLOCKS.slice(0, CLOCKS_BESIDE), ...CLOCKS.slice(CLOCKS_BESIDE).map((phrase) => [phrase])];
    const hasClock = () => this.pieces.some(({ clocks }) => clocks);
    this.take(beside);
    for (const phrases of others) if (!hasClock()) this.take(phrases);
  }

  find(patterns: readonly string[], ignored = /^$/): string | undefined {
    const text = this.text.replace(ignored, '');
    return patterns.map((pattern) => asWords(pattern).exec(text)?.[0]).find(Boolean);
  }
}

/** All combinations, one of each list. */
const combine = (lists: readonly (readonly number[])[]): number[][] =>
  lists.reduce<number[][]>((all, list) => all.flatMap((start) => list.map((next) => [...start, next])), [[]]);

/** All schedules that the pieces can mean together, or none where they don't go together. */
function schedulesOf(pieces: readonly Piece[], isOwn: boolean): Schedule[] {
  const named = pieces.filter(({ weekdays, monthDays }) => weekdays ?? monthDays);
  // "Every day from Monday to Thursday"
  const others = named.filter(({ weekdays }) => weekdays !== EVERY_DAY);
  // "Each evening, Monday to Friday"
  const { part: everyPart = '' } = (others.length === 1 && others[0]?.part === undefined && named.find(({ part }) => part)) || {};
  const days =
    others.length === 1 && named.length === 2 && (everyPart || named.every(({ weekdays, part }) => weekdays !== EVERY_DAY || !part))
      ? others
      : named;
  const steps = pieces.filter(({ times }) => times);
  const clocks = pieces.flatMap((piece) => (piece.clocks ? [piece.clocks] : []));
  const without = new Set(pieces.flatMap((piece) => piece.without ?? []));
  const [{ weekdays = [], monthDays, places, everyOther, part = everyPart } = { weekdays: EVERY_DAY } as Piece] = days;
  const on: Omit<Schedule, 'times'> = monthDays
    ? { monthDays }
    : { weekdays: weekdays.filter((day) => !without.has(day)), ...(places && { places }), ...(everyOther && { everyOther }) };
  const isFree = on.weekdays?.every((day) => day === 0 || day === 6);
  const firstMorning = isOwn ? (isFree ? FIRST_FREE_MORNING : FIRST_OWN_MORNING) : FIRST_MORNING;
  const isNever = on.weekdays?.length === 0 || (monthDays && without.size > 0);
  if (isNever || days.length > 1 || steps.length > 1 || clocks.length > 1 || days.length + steps.length === 0) return [];
  const [step] = steps;
  if (step?.times) return clocks.length > 0 || part ? [] : [{ ...on, times: step.times }];
  const schedule = (times: readonly number[]): Schedule => ({ ...on, times: [...new Set(times)].toSorted((a, b) => a - b) });
  const parts = found(part.toLowerCase(), DAYTIME);
  const [hours = []] = clocks;
  if (hours.length === 0)
    return [schedule(parts.length > 0 ? parts.map((each) => (PARTS[each] ?? USUAL_HOUR) * HOUR) : [USUAL_HOUR * HOUR])];
  // "Every morning and evening at 8" names two times, as "every morning and evening at 7 and 9" does.
  const isShared = parts.length > 1 && hours.length === 1;
  const times = isShared
    ? parts.map((each) => timesOf(hours[0] ?? '', each, firstMorning))
    : hours.map((each, at) => timesOf(each, parts.length === hours.length ? parts[at] : parts.length === 1 ? parts[0] : '', firstMorning));
  return combine(times.length > 2 && parts.length === 0 ? inTheirOrder(times, hours) : times).map(schedule);
}

const tidy = (text: string) =>
  text
    .replaceAll(GAP, ' ')
    .replace(/\s+/g, ' ')
    .replace(/\s+([,.;:!?])/g, '$1')
    .replace(/,(?:\s*,)+/g, ',')
    .replace(/^(?:[\s,.;:–-]|(?:and|then)\b)+|[\s,;:–-]+$/gi, '');

/** Within a sentence, words that seem to say when may belong to what is to be done: "look at 3 houses". */
function withoutEdge(text: string, words: string): string {
  if (text.startsWith(words)) return tidy(text.slice(words.length));
  return text.endsWith(words) ? tidy(text.slice(0, -words.length)) : text;
}

/** What is said to be done may name times of its own: "Remind me at 4 to fetch Emil at 5". */
const CONTENT = /\b(?:remind(?:er)?(?: me)?|nudge me|ping me) (?:to|of|about|that)\b(?!.*\b(?:and|or) (?:again )?(?:\d|at\b)).*$/i;
/** "Remind me to hand it in by noon" wants to hear of it earlier. */
const DEADLINE = /(?<=\bremind me to .*) by [^,]+$/i;
/** "Every day when I come home, remind me …" */
const STEP = new RegExp(`(?:${EVERY} [\\w ]*?(?:hours?|minutes?)|hourly)$`, 'i');
const CONDITION =
  /^(?:please |and )?(?<condition>(?:at|on|in|when(?:ever)?|if|before|after|once|as soon as|during|over|around|until) [^,]+?),? (?:please )?(?:remind|nudge|ping) me\b/i;

/** `isOwn` says that the user does it themselves. */
export function readTimes(asked: string, isOwn = false): TimesRead {
  const text = inUsualWords(withoutTakenForGranted(inOneLine(asked.replaceAll(GAP, ' '))));
  if (text.length > LONGEST_SENTENCE) return { rest: text };
  const remainder = new Remainder(text);
  remainder.take([...EXCEPTIONS, ...ODD_DAYS, ...MEETING_TIMES]);
  const impossible = remainder.find(IMPOSSIBLE);
  if (impossible) remainder.text = remainder.text.replace(impossible, GAP);
  remainder.take([...EVENTS, ...DAYS]);
  if (remainder.pieces.some(({ event }) => event)) remainder.take(LEAD_TIMES);
  if (remainder.pieces.some(({ times }) => times)) remainder.take(DURING);
  if (remainder.pieces.some(({ weekdays, monthDays }) => weekdays ?? monthDays)) remainder.text = remainder.text.replace(ONCE_MORE, '');
  const isNamed = () => remainder.pieces.some(({ without }) => !without);
  const isSure = isNamed();
  if (!isSure) remainder.take(LOOSE_DAYS);
  if (!isNamed()) remainder.take(LOOSE_EVENTS);
  if (isNamed() || impossible) remainder.takeClocks();
  if (impossible) return { unclear: tidy(impossible), rest: tidy(remainder.text) };
  if (remainder.pieces.some(({ clocks }) => clocks)) remainder.text = remainder.text.replace(WHY_THEN, '');
  const odd = remainder.find(ODD);
  if (odd) return { unclear: odd, rest: tidy(remainder.text.replace(odd, GAP)) };
  if (!isNamed()) return { rest: tidy(text) };

  const { pieces } = remainder;
  const rest = tidy(remainder.text);
  const isExact = isSure && pieces.some(({ clocks }) => clocks);
  const unread =
    CONDITION.exec(rest)?.groups?.condition ??
    (isExact ? remainder.find(UNREAD, CONTENT) : remainder.find([...LOOSE_UNREAD, ...UNREAD], DEADLINE));
  if (unread) return { unclear: tidy(unread.replace(GAP, remainder.words)), rest: withoutEdge(rest, tidy(unread)) };
  // "While I listen, tell me when somebody mentions …" says the same twice.
  const events = new Set(pieces.filter(({ lead }) => !lead).map(({ event }) => event));
  const [first] = events;
  const lead = pieces.find((piece) => piece.lead)?.lead;
  const event = first && lead ? { side: 'before' as const, ...meetingTimeOf(first), lead } : first;
  const choices: readonly When[] =
    event && events.size === 1 ? [event] : events.has(undefined) && events.size === 1 ? schedulesOf(pieces, isOwn) : [];
  const [when] = choices;
  // "While I listen, tell me every 20 minutes …"
  const step = event === undefined || events.size < 2 ? undefined : STEP.exec(remainder.words)?.[0];
  if (!when) return { unclear: step ?? remainder.words, rest };
  const hasPart = isExact || pieces.some(({ part }) => part);
  return { ...(choices.length > 1 ? { choices } : { when }), rest, ...(isExact && { isExact }), ...(hasPart && { hasPart }) };
}

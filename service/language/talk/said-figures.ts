import { numberInWords } from '../../../common/numbers-in-words.ts';
import { plainWords } from '../../../common/plain-words.ts';
import { anyOf, MONTH, NUMBERS, ORDINALS, WEEKDAY } from '../date-words.ts';
import { capitalized } from '../wording.ts';

/** Days, times, sums and numbers in a written sentence, and which of them can be said for the same thing. */

const COUNT = anyOf([
  ...NUMBERS,
  ...'thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety hundred thousand million'.split(
    ' ',
  ),
]);
const NUMBER = `(?:\\d+(?:,\\d{3})*(?:\\.\\d+)?(?![\\d:]|st|nd|rd|th)|${COUNT}(?:[ -](?:and )?${COUNT})*)`;
const DATE = `(?:\\d{1,2}(?:st|nd|rd|th)(?: of ${MONTH})?|${anyOf(ORDINALS)} of ${MONTH})`;
/** "16th.", as an answer: other things are counted with their name, like the "16th floor". */
const DATE_ALONE = `\\d{1,2}(?:st|nd|rd|th)(?: of ${MONTH}|(?=[,.?!]|$))`;
const MONTH_ALONE = `(?:the end of ${MONTH}|(?:(?<=\\b(?:in|from|until|till|by|since) )|(?<=^))${MONTH}(?! \\p{L}))`;

/** As far as people say it at once: "Saturday the 26th". */
export const DAY = `(?:(?:(?:next |this )?${WEEKDAY}(?:,? the ${DATE}|,? \\d{1,2} ${MONTH})?|tomorrow)(?: (?:morning|afternoon|evening|night))?|the ${DATE}|${anyOf(ORDINALS)} of ${MONTH}|${DATE_ALONE}|\\d{1,2} ${MONTH}|${MONTH} (?:${DATE}|\\d{1,2})|today|tonight|(?:next|this) (?:week(?:end)?|month)|${MONTH_ALONE})`;

const KINDS = {
  day: DAY,
  clock: `(?:(?:half past|(?:a )?quarter (?:past|to)) ${NUMBER}|\\d{1,2}:\\d\\d|${NUMBER}(?= o['’]clock)|\\d{1,2}(?= ?[ap]\\.?m\\b)|(?<=\\bat )${COUNT}(?: (?:fifteen|thirty|forty-five))?(?=[,.?!]|$)|noon)`,
  sum: `(?:[$€£]${NUMBER}(?: thousand| million)?|${NUMBER}(?=%| (?:euros?|dollars?|pounds?|bucks|cents?|percent)\\b))`,
  number: NUMBER,
} as const;
const NO_THING = 'and|or|of|for|in|is|was|were|then|to|at|on|by|now|if|but|please';
const FIGURE = new RegExp(
  `(?<![\\p{L}\\d$€£])(?:${Object.entries(KINDS)
    .map(([kind, pattern]) => `(?<${kind}>${pattern})`)
    .join('|')})(?!\\p{L})(?: (?<thing>of (?:us|you|them)\\b|(?!(?:${NO_THING})\\b)\\p{L}{3,}))?`,
  'giu',
);

const EACH = /^(?: \p{L}+)? (?:an?|per) (?<each>\p{L}{3,})/u;

export interface SaidFigure {
  readonly kind: keyof typeof KINDS;
  readonly text: string;
  /** In plain words: "4" is "four". */
  readonly value: string;
  /** What it counts: "keys". */
  readonly thing: string;
  /** What a sum is for: "head" in "$20 a head". */
  readonly each: string;
  /** Where it begins. */
  readonly at: number;
}

export function saidFigures(text: string): SaidFigure[] {
  return [...text.matchAll(FIGURE)].flatMap(({ index, groups = {} }) => {
    const [kind, found] = Object.entries(groups).find(([name, value]) => name !== 'thing' && value) ?? [];
    // "That one" counts nothing.
    if (!kind || !found || /^one$/i.test(found)) return [];
    const thing = kind === 'number' ? (groups.thing?.toLowerCase() ?? '') : '';
    const each = kind === 'sum' ? (EACH.exec(text.slice(index + found.length))?.groups?.each?.toLowerCase() ?? '') : '';
    return { kind: kind as SaidFigure['kind'], text: found, value: plainWords(found).replace(/^the /, ''), thing, each, at: index };
  });
}

const SMALL: ReadonlyMap<string, number> = new Map(Array.from({ length: 100 }, (_, number) => [numberInWords(String(number)), number]));
const SCALES: Readonly<Record<string, number>> = { hundred: 100, thousand: 1000, million: 1_000_000 };

const UNIT = / (?:dollars?|euros?|pounds?)$/;
/** "Seven pounds twenty" */
const CENTS = /(?<= (?:dollars?|euros?|pounds?)) .+$/;

/** "Four thousand two hundred"; nothing where it is no plain number. */
function amountOf({ value }: SaidFigure): number | undefined {
  let [all, last] = [0, 0];
  for (const word of value
    .replace(CENTS, '')
    .replace(UNIT, '')
    .split(/ (?:and )?/)) {
    const [scale, number] = [SCALES[word], SMALL.get(word)];
    if (scale === undefined && number === undefined) return undefined;
    if (scale === 100) last = Math.max(1, last) * scale;
    else if (scale) [all, last] = [(all + Math.max(1, last)) * scale, 0];
    else last += number ?? 0;
  }
  return all + last;
}

/** Nobody takes twelve houses for 355 of them. */
const FARTHEST = 3;

function isNear(one: SaidFigure, other: SaidFigure): boolean {
  const [less = 0, more = 0] = [amountOf(one) ?? -1, amountOf(other) ?? -1].toSorted((a, b) => a - b);
  return less >= 0 && more <= less * FARTHEST;
}

const isMonth = ({ value }: SaidFigure) => new RegExp(`^(?:end of )?${MONTH}$`, 'u').test(value);

/** Whether the later one can be meant instead: "four" for "three keys" and for "half past three", but neither "four weeks" nor a day. */
export function canReplace(later: SaidFigure, earlier: SaidFigure): boolean {
  if (later.value === earlier.value) return false;
  if (later.kind === 'day' || earlier.kind === 'day')
    return later.kind === earlier.kind && !isSameFigure(earlier, later) && (!isMonth(later) || isMonth(earlier));
  if (later.kind === 'clock' || earlier.kind === 'clock')
    return later.kind === earlier.kind || (later.kind === 'number' && later.thing === '');
  if (!isNear(later, earlier)) return false;
  return later.kind === 'number' ? later.thing === '' || later.thing === earlier.thing : later.kind === earlier.kind;
}

const WEEKDAY_BEFORE = new RegExp(`^${WEEKDAY},? the `, 'u');
const withoutUnit = ({ value }: SaidFigure) => value.replace(UNIT, '');

/** "Friday the third of October" is the third of October. */
const dateIn = ({ value }: SaidFigure) => value.replace(WEEKDAY_BEFORE, '');
const beginsWith = (whole: string, part: string) => `${whole} `.startsWith(`${part} `);

/** A day can be named in short, "the 3rd" for "Friday the 3rd of October", and a sum without its unit. */
export const isSameFigure = (one: SaidFigure, other: SaidFigure): boolean =>
  one.kind === 'day' && other.kind === 'day'
    ? beginsWith(other.value, one.value) || beginsWith(dateIn(other), dateIn(one))
    : withoutUnit(one) === withoutUnit(other);

const isNamedInCapitals = (text: string) => new RegExp(`^(?:${WEEKDAY}|${MONTH})`, 'iu').test(text);

/** How the later one is written where the other one stood: "the 4th" for "the 3rd of October" is "the 4th of October". */
function inPlaceOf({ text: old }: SaidFigure, { text: later }: SaidFigure): string {
  const sign = /^[$€£](?=\d)/.exec(old)?.[0] ?? '';
  const month = /^(?:the )?\S+( of \p{L}+)$/iu.exec(old)?.[1] ?? '';
  const whole = (/^\d/.test(later) ? sign : '') + later + (/^the \S+$/i.test(later) ? month : '');
  if (isNamedInCapitals(whole)) return whole;
  const [first, rest] = [whole.charAt(0), whole.slice(1)];
  return (/^\p{Lu}/u.test(old) && !isNamedInCapitals(old) ? first.toUpperCase() : first.toLowerCase()) + rest;
}

/** Other days are named without it: "today", "next week". */
const AFTER_ON = new RegExp(`^(?:the |\\d|${WEEKDAY}|${MONTH})`, 'iu');

const HAS_PREPOSITION = /(?:^|\b(?:on|by|until|till|before|after|for|from|to|of|is) )$/iu;

/** "First of May, then", "16th." */
const WITHOUT_THE = new RegExp(`^(?:${anyOf(ORDINALS)} of |\\d{1,2}(?:st|nd|rd|th)(?: |$))`, 'iu');

/** The text with the later one in place of the other: "on Friday" becomes "today", and "today" "on Friday". */
export function replaceFigure(text: string, old: SaidFigure, said: SaidFigure, end = old.at + old.text.length): string {
  const later = WITHOUT_THE.test(said.text)
    ? { ...said, text: `the ${said.text.toLowerCase().replace(/(?<= of )\p{L}+$/u, capitalized)}` }
    : said;
  const [lead, after] = [text.slice(0, old.at), text.slice(end)];
  // "The Thursday" becomes "the 3rd".
  const before = /^the /iu.test(later.text) ? lead.replace(/(?<=^|\s)the $/iu, '') : lead;
  const isAfterOn = later.kind === 'day' && AFTER_ON.test(later.text);
  const needsOn = isAfterOn && !AFTER_ON.test(old.text) && !HAS_PREPOSITION.test(before);
  const begin = later.kind === 'day' && !isAfterOn ? before.replace(/(?<=^|\s)on $/iu, '') : needsOn ? `${before}on ` : before;
  const whole = inPlaceOf(old, later);
  // "Two pounds" becomes "£1.50", and "eight o'clock" becomes "8:30".
  const unit = /^[$€£]/.test(whole) ? /^ (?:euros?|dollars?|pounds?|bucks)\b/iu : /\d:\d|past|quarter|noon/.test(whole) && /^ o['’]clock/iu;
  const changed = begin + whole + (unit ? after.replace(unit, '') : after);
  return old.at === 0 ? capitalized(changed) : changed;
}

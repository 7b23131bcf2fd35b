import {
  anyOf,
  GERMAN_MONTHS,
  GERMAN_NUMBERS,
  GERMAN_WEEKDAYS,
  MONTHS,
  NUMBERS,
  ORDINALS,
  NUMBER as SMALL_NUMBER,
  WEEKDAYS,
} from '../../language/date-words.ts';
import { anyPhrase, either, isOneOf, mentions, type Words } from '../../language/phrases.ts';
import { capitalized } from '../../language/wording.ts';

/** Tells by how a text looks whether it can answer a question: "When …?" wants a day or a time, "How much …?" a number. */

export type Look = Pick<RegExp, 'test'>;

const inList = (...words: readonly string[]) => words.join(', ');

const NUMBER = either(
  /\d/,
  mentions(
    inList(
      ...[...NUMBERS, ...GERMAN_NUMBERS.slice(1, 10), 'hundert, tausend'],
      'thirteen, fifteen, twenty, thirty, forty, fifty, sixty, seventy, eighty, ninety, hundred, thousand, million, half, twice',
    ),
  ),
);
const MONEY = either(/[€$£]/, mentions('euro, cent, dollar, pound, thousand, percent, free'));
const DURATION = mentions(
  'second, minute, hour, day, night, week, month, year, cm, metre, meter, minuten, stunde, stunden, tage, wochen, monate',
);
const END = /\b(?:by|until|till|before|within|bis|due|end of) [\p{L}\d]/iu;
const DATES = inList(
  ...[...WEEKDAYS, ...MONTHS, ...GERMAN_WEEKDAYS, ...GERMAN_MONTHS],
  'spring, summer, autumn, winter, morning, afternoon, evening',
);
export const TIME: Look = either(
  new RegExp(`\\d[:.]\\d\\d|\\d(?:st|nd|rd|th| ?[ap]\\.?m)\\b|\\b(?:at|before|after|until|by|around) ${SMALL_NUMBER}\\b`, 'i'),
  mentions(inList(DATES, ...ORDINALS.slice(3), 'today, tonight, tomorrow, noon, midnight, half past, quarter past, quarter to, week, uhr')),
);
const PLACE = either(
  new RegExp(
    `(?<![\\p{L}\\d'’])${anyPhrase('in, at, on, under, behind, beside, next to, near, above, below, inside, between, im, am, bei, unter, hinter, neben')} (?!(?:the )?${anyPhrase(`${DATES}, end`)}s?(?![\\p{L}\\d]))\\p{L}`,
    'iu',
  ),
  mentions('street, road, floor, level, has, is with, are with'),
);
const SOMEBODY =
  /(?<=[\p{L}\d,;:] )\p{Lu}\p{Ll}+|^\p{Lu}\p{Ll}+ (?:is|was|ha[sd]|does|will|can|said|got|borrowed|lent|gave|brought|(?:take|want|like|know|live|work)s?)\b|\b(?:i|s?he|me|we|mrs?|dr|my (?:sister|brother|mother|father|boss|wife|husband))\b/u;

export const HELPER = '(?:is|are|was|were|do|does|did|has|have|had|can|could|will|would|should|must|may)';
/** By such words "how" asks for a measure. */
export const MEASURES = `long far soon old much many big high wide tall often heavy expensive large warm late early
  lange alt viel viele groß hoch`;
const isMeasure = isOneOf(MEASURES);
const ASKED = new RegExp(
  `\\b(?:how|wie|what|which) (?<asked>\\p{L}+)(?: (?!${HELPER}\\b)(?<thing>\\p{L}+))?(?<isLimit> (?:can|may|am i allowed))?`,
  'giu',
);

const LIMIT = mentions('up to, at most, not more, maximum, allowed, only, no, until, limit');
/** "How long", "which day" */
const OF_ASKED: readonly (readonly [isAsked: (word: string) => boolean, answer: Look])[] = [
  [isOneOf('long far soon lange'), either(DURATION, END)],
  [isOneOf('time day date month week'), TIME],
  [isOneOf('place street floor room'), PLACE],
  [isOneOf('may'), LIMIT],
  [isOneOf('old'), mentions('born, birthday, age, old, turn')],
  [isOneOf('expensive'), MONEY],
  [isMeasure, NUMBER],
];

/** By the word that "how" or "which" asks for. "How much flour" is a number, but "How much is it" money. */
function lookOfAsked(question: string): Look | undefined {
  for (const { groups: { asked = '', thing = 'money', isLimit } = {} } of question.toLowerCase().matchAll(ASKED)) {
    if (isMeasure(asked) && isLimit) return LIMIT;
    if (asked === 'much' && (thing === 'money' || thing === 'rent')) return MONEY;
    const look = OF_ASKED.find(([isAsked]) => isAsked(asked))?.[1];
    if (look) return look;
  }
  return undefined;
}

/** What else a question asks for, and how a text looks that names it. The first that fits counts. */
const ANSWERS: readonly (readonly [asked: Words, answer: Look])[] = [
  [mentions('email, e-mail'), /\S@\S/],
  [mentions('phone number, telephone number, mobile number, hotline'), /(?:\d[ /-]?){8}/],
  [mentions('until when, by when, till when, deadline, bis wann'), END],
  [mentions('price, cost, salary, earn, budget, fee, deposit, discount, a night, a week, a month, a year, a head, per, kostet'), MONEY],
  [mentions('size'), either(NUMBER, mentions('small, medium, large, xs, s, m, l, xl, xxl'))],
  [mentions('number, code, pin'), NUMBER],
  [mentions('when, date, birthday, expire, wann'), TIME],
  [mentions('where, wo'), PLACE],
  [mentions('who, whom, whose, wer, wem, wen'), SOMEBODY],
  [mentions('why, how come, warum'), mentions('because, since, so that, too, only, not enough, want to, as it, due to, weil, damit')],
];

const WHEN_FIRST = /^(?:(?:and|so|but) )?when\b/i;

/** "What's there to do?", "Everything about Lisbon" */
export const EVERYTHING =
  /\b(?:all|everything) (?:(?:that )?(?:i|we|you) \w+ )?(?:about|on|of|for)\b|\b(?:note|noted|write|wrote|written|told you) about\b|\bwhat\b.* (?:to do|promised?)$/i;

/** "What did I write about Lisbon?" asks for all of it. */
export const ASKS_FOR_ALL =
  /\b(?:all|everything|anything|every|list|which \p{L}+s|(?:tell me|what (?:do|did|have|was|is) \p{L}+.*) about|what (?:did|have) i|habe ich)\b/iu;

const ASKS_FOR_NAME = mentions('called, name');

const DAYS = [...WEEKDAYS, ...MONTHS].map(capitalized);

/** "What is Anna's cat called?" isn't answered by Anna's name. */
const otherNameThan = (names: readonly string[]): RegExp =>
  new RegExp(`["“]|(?<=[\\p{L}\\d,;:.] )(?!${anyOf([...names, ...DAYS])}(?!\\p{L}))\\p{Lu}\\p{L}+`, 'u');

/** How an answer to the question looks, where the question tells. It may be a part of a message. */
export function lookOf(question: string, message = question): Look | undefined {
  if (ASKS_FOR_ALL.test(question)) return undefined;
  if (ASKS_FOR_NAME.test(question)) return otherNameThan(message.match(/\p{Lu}\p{L}+/gu) ?? []);
  // "When is the budget meeting?"
  if (WHEN_FIRST.test(question)) return TIME;
  return lookOfAsked(question) ?? ANSWERS.find(([asked]) => asked.test(question))?.[1];
}

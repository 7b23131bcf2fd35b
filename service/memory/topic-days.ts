import { ANY_WEEKDAY, anyOf, MONTH, numbered, ORDINALS } from '../language/date-words.ts';

/** Tells on which day something is to be, as people say it and write it: "The swap is on the seventeenth of April". */

const IN_WORDS = numbered(ORDINALS);
const DAY = `(?:\\d{1,2}(?:st|nd|rd|th)?|${anyOf(ORDINALS)})(?![\\p{L}\\d-])`;
const DATE = `(?:(?:${ANY_WEEKDAY},? )?(?:the )?(?<day>${DAY})(?: of)? (?<month>${MONTH})|(?<monthFirst>${MONTH}) (?<dayBehind>${DAY})|the (?<dayAlone>\\d{1,2}(?:st|nd|rd|th)|${anyOf(ORDINALS)}(?=[,.;!]|$| now)))(?!\\p{L})`;
/** What is to be done by a day, or before it, is something else. */
const BETWEEN = "(?:(?!(?:after|before|by|for|from|needs?|not|since|till|until)(?!\\p{L}))[\\p{L}’'-]+,? ){0,5}?";

export interface DayOfYear {
  readonly day: number;
  /** Nothing in "the 24th" */
  readonly month: string | undefined;
}

/** The day that a text gives for something. */
export function daySaidOf(thing: string, text: string): DayOfYear | undefined {
  const name = thing.replace(/[^\p{L}\p{N}]+/gu, '.');
  const said = new RegExp(
    `(?<!\\p{L})${name}(?:[.!] (?:now )?it)?(?::| on| to|['’]s| is| will| has| moves?| moved| takes place),? ${BETWEEN}${DATE}`,
    'iu',
  ).exec(text)?.groups;
  const day = (said?.day ?? said?.dayBehind ?? said?.dayAlone ?? '').toLowerCase();
  return day ? { day: IN_WORDS[day] ?? Number.parseInt(day, 10), month: (said?.month ?? said?.monthFirst)?.toLowerCase() } : undefined;
}

export const isSameDay = (one: DayOfYear, other: DayOfYear): boolean =>
  one.day === other.day && (!one.month || !other.month || one.month === other.month);

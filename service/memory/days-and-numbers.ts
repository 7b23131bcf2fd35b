import { ANY_WEEKDAY, MONTH, NUMBER, NUMBERS } from '../language/date-words.ts';
import { fold } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { stemsIn } from './taken-back.ts';

/** Reads the days, times and numbers in what somebody tells, and puts others in their place. */

/** Found one after the other, as a number can be each of them */
const FIGURES = [
  ['weekday', new RegExp(`(?<!\\p{L})(?<value>${ANY_WEEKDAY})s?(?!\\p{L})`, 'giu')],
  ['date', new RegExp(`(?<!\\d)(?<value>\\d{1,2})(?:(?:st|nd|rd|th)(?:(?: of)? ${MONTH})?|(?: of)? ${MONTH})(?!\\p{L})`, 'giu')],
  ['date', new RegExp(`(?<!\\p{L})${MONTH} (?<value>\\d{1,2})(?!\\d)`, 'giu')],
  [
    'time',
    /(?<![\p{L}\d])(?<value>(?:half(?: past)?|(?:quarter|five|ten|twenty) (?:past|to)) [\p{L}\d]+|\d{1,2}[:.]\d\d|\d{1,2}(?= ?[ap]\.?m\b)|noon|midnight)(?!\d)(?: ?[ap]\.?m\b)?/giu,
  ],
  ['time', new RegExp(`(?<=(?<!\\p{L})(?:at|until|till|from|by|before|after) )(?<value>\\d{1,2}|${NUMBER})(?![\\p{L}\\d])`, 'giu')],
  // "Eighty-three" is no three.
  ['number', new RegExp(`(?<![\\p{L}\\d]|\\p{L}-)(?<value>\\d+(?:[.,]\\d+)*|(?!one)${NUMBER})(?![\\p{L}\\d])`, 'giu')],
] as const;
export type Kind = (typeof FIGURES)[number][0];
export const KINDS: readonly Kind[] = ['weekday', 'date', 'time', 'number'];

const inDigits = (value: string): string =>
  fold(value)
    .replace(/^(sun|mon|tue|wed|thu|fri|sat).*/, '$1')
    .replace(/\p{L}+/gu, (word) => (NUMBERS.includes(word) ? String(NUMBERS.indexOf(word) + 1) : word))
    .replace(/[.:]00$/, '');

export interface Figure {
  readonly kind: Kind;
  readonly value: string;
  /** As it was written, with its month: "12 June" */
  readonly text: string;
  readonly start: number;
  /** What a number counts: "year" for "two years ago", "day" for "20 a day" */
  readonly counted?: string | undefined;
  /** "Since 2016" */
  readonly isYear: boolean;
}

const YEAR = /^(?:19|20)\d\d$/;
const BEFORE_YEAR = /(?<!\p{L})(?:in|since|from|of|until|till|by|before|after) $/iu;
const COUNTED = /^ (?:(?:or|to) \S+ )?(?:an? )?(?<counted>\p{L}+)/u;

/** Whether one can stand in the place of the other. Coffees aren't hours, and nobody is 2016 years old. */
export function areAlike(one: Figure, other: Figure): boolean {
  if (one.kind !== other.kind || (one.counted && other.counted && one.counted !== other.counted)) return false;
  return (!one.isYear && !other.isYear) || [one, other].every(({ value }) => YEAR.test(value));
}

/** Whether others hold the same day, time or number. */
export const isIn = (figure: Figure, others: readonly Figure[]): boolean =>
  others.some(({ kind, value }) => kind === figure.kind && value === figure.value);

/** Those of a text, and the text without them. */
export function figuresIn(text: string): { readonly figures: readonly Figure[]; readonly rest: string } {
  const figures: Figure[] = [];
  let rest = text;
  for (const [kind, pattern] of FIGURES) {
    for (const { 0: found, index, groups } of rest.matchAll(pattern)) {
      const behind = kind === 'number' ? COUNTED.exec(text.slice(index + found.length))?.groups?.counted : undefined;
      const value = inDigits(groups?.value ?? '');
      const isYear = YEAR.test(value) && BEFORE_YEAR.test(text.slice(0, index));
      figures.push({ kind, value, text: found, start: index, counted: stemsIn(behind ?? '')[0], isYear });
    }
    rest = rest.replace(pattern, (found) => '#'.repeat(found.length));
  }
  return { figures, rest };
}

export const withoutFigures = (text: string): string => figuresIn(text).rest.replace(/#+/g, ' ');

const HAS_MONTH = new RegExp(`(?<!\\p{L})${MONTH}(?!\\p{L})`, 'iu');
const DAY_OF_MONTH = /\d{1,2}(?:st|nd|rd|th)?/i;
/** "The 22nd" is no longer the Tuesday that the 20th was. */
const ITS_WEEKDAY = new RegExp(`(?<!\\p{L})${ANY_WEEKDAY},? (?=(?:the )?$)`, 'iu');

/** "21 June", for "12 June" and "the 21st", and "Mondays", for "Tuesdays" and "Monday" */
function inPlaceOf(old: Figure, { kind, text }: Figure): string {
  if (kind === 'weekday') {
    const day = text.replace(/(?<=day)s?$/i, /days$/i.test(old.text) ? 's' : '');
    return /^\p{Lu}/u.test(old.text) ? capitalized(day) : day;
  }
  if (kind === 'number') return /^\p{Lu}/u.test(old.text) ? capitalized(text) : text.toLowerCase();
  if (kind !== 'date') return text;
  if (HAS_MONTH.test(text)) return text.replace(/(?<=\d)(?:st|nd|rd|th)(?: of)?/i, '');
  return old.text.replace(DAY_OF_MONTH, (day) => (/\D/.test(day) ? text : text.replace(/\D+/g, '')));
}

/** "…, so the review is on a Monday" */
const CONSEQUENCE = /,? so (?!(?:it|that|they|s?he)(?!\p{L})).*/iu;

/**
 * What somebody has told, with the day, time or number that they give in its place later: the rest of it still holds. Nothing where
 * another one could be meant, or something else has changed.
 */
export function withFiguresOf(later: string, told: string): string | undefined {
  const [{ figures: before }, { figures: after }] = [figuresIn(told), figuresIn(later.replace(CONSEQUENCE, ''))];
  const others = after.filter((figure) => !isIn(figure, before));
  // "The 9th, a Sunday", where no weekday was told
  const isWithDate = others.some(({ kind }) => kind === 'date') && !before.some(({ kind }) => kind === 'weekday');
  const said = others.filter(({ kind }) => kind !== 'weekday' || !isWithDate);
  const changes = said.map((figure) => {
    const old = before.filter((each) => areAlike(each, figure));
    // "The 8th, not the 9th"
    const named = old.filter((each) => isIn(each, after));
    return { figure, old: old.length > 1 ? named : old };
  });
  const isDated = before.some(({ kind }) => kind === 'date');
  const isSure = changes.every(
    ({ figure: { kind }, old }) =>
      old.length === 1 &&
      said.filter((each) => each.kind === kind).length === 1 &&
      (kind !== 'weekday' || !isDated || said.some((each) => each.kind === 'date')),
  );
  if (!isSure || changes.length === 0) return undefined;
  const isOtherWeekday = said.some(({ kind }) => kind === 'weekday');
  let right = told;
  for (const { figure, old } of changes.toSorted((one, other) => (other.old[0]?.start ?? 0) - (one.old[0]?.start ?? 0))) {
    const [place] = old;
    if (!place) continue;
    const isDate = figure.kind === 'date';
    const lead = right.slice(0, place.start).replace(isDate && !isOtherWeekday ? ITS_WEEKDAY : /$/, '');
    const isWhole = isDate && HAS_MONTH.test(figure.text);
    right = (isWhole ? lead.replace(/the $/i, '') : lead) + inPlaceOf(place, figure) + right.slice(place.start + place.text.length);
  }
  return right;
}

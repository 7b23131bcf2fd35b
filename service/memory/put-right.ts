import { escapePattern } from '../../common/escape-pattern.ts';
import { NUMBER } from '../language/date-words.ts';
import { isAsking, sentencesOf } from '../language/language.ts';
import { stemOf } from '../language/stem.ts';
import { capitalized, closed } from '../language/wording.ts';
import { isFirstName } from '../people/first-names.ts';
import { withFiguresOf, withoutFigures } from './days-and-numbers.ts';
import { isStatement } from './remembered.ts';
import { insteadOfNamed, isOrder, isValue, partsOf, stemsIn, withoutMarks } from './taken-back.ts';

/**
 * Puts right what somebody told by what they say next: "My brother Otto is deaf in one ear" and "Sorry, the left ear, and it's
 * Emil, not Otto". Where it isn't certain what takes the place of what, nothing is changed.
 */

const DETERMINER = new RegExp(`^(?:the|an?|my|our|his|her|their|both|each|\\d+|${NUMBER})$`, 'i');
const PREPOSITION = 'at|in|on|to|with|from|by|for|near|behind|under|above|below|after|before|of';
/** Nothing of a correction is lost with it. */
const LEAD =
  /^(?:(?:and|but) )?(?:(?:it|that|s?he|they)(?:['’](?:s|re)| is| are| was)(?: called)? |(?:his|her|its|the|their) name(?:['’]s| is) )?/iu;
const TRAIL = /,? (?:it(?:['’]s| is| was)(?: called)?|i think|of course|sorry|instead)$/iu;
/** Before the end of a sentence, they lead to the one thing that it is about. */
const LEADING =
  "(?:(?:allergic|called|named)(?: to)?|(?:can[’']t|cannot|doesn[’']t|don[’']t|can|to|not) (?:eat|drink|have|take|stand|like|use)|eats|drinks|takes|likes|hates|loves|needs|prefers)";

/** What a text is with a part of a correction; nothing where the part doesn't fit. */
type Exchange = (text: string, part: string) => string | undefined;

const wholly = (text: string): RegExp => new RegExp(`(?<![\\p{L}\\p{N}])${escapePattern(text)}(?![\\p{L}\\p{N}])`, 'giu');
const asBefore = (value: string, before: string): string => (/^\p{Lu}/u.test(before) ? capitalized(value) : value);

function exchangeOnce(text: string, place: RegExp, value: string): string | undefined {
  return text.match(place)?.length === 1 ? text.replace(place, (before) => asBefore(value, before)) : undefined;
}

const withoutArticle = (text: string): string => text.replace(/^(?:the|an?) /i, '');

/** "Emil, not Otto" */
const byName: Exchange = (text, part) => {
  const { value = '', wrong = '' } = insteadOfNamed(part) ?? {};
  if (!wrong) return undefined;
  const place = wholly(wrong);
  return place.test(text)
    ? text.replace(place, (before) => asBefore(value, before))
    : exchangeOnce(text, wholly(withoutArticle(wrong)), withoutArticle(value));
};

/** "The 22nd", "11 Quay Street" */
const byFigure: Exchange = (text, part) => {
  const known = new Set(stemsIn(text));
  const isAlone = stemsIn(withoutFigures(part)).every((stem) => known.has(stem));
  return isAlone ? withFiguresOf(part, text) : undefined;
};

/** "It's sesame he can't eat" */
const byDeed: Exchange = (text, part) => {
  const { value = '', deed = '' } =
    /^it(?:['’]s| is| was) (?<value>.+?) (?:that )?(?:i|we|s?he|it|they) (?<deed>\p{L}.+)$/iu.exec(part)?.groups ?? {};
  return value ? exchangeOnce(text, new RegExp(`(?<=(?<!\\p{L})${escapePattern(deed)} )[^,.;!]+`, 'giu'), value) : undefined;
};

interface Placed {
  readonly word: string;
  readonly start: number;
  readonly end: number;
}
const placesIn = (text: string): Placed[] =>
  [...text.matchAll(/[\p{L}\p{N}][\p{L}\p{N}'’-]*/gu)].map(({ 0: word, index }) => ({ word, start: index, end: index + word.length }));

/** "The left ear", after "deaf in one ear" */
const byThing: Exchange = (text, part) => {
  const value = part.replace(new RegExp(`^(?:${PREPOSITION}) `, 'i'), '');
  const said = value.split(' ');
  const words = placesIn(text);
  const thing = stemOf(said.at(-1) ?? '');
  const found = words.filter(({ word }) => stemOf(word) === thing);
  const at = found[0] ? words.indexOf(found[0]) : -1;
  if (found.length !== 1 || said.length < 2 || said.length > 4) return undefined;
  const [before, first] = [words[at - 1], words[at - 2]];
  const isBare = before !== undefined && DETERMINER.test(before.word);
  const isLed = !isBare && first !== undefined && DETERMINER.test(first.word);
  const isWhole = DETERMINER.test(said[0] ?? '');
  const start = isWhole ? (isBare ? before : isLed ? first : undefined)?.start : isLed ? before?.start : undefined;
  return start === undefined ? undefined : text.slice(0, start) + asBefore(value, text.slice(start)) + text.slice(words[at]?.end);
};

/** "At the library", after "We meet at the museum" */
const byPlace: Exchange = (text, part) => {
  const { lead = '' } = new RegExp(`^(?<lead>${PREPOSITION}) (?:\\S+ ?){1,4}$`, 'i').exec(part)?.groups ?? {};
  const place = new RegExp(`\\b${lead} (?:(?!(?:${PREPOSITION}|and|or|is|are)\\b)[^\\s,;.!]+ ?){1,4}(?=[.!]?$)`, 'giu');
  return lead && text.match(wholly(lead))?.length === 1 ? exchangeOnce(text, place, part) : undefined;
};

const isName = (text: string): boolean => /^(?:(?:dr|mrs?|ms)\.? )?\p{L}+$/iu.test(text) && (isFirstName(text) || /^\p{Lu}/u.test(text));

/** "Emil", or "sesame" */
const byItself: Exchange = (text, part) => {
  if (!/^[\p{L}'’-]+(?: [\p{L}'’-]+)?$/u.test(part)) return undefined;
  const names = placesIn(text).filter(({ word }) => isFirstName(word) && /^\p{Lu}/u.test(word));
  if (isFirstName(part) && names.length > 0)
    return names.length === 1 ? exchangeOnce(text, wholly(names[0]?.word ?? ''), capitalized(part)) : undefined;
  const last = isName(part) ? '(?:called|named|is)' : LEADING;
  const end = new RegExp(
    `(?<=(?<!\\p{L})${last} )${isName(part) ? '\\p{Lu}' : '\\p{Ll}'}[\\p{L}'’-]*(?:\\.? \\p{Lu}[\\p{L}'’-]*)?(?=[.!]?$)`,
    'gu',
  );
  return exchangeOnce(text, end, part);
};

const EXCHANGES = [byName, byFigure, byDeed, byThing, byPlace, byItself];

/** "I had last year's letter" only says why. */
const REASON = /^(?:i|we) (?:always |just )?(?:forgot|got|had|looked|mis\p{L}+|mixed|read|swap\p{L}*|thought|was|were)(?!\p{L})/iu;
/** "No, 16. 18 is next door" */
const apart = (sentence: string): string[] => sentence.split(/(?<=\d[.!]) (?=\d)/);

/** What somebody told in some lines, with a correction. Nothing where that isn't certain. */
export function putRight(lines: readonly string[], correction: string): readonly string[] | undefined {
  const right = [...lines];
  const isSaidBy = lines.map((line) => new Set(stemsIn(line)));
  for (const part of sentencesOf(correction).flatMap(apart).map(withoutMarks).flatMap(correctingParts)) {
    const value = part.replace(LEAD, '').replace(TRAIL, '');
    const exchanged = right.map((line) => {
      for (const exchange of EXCHANGES) {
        const found = exchange(line, part) ?? exchange(line, value);
        if (found !== undefined) return found;
      }
      return undefined;
    });
    for (const [at, line] of exchanged.entries()) right[at] = line ?? right[at] ?? '';
    if (exchanged.some((line) => line !== undefined)) continue;
    // "18 is next door" tells of the wrong number, which is gone by now.
    const stems = stemsIn(part).filter((stem) => !/\d/.test(stem) || right.some((line) => stemsIn(line).includes(stem)));
    const about = isSaidBy.findIndex((known) => stems.some((stem) => known.has(stem)));
    // "Peanuts are fine" belongs to it, and "he moved" is only why.
    if (about >= 0 && isStatement(part)) right[about] = `${closed(right[about] ?? '')} ${capitalized(part)}.`;
    else if (about >= 0 || isValue(part)) return undefined;
  }
  const isRight = lines.some((line, at) => right[at]?.startsWith(line.replace(/[.!]$/, '')) === false);
  return isRight ? right : undefined;
}

const correctingParts = (sentence: string): string[] =>
  isOrder(sentence) || isAsking(sentence) ? [] : partsOf(sentence).filter((part) => !REASON.test(part));

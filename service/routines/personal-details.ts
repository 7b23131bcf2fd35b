import { wordsOf } from '../language/language.ts';
import { fold, stemOf } from '../language/stem.ts';
import { isFirstName } from '../people/first-names.ts';

/** Tells what of a text says whose it is. What isn't sure counts as personal: nobody can take back what others have read. */

const DIGIT = '\\p{Nd}';
const APART = '[\\s()./–-]{0,3}';
/** "2026/27" beside no other number is no telephone number. */
const YEARS = new RegExp(`(?<!${DIGIT}${APART})(?:19|20)${DIGIT}{2}(?:[/–-](?:(?:19|20)?${DIGIT}{2}))?(?!${APART}${DIGIT})`, 'gu');
const CONTACTS = [
  // Mail addresses, and names as they are in many networks.
  /@/u,
  // "https://example.com", "example.com/anna"
  /\p{L}:\/\/|[\p{L}\p{N}]\.\p{L}{2,}/u,
  new RegExp(`${DIGIT}(?:${APART}${DIGIT}){5,}`, 'u'),
];
/** They are written without spaces between words. */
const UNDIVIDED = /\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Thai}/u;

const wordsIn = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? [];
const stemsOf = (words: readonly string[]) => words.map((word) => stemOf(word));

/** "Anna Silva" is also "Anna", "Annas" and "Mrs Silva". */
const partsOf = (name: string): string[] => {
  const [first, ...others] = wordsIn(name);
  return stemsOf([...(first ? [first] : []), ...wordsOf(others.join(' '))]);
};

const CAPITALISED = /\p{Lu}\p{L}+(?:[ -]\p{Lu}\p{L}+)*/gu;

/** Whoever a text calls by a usual first name, with the names that follow it: "Anna Schmidt". */
export const peopleNamedIn = (text: string): string[] =>
  (text.match(CAPITALISED) ?? []).flatMap((name) => {
    const words = wordsIn(name);
    const first = words.findIndex((word) => isFirstName(word) || isFirstName(word.replace(/s$/, '')));
    return first === -1 ? [] : words.slice(first).join(' ');
  });

/** Answers whether a text names one of these people, or says how somebody can be reached. */
export function personalDetails(names: readonly string[]): (text: string) => boolean {
  const parts = new Set(names.flatMap(partsOf));
  const undivided = names.filter((name) => UNDIVIDED.test(name)).map((name) => fold(name.trim()));
  return (text) =>
    CONTACTS.some((pattern) => pattern.test(text.replace(YEARS, ' '))) ||
    stemsOf(wordsIn(text)).some((stem) => parts.has(stem)) ||
    undivided.some((name) => fold(text).includes(name));
}

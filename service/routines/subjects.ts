import { wordsIn, wordsOf } from '../language/language.ts';
import { isFirstName } from '../people/first-names.ts';

/** What somebody wants to know of, and whether a text is about it. */

/** Of several words, a text has to hold more than this for it to be about them. */
const LEAST_SHARE = 0.5;

/** "Contoso and Prague" are two. */
const BETWEEN = /\s*(?:[,;]|(?<!\p{L})(?:and|or|as well as|plus)(?!\p{L})|[&/](?=\s))\s*/iu;

/** What only says of which kind the named one is: "project Phoenix", "our customer Contoso", "the Phoenix team". */
const KIND =
  /^(?:projects?|clients?|customers?|company|companies|firm|suppliers?|vendors?|partners?|teams?|products?|brand|accounts?|colleagues?|boss|candidates?|city|town|topics?|news|updates?)$/i;

/** "Mrs Whitworth" is "Whitworth" to most. */
const TITLE = /(?<!\p{L})(?:mrs?|ms|miss|dr|prof)\.? (?=\p{L})/giu;

/** "Cinemas closing or opening": alone, that tells of no subject. */
const isDeed = (part: string) => /^\p{Ll}+ing$/u.test(part.trim());

/** "Contoso and Prague": each of them counts alone. */
export function subjectsIn(wanted: string): readonly string[] {
  const parts: string[] = [];
  for (const part of wanted.split(BETWEEN).filter((part) => wordsOf(part).length > 0)) {
    if (isDeed(part) && parts.length > 0) parts.push(`${parts.pop()} ${part}`);
    else parts.push(part);
  }
  return parts.length > 0 ? parts : [wanted];
}

/** The words that a text has to hold. */
function tellingWords(subject: string): string[] {
  const words = wordsOf(subject.replace(TITLE, ''));
  const others = words.filter((word) => !KIND.test(word));
  return others.some((word) => /^[\p{Lu}\d]/u.test(word) || isFirstName(word)) ? others : words;
}

/** "Nora Weber" is just "Nora" to those who know her, but "Nora Lind" is somebody else. */
function isCalled(text: string, [first = '', last = '', ...others]: readonly string[]): boolean {
  if (!isFirstName(first) || !/^\p{Lu}/u.test(last) || others.length > 0) return false;
  const names = [...text.matchAll(new RegExp(`(?<!\\p{L})${first}(?!\\p{L})`, 'giu'))];
  return names.some(({ index }) => !/^ \p{Lu}/u.test(text.slice(index + first.length)));
}

function isAboutOne(text: string, subject: string): boolean {
  const words = tellingWords(subject);
  return words.length > 0 && (wordsIn(text, words, false).length > words.length * LEAST_SHARE || isCalled(text, words));
}

/** Whether a text holds most of the words of something that somebody wants to know of. */
export const isAbout = (text: string, wanted: string): boolean => subjectsIn(wanted).some((subject) => isAboutOne(text, subject));

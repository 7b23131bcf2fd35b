import { stemOf } from '../../language/stem.ts';

/**
 * Lists of words, written as one text, that count in all their regular forms. "Opening" is none of "open": such forms are
 * things of their own, and stand in a list where they count.
 */

export const splitWords = (words: string): string[] => words.split(/\s+/);
const phrasesOf = (words: string) => words.split(',').map((phrase) => phrase.trim());

/** Finds any of them in a text. A comma parts those of several words: "phone number, hotline". */
export const anyWord = (words: string): RegExp =>
  new RegExp(`(?<![\\p{L}\\d'’])(?:${phrasesOf(words).join('|')})(?:(?<=\\p{L}{3})(?:e?s|(?<=[^e]e)d|ed))?(?![\\p{L}\\d])`, 'iu');

/** Tells whether a word is one of them. */
export function isOneOf(...lists: readonly string[]): (word: string) => boolean {
  const words = new Set(lists.flatMap(splitWords));
  const stems = new Set([...words].map(stemOf));
  return (word) => words.has(word.toLowerCase()) || (!word.toLowerCase().endsWith('ing') && stems.has(stemOf(word)));
}

/** Whatever somebody asks for, such words say no more of it than how much, how new or in which way. */
export const ASKING = `show view display open read see list count pull bring fill catch update sum summary summarize summarise recap overview brief short
  quick whole entire full main last late latest new newest recent previous first next now current already yet`;

import { anyOf } from './date-words.ts';
import { stemOf } from './stem.ts';

/**
 * Holds what people say and write against plain lists of words and phrases, whatever its capitals and marks are. "I’m" counts as
 * "i am" on both sides. Commas part the phrases: "thank you, my/the list, tick/cross … off".
 */

/** Like a pattern, but made of words. */
export type Words = Pick<RegExp, 'test'>;

const IN_FULL: Readonly<Record<string, string>> = { m: 'am', re: 'are', ve: 'have', ll: 'will', d: 'would', s: 'is' };

const inFull = (text: string): string =>
  text
    .toLowerCase()
    .replace(/['’](m|re|ve|ll|d|s)\b/g, (_, ending: string) => ` ${IN_FULL[ending]}`)
    .replace(/\bcan['’]t\b/g, 'can not')
    .replace(/\bwon['’]t\b/g, 'will not')
    .replace(/n['’]t\b/g, ' not');

export const saidWords = (text: string): string[] => inFull(text).match(/[\p{L}\p{N}]+(?:-[\p{L}\p{N}]+)*/gu) ?? [];

export const setOf = (words: string): ReadonlySet<string> => new Set(saidWords(words));

/** The part of a pattern that fits any of these phrases as they are written. */
export const anyPhrase = (phrases: string): string =>
  anyOf(
    phrases.split(/,\s+/).map((phrase) =>
      phrase
        .replace(/\S+\/\S+/g, (words) => `(?:${words.replaceAll('/', '|')})`)
        .replace(/\s+/g, ' ')
        .replace(' … ', ' (?:.* )?'),
    ),
  );

/** One text is held against many lists, and may be a whole report. */
let last = { text: '', words: '  ' };

/** All words of a text, with one blank around each. */
export function spaced(text: string): string {
  if (text !== last.text) last = { text, words: ` ${saidWords(text).join(' ')} ` };
  return last.words;
}

/** The pattern sees the words alone. */
const wordsLike = (phrases: string, patternOf: (any: string) => string): Words => {
  const pattern = new RegExp(patternOf(inFull(anyPhrase(phrases))), 'u');
  return { test: (text) => pattern.test(spaced(text)) };
};

export const holds = (phrases: string): Words => wordsLike(phrases, (any) => ` ${any} `);

export const ends = (phrases: string): Words => wordsLike(phrases, (any) => ` ${any} $`);

/** A text that is one of them, and nothing else but polite. */
export const equals = (phrases: string): Words => wordsLike(phrases, (any) => `^ ${any}(?: please| thanks| thank you)* $`);

/** Whoever says more than this doesn't come to the point with it. */
const MOST_SIGNS = 1000;

/** What begins with a quote or a list is no order, and never fits. */
export function begins(phrases: string): Words {
  const words = wordsLike(phrases, (any) => `^ ${any} `);
  return { test: (text) => /^\s*\p{L}/u.test(text) && words.test(text.slice(0, MOST_SIGNS)) };
}

/** Also finds their regular forms, and parts of "30-minute". "Opening" is none of "open": such forms are things of their own. */
export const mentions = (phrases: string): Words => wordsLike(phrases, (any) => `[ -]${any}(?:(?<=\\p{L}{3})(?:e?s|(?<=[^e]e)d|ed))?[ -]`);

/** A text for which one of these is true. */
export const either = (...all: readonly Words[]): Words => ({ test: (text) => all.some((words) => words.test(text)) });

/** Tells whether a single word is one of them, in any regular form. */
export function isOneOf(...lists: readonly string[]): (word: string) => boolean {
  const words = setOf(lists.join(' '));
  const stems = new Set([...words].map(stemOf));
  return (word) => words.has(word.toLowerCase()) || (!word.toLowerCase().endsWith('ing') && stems.has(stemOf(word)));
}

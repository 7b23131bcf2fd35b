/** Holds what people write against plain lists of words, in one usual form: in small letters, "I’m" as "i am", and without any mark. */

/** Like a pattern, but made of words. */
export interface Words {
  test(line: string): boolean;
}

const IN_FULL: Readonly<Record<string, string>> = { m: 'am', re: 'are', ve: 'have', ll: 'will', d: 'would', s: 'is' };

const usual = (line: string): string =>
  line
    .toLowerCase()
    .replace(/['’](m|re|ve|ll|d|s)\b/g, (_, ending: string) => ` ${IN_FULL[ending]}`)
    .replace(/n['’]t\b/g, ' not');

export const wordsIn = (line: string): string[] => usual(line).match(/[\p{L}\p{N}]+(?:-[\p{L}\p{N}]+)*/gu) ?? [];

export const setOf = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));

/** Without the marks and blanks around it. */
export const bare = (text: string): string => text.replace(/^[\s,]+|[\s.,!…]+$/g, '');

/** Whoever says more than this doesn't come to the point with it. */
const MOST_SIGNS = 1000;
const startOf = (line: string) => wordsIn(line.slice(0, MOST_SIGNS));
/** What begins with a quote or a list is no order. */
const isPlain = (line: string) => /^\p{L}/u.test(line);

/** For each place in it, the words that may stand there. */
type Phrase = readonly ReadonlySet<string>[];
const phrasesIn = (phrases: string): Phrase[] =>
  phrases.split(',').map((phrase) => [...setOf(phrase)].map((place) => new Set(place.split('/'))));
const standsAt = (phrase: Phrase, words: readonly string[], start: number) =>
  phrase.every((place, at) => place.has(words[start + at] ?? ''));

/** A line that holds one of these phrases: "shopping list, my/the task/tasks". */
export function holds(phrases: string): Words {
  const all = phrasesIn(phrases);
  return {
    test(line) {
      const words = startOf(line);
      return words.some((_, start) => all.some((phrase) => standsAt(phrase, words, start)));
    },
  };
}

/** A line that begins with one of these phrases. */
export function begins(phrases: string): Words {
  const all = phrasesIn(phrases);
  return {
    test(line) {
      const words = startOf(line);
      return isPlain(line) && all.some((phrase) => standsAt(phrase, words, 0));
    },
  };
}

/** An order that begins with one of these verbs, and goes on with one of the other words somewhere behind it: "tick the milk off". */
export function orders(verbs: string, others = ''): Words {
  const [first, behind] = [setOf(verbs), setOf(others)];
  return {
    test(line) {
      const [verb = '', ...rest] = startOf(line);
      // "Don't …" orders nothing.
      return isPlain(line) && first.has(verb) && rest[0] !== 'not' && (others === '' || rest.some((word) => behind.has(word)));
    },
  };
}

/** A line for which one of these is true. */
export const oneOf = (...all: readonly Words[]): Words => ({ test: (line) => all.some((words) => words.test(line)) });

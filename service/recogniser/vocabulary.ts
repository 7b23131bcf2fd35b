import { fold } from '../language/stem.ts';

/** What a recogniser knows beside English: the user's own terms. */
export interface Vocabulary {
  readonly words: readonly TaughtWord[];
  readonly spell: Spelling;
}

/** Gives each term its own spelling wherever its words follow each other: answers which text stands for how many of the words. */
export type Spelling = (words: readonly string[]) => readonly Spelt[];

export interface Spelt {
  readonly text: string;
  readonly count: number;
}

export interface TaughtWord {
  readonly word: string;
  /** How it sounds, in the recogniser's alphabet: "Z EH L UW". */
  readonly phones: string;
}

const OWN_NAME = 'Zelu';
const OWN_WORD: TaughtWord = { word: 'zelu', phones: 'Z EH L UW' };

/** Signs around a word, and those that mean something to the recogniser. */
const AROUND = /^["'“”‘’«»<[{]+|["'“”‘’«»>\]},;:.!?]+$|[()]/gu;

/** The words of a term, as the recogniser writes them: in small letters, without accents. */
export const wordsOf = (term: string): string[] =>
  fold(term)
    .split(/[\s/–—-]+/u)
    .map((word) => word.replace(AROUND, ''))
    .filter((word) => /[\p{L}\p{N}]/u.test(word));

/** Nearly every sentence has some of them. Who has the term "IT" or "Will" doesn't want to read "we Will send IT". */
const COMMON_WORDS = new Set(
  (
    'a all am an and any are as at be but by can did do for had has have he her him his how i if in is it its may me my ' +
    'no not now of off on one or our out she so than that the then they this to too up us was we were what when who why will with you your'
  ).split(' '),
);

/** Of two terms with the same words, the first counts. */
export function createSpelling(terms: readonly string[]): Spelling {
  const byFirstWord = new Map<string, { readonly term: string; readonly words: readonly string[] }[]>();
  for (const term of [...terms, OWN_NAME]) {
    const words = wordsOf(term);
    const [first] = words;
    if (first === undefined || (words.length === 1 && COMMON_WORDS.has(first))) continue;
    const others = byFirstWord.get(first);
    if (others) others.push({ term, words });
    else byFirstWord.set(first, [{ term, words }]);
  }
  for (const candidates of byFirstWord.values()) candidates.sort((a, b) => b.words.length - a.words.length);

  return (heard) => {
    const written: Spelt[] = [];
    for (let at = 0; at < heard.length; at += written.at(-1)?.count ?? 1) {
      const match = byFirstWord.get(heard[at] as string)?.find(({ words }) => words.every((word, index) => heard[at + index] === word));
      written.push({ text: match?.term ?? (heard[at] as string), count: match?.words.length ?? 1 });
    }
    return written;
  };
}

export const createVocabulary = (terms: readonly string[], words: readonly TaughtWord[]): Vocabulary => ({
  words,
  spell: createSpelling(terms),
});

/**
 * For who talks to Zelu. Among people who talk to each other, the name would be heard in place of many a "so".
 */
export const withOwnName = ({ words, spell }: Vocabulary): Vocabulary => ({
  words: [OWN_WORD, ...words.filter(({ word }) => word !== OWN_WORD.word)],
  spell,
});

import tokenizer from 'llama-tokenizer-js';

/** The pieces of words that the model reads and writes. */

export const [BEGIN, END] = [1, 2];
/** Those that aren't text stand behind the others. */
export const VOCABULARY = 32_768;

const texts = tokenizer.vocabById;

/** What ends a sentence. */
export const STOPS: readonly number[] = ['.', '?'].map((mark) => texts.indexOf(mark));

export const startsWord = (token: number): boolean => texts[token]?.startsWith('▁') ?? false;
/** Whether a word has ended before it. */
export const canFollowWord = (token: number): boolean => token === END || startsWord(token) || isMark(token);
export const isMark = (token: number): boolean => /^[.,?!:;'"’)-]+$/.test(texts[token] ?? '');

/** The model has learnt from old books, too: "to-morrow". */
const OLD_SPELLING = /\b(to)-(day|night|morrow)\b/gi;

export const textOf = (tokens: readonly number[]): string => {
  const known = tokens.filter((token) => token < texts.length);
  return tokenizer.decode(known, false, true).trim().replace(OLD_SPELLING, '$1$2');
};

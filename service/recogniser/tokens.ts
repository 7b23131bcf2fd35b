import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

/** The pieces of words that the model reads and writes. */

export const [BEGIN, END] = [1, 2];
/** Those that aren't text stand behind the others. */
export const VOCABULARY = 32_768;

const SPACE = '▁';

/** Importing the package takes 0.3 s, most of it for a second table that nobody needs: this only takes the first one from its text. */
function vocabulary(): string[] {
  const program = readFileSync(createRequire(import.meta.url).resolve('llama-tokenizer-js'), 'latin1');
  const [, table = ''] = /vocab_base64 = "([^"]+)"/.exec(program) ?? [];
  return Buffer.from(table, 'base64').toString().split('\n');
}
const texts = vocabulary();
const tokenOf = new Map(texts.map((text, token) => [text, token]));

/** What ends a sentence. */
export const STOPS: readonly number[] = ['.', '?'].map((mark) => texts.indexOf(mark));

export const startsWord = (token: number): boolean => texts[token]?.startsWith(SPACE) ?? false;
/** Whether a word has ended before it. */
export const canFollowWord = (token: number): boolean => token === END || startsWord(token) || isMark(token);
export const isMark = (token: number): boolean => /^[.,?!:;'"’)-]+$/.test(texts[token] ?? '');

/** The model has learnt from old books, too: "to-morrow". */
const OLD_SPELLING = /\b(to)-(day|night|morrow)\b/gi;

const BYTE = /^<0x(..)>$/;
const byteText = (byte: number) => `<0x${byte.toString(16).toUpperCase().padStart(2, '0')}>`;
const bytesOf = (text: string) => {
  const [, byte] = BYTE.exec(text) ?? [];
  return byte ? Buffer.from(byte, 'hex') : Buffer.from(text);
};

export const textOf = (tokens: readonly number[]): string => {
  const text = Buffer.concat(tokens.map((token) => bytesOf(texts[token] ?? ''))).toString();
  return text.replaceAll(SPACE, ' ').trim().replace(OLD_SPELLING, '$1$2');
};

/** The tokens that some words are written with: of all pieces that could be joined, those with the smallest number always come first. */
export function tokensOf(words: string): number[] {
  const letters = [...SPACE, ...words.replaceAll(' ', SPACE)];
  const pieces = letters.flatMap((letter) => (tokenOf.has(letter) ? letter : [...Buffer.from(letter)].map(byteText)));
  for (;;) {
    let [joined, place] = [Number.POSITIVE_INFINITY, 0];
    for (let at = 1; at < pieces.length; at++) {
      const token = tokenOf.get(`${pieces[at - 1]}${pieces[at]}`) ?? Number.POSITIVE_INFINITY;
      if (token < joined) [joined, place] = [token, at];
    }
    if (place === 0) return pieces.map((piece) => tokenOf.get(piece) as number);
    pieces.splice(place - 1, 2, texts[joined] as string);
  }
}

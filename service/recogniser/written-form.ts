import { numberInWords } from '../../common/numbers-in-words.ts';
import type { Word } from './word-times.ts';

/** Mends numbers and times that the model has understood, but writes as nobody would. */

const NUMBERS = new Set(Array.from({ length: 100 }, (_, number) => numberInWords(String(number)).split('-')).flat());
const plain = (word: Word | undefined) => word?.text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '') ?? '';
const isNumber = (word: Word | undefined) => /\d/.test(plain(word)) || NUMBERS.has(plain(word));

/** Behind them, and behind a number, "to" is the word that it seems to be. */
const BEFORE_LIMIT = /^(?:up|down|close|next)$/;
const isMisheardTwo = (words: readonly Word[], at: number) =>
  /^to$/i.test(words[at]?.text ?? '') &&
  /^(?:hundred|thousand)$/.test(words[at + 1]?.text ?? '') &&
  isNumber(words[at + 2]) &&
  !isNumber(words[at - 1]) &&
  !BEFORE_LIMIT.test(plain(words[at - 1]));

/** "Eight a. M?" */
const isHalfOfDay = (words: readonly Word[], at: number) =>
  isNumber(words[at - 1]) && /^[ap]\.?$/i.test(words[at]?.text ?? '') && plain(words[at + 1]) === 'm';

/** What stands behind "a. m": a full stop only where the sentence ends, too. */
function marksBehind(last: Word, next: Word | undefined): string {
  const marks = last.text.replace(/^m/i, '');
  return marks === '.' && next && !/^\p{Lu}/u.test(next.text) ? '' : marks.replace('..', '.');
}

export function inWrittenForm(words: readonly Word[]): Word[] {
  const written: Word[] = [];
  for (let at = 0; at < words.length; at++) {
    const [word, next] = [words[at] as Word, words[at + 1]];
    if (next && isHalfOfDay(words, at)) {
      const text = `${plain(word)}m${marksBehind(next, words[at + 2])}`;
      written.push({ text, startMs: word.startMs, endMs: next.endMs, tokens: [...word.tokens, ...next.tokens] });
      at++;
    } else written.push(isMisheardTwo(words, at) ? { ...word, text: word.text === 'To' ? 'Two' : 'two' } : word);
  }
  return written;
}

import { sentencesOf, wordsIn } from './language.ts';

const LONGEST_QUOTE = 300;

/** The first of the texts that hold most of the words, of which the first ones say most. */
function indexOfBest(texts: readonly string[], words: readonly string[]): number {
  const scores = texts.map((text) => wordsIn(text, words).reduce((sum, word) => sum + 1 - words.indexOf(word) / (2 * words.length), 0));
  return scores.indexOf(scores.reduce((most, score) => Math.max(most, score), 0));
}

/** What to quote of a text: all of it when it is short, else from its best sentence on. */
export function passageOf(sentences: readonly string[], words: readonly string[]): string {
  const whole = sentences.join(' ');
  if (whole.length <= LONGEST_QUOTE) return whole;
  const best = indexOfBest(sentences, words);
  let passage = sentences[best] ?? '';
  for (const next of sentences.slice(best + 1)) {
    if (passage.length + next.length >= LONGEST_QUOTE) break;
    passage += ` ${next}`;
  }
  return passage.length <= LONGEST_QUOTE ? passage : cut(passage, words);
}

/** The row of a table that says most, with its cells told apart. */
export function rowOf(table: string, words: readonly string[]): string {
  const rows = table.split('\n');
  const row = rows[indexOfBest(rows, words)] ?? '';
  // Where cells end with another sign, a comma is part of an amount.
  const [sign = ','] = /[\t;]/.exec(row) ?? [];
  return row.split(sign).join(' · ');
}

/** A text in parts of at most so many characters, which end between two words where they can. */
export const partsOf = (text: string, length: number): string[] =>
  text.match(new RegExp(`.{1,${length}}(?:\\s|$)|.{1,${length}}`, 'gsu')) ?? [];

/** The part of an endless sentence that holds the first of the words. */
function cut(sentence: string, words: readonly string[]): string {
  const parts = partsOf(sentence, LONGEST_QUOTE);
  const best = indexOfBest(parts, words);
  return `${best > 0 ? '… ' : ''}${parts[best]?.trim()}${best < parts.length - 1 ? ' …' : ''}`;
}

/** The sentences of a file, without the signs that make headings and lists of them. */
export const sentencesOfFile = (text: string): string[] => sentencesOf(text.replace(/^[ \t]*(?:#{1,6}|[-*+>])[ \t]+/gm, ''));

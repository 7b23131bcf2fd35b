import { sentencesOf, wordsIn } from './language.ts';

const LONGEST_QUOTE = 300;

/** What to quote of a text: all of it when it is short, else from its best sentence on. */
export function passageOf(sentences: readonly string[], words: readonly string[]): string {
  const whole = sentences.join(' ');
  if (whole.length <= LONGEST_QUOTE) return whole;
  const scores = sentences.map((sentence) => wordsIn(sentence, words).length);
  const best = scores.indexOf(Math.max(...scores));
  let passage = sentences[best] ?? '';
  for (const next of sentences.slice(best + 1)) {
    if (passage.length + next.length >= LONGEST_QUOTE) break;
    passage += ` ${next}`;
  }
  return passage.length <= LONGEST_QUOTE ? passage : cut(passage, words);
}

/** The part of an endless sentence that holds the first of the words. */
function cut(sentence: string, words: readonly string[]): string {
  const parts = sentence.match(new RegExp(`.{1,${LONGEST_QUOTE}}(?:\\s|$)|.{1,${LONGEST_QUOTE}}`, 'gsu')) ?? [];
  const scores = parts.map((part) => wordsIn(part, words).length);
  const best = scores.indexOf(Math.max(...scores));
  return `${best > 0 ? '… ' : ''}${parts[best]?.trim()}${best < parts.length - 1 ? ' …' : ''}`;
}

/** The sentences of a file, without the signs that make headings and lists of them. */
export const sentencesOfFile = (text: string): string[] => sentencesOf(text.replace(/^[ \t]*(?:#{1,6}|[-*+>])[ \t]+/gm, ''));

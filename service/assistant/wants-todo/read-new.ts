import { sentencesOf } from '../../language/language.ts';
import type { ReadWord } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { likely, rangeOf } from '../../language/talk/likely.ts';
import { formOf, isSign, marked, rowsOf } from '../said-of-todos/read-said.ts';
import learnt from './weights.json' with { type: 'json' };

/**
 * Reads whether a message puts something new on the list: "Hoof trimmer, 26 January, 7 in the morning" does, "The hoof trimmer was here"
 * doesn't. It is learned from what many people wrote.
 */

/** In the order of the weights. */
export const NEW_KINDS = ['other', 'new'] as const;

/** What may stand before what is to be done. */
const LEADING: ReadonlySet<string> = new Set('<time> <date> <number> on at in by and so please pls dear zelu hi hey ok'.split(' '));

/** What each word does in its sentence, and the form of its verbs: "write" may order something. */
function kindsIn(read: readonly ReadWord[]): (token: string) => string {
  const words = new Map(read.map((word) => [word.text.toLowerCase(), word]));
  return (token) => {
    const word = words.get(token);
    if (token.startsWith('<') || isSign(token)) return token;
    return word?.kind === 'VERB' ? `VERB-${formOf(word)}` : (word?.kind ?? '?');
  };
}

/** How a part of a sentence begins, and whether it says when. */
function beginningOf(clause: readonly string[], at: number, isTimed: boolean, kindOf: (token: string) => string): string[] {
  const from = clause.findIndex((token) => !LEADING.has(token));
  if (from < 0) return [];
  const words = clause.slice(from, from + 4);
  const kinds = words.map(kindOf);
  const place = at === 0 ? 'first' : 'later';
  const time = clause.includes('<time>') ? 'timed' : isTimed ? 'elsewhere' : 'timeless';
  return [
    ...[1, 2, 3].map((length) => `c ${words.slice(0, length).join(' ')}`),
    ...[1, 2, 3, 4].map((length) => `c ${place} ${kinds.slice(0, length).join(' ')}`),
    ...[1, 2].map((length) => `c ${time} ${kinds.slice(0, length).join(' ')}`),
    ...[1, 2].map((length) => `c ${time} ${words.slice(0, length).join(' ')}`),
    `c ${words[0]} ${kinds.slice(1, 3).join(' ')}`,
  ];
}

/** What counts of a text, each thing once. Of the to-dos that are there already, it may name one. */
export function featuresOf(text: string, named: string | undefined, read: readonly ReadWord[]): string[] {
  const { tokens, others } = marked(text, named ?? '', read);
  const kindOf = kindsIn(read);
  const clauses: string[][] = [[]];
  for (const token of tokens) {
    if (isSign(token)) clauses.push([]);
    else clauses.at(-1)?.push(token);
  }
  const isTimed = tokens.includes('<time>');
  const time = !isTimed ? 'none' : tokens[0] === '<time>' ? 'first' : tokens.at(-1) === '<time>' ? 'last' : 'within';
  const kinds = ['^', ...tokens.map(kindOf), '$'];
  return [
    ...new Set([
      ...tokens.map((token) => `1 ${token}`),
      ...rowsOf(['^', ...tokens, '$'], 2).map((row) => `2 ${row}`),
      ...[2, 3].flatMap((length) => rowsOf(kinds, length).map((row) => `k${length} ${row}`)),
      ...clauses.flatMap((clause, at) => beginningOf(clause, at, isTimed, kindOf)),
      `time: ${time}`,
      `length${rangeOf(tokens.length, [3, 5, 8, 12, 18, 30, 50])} ${isTimed}`,
      `sentences${rangeOf(sentencesOf(text).length, [2, 3, 4])}`,
      `others${rangeOf(others, [1, 2, 3, 5, 8])}`,
      ...(text.includes('?') ? ['asks'] : []),
      ...(text.includes('\n') ? ['lines'] : []),
    ]),
  ];
}

/** How likely a text puts something on the list that isn't there yet. */
export const likelyNew = (text: string, named: string | undefined, read: readonly ReadWord[]): number =>
  likely(featuresOf(text, named, read), learnt as Weights);

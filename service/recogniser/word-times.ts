import { END, isMark, startsWord, textOf } from './tokens.ts';
import type { Token } from './writer.ts';

/** Finds when each word was said, by where in the sound the model looked when it wrote the word. */

export interface Word {
  readonly text: string;
  /** Within the piece of sound. */
  readonly startMs: number;
  readonly endMs: number;
  readonly tokens: readonly Token[];
}

/** The words of a piece of sound. The end of the text has its own place there, and is the last one. */
export function wordsIn(tokens: readonly Token[], lengthMs: number): Word[] {
  if (tokens.length === 0) return [];
  const rows = tokens.map(({ looks }) => looks);
  const begins = beginsOf(rows);
  const ms = lengthMs / (rows[0] as Float32Array).length;
  const timeOf = (token: number) => (begins[token] ?? (rows[0] as Float32Array).length) * ms;
  const firsts = tokens.flatMap(({ token }, at) => (at === 0 || token === END || startsWord(token) ? [at] : []));
  return firsts.map((first, word) => {
    const own = tokens.slice(first, firsts[word + 1]);
    // A comma or a full stop is looked for in the pause behind the word.
    const last =
      first +
      Math.max(
        0,
        own.findLastIndex(({ token }) => !isMark(token)),
      );
    return { text: textOf(own.map(({ token }) => token)), startMs: timeOf(first), endMs: timeOf(last + 1), tokens: own };
  });
}

/** Shares the moments out among the tokens, in their order, so that each gets those at which it looked more than others did. */
function beginsOf(rows: readonly Float32Array[]): number[] {
  const count = rows.length;
  const length = (rows[0] as Float32Array).length;
  const sums = new Float32Array(length).fill(1e-3);
  for (const row of rows) for (let at = 0; at < length; at++) sums[at] = (sums[at] as number) + (row[at] as number);
  /** The most that a way through all moments up to one can be worth that ends with this token. */
  let best = new Float32Array(length);
  const stays = rows.map((row, token) => {
    const isSame = new Uint8Array(length);
    const next = new Float32Array(length);
    for (let at = 0; at < length; at++) {
      const stay = at > 0 ? (next[at - 1] as number) : token === 0 ? 0 : -Infinity;
      const step = token > 0 && at > 0 ? (best[at - 1] as number) : -Infinity;
      isSame[at] = stay >= step ? 1 : 0;
      const look = row[at] as number;
      next[at] = look / (sums[at] as number) + look / 2 + Math.max(stay, step);
    }
    best = next;
    return isSame;
  });
  const begins = new Array<number>(count).fill(0);
  for (let at = length - 1, token = count - 1; at > 0 && token > 0; at--) if (!stays[token]?.[at]) begins[token--] = at;
  return begins;
}

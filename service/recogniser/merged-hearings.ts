import type { Word } from './word-times.ts';

/** No other text has names that only the dictionary knows: one with a term may be so much less likely. */
const PER_TERM = 2;

/**
 * Makes one text of two that were heard in the same sound, each with its end: the words of both stay, and where they differ, the
 * likelier ones do. A word that is missing or too many makes the next one unlikely, so that one counts, too.
 */
export function mergeHearings(one: readonly Word[], other: readonly Word[]): Word[] {
  const merged: Word[] = [];
  let [at, to] = [0, 0];
  for (const [next, nextOther] of wordsOfBoth(one, other)) {
    const [here, there] = [one.slice(at, next + 1), other.slice(to, nextOther + 1)];
    const isSame = next === at && nextOther === to;
    merged.push(...(!isSame && worthOf(there) > worthOf(here) ? there : here));
    [at, to] = [next + 1, nextOther + 1];
  }
  return inOrder(merged);
}

function worthOf(words: readonly Word[]): number {
  const tokens = words.flatMap(({ tokens }) => tokens);
  return tokens.reduce((sum, { likelihood }) => sum + likelihood, tokens.some(({ isTerm }) => isTerm) ? PER_TERM : 0);
}

/** Each time, words are found at slightly other places: none may begin before the last one has ended. */
function inOrder(words: readonly Word[]): Word[] {
  let ms = 0;
  return words.map((word) => {
    const startMs = Math.max(ms, word.startMs);
    ms = Math.max(startMs, word.endMs);
    return { ...word, startMs, endMs: ms };
  });
}

/** What became of one text as far as the other: how many changes that took, and the places of the words that stayed. */
interface Way {
  readonly changes: number;
  readonly kept: readonly (readonly [at: number, to: number])[];
}
const changed = ({ changes, kept }: Way): Way => ({ changes: changes + 1, kept });

/** The places of the words that stay where one text becomes the other with the fewest changes. */
function wordsOfBoth(one: readonly Word[], other: readonly Word[]): Way['kept'] {
  let ways: Way[] = [0, ...other].map((_, changes) => ({ changes, kept: [] }));
  for (const [at, word] of one.entries()) {
    const next = [changed(ways[0] as Way)];
    for (const [to, otherWord] of other.entries()) {
      const before = ways[to] as Way;
      const replaced = word.text === otherWord.text ? { ...before, kept: [...before.kept, [at, to] as const] } : changed(before);
      const others = [changed(ways[to + 1] as Way), changed(next[to] as Way)];
      next.push(others.reduce((best, way) => (way.changes < best.changes ? way : best), replaced));
    }
    ways = next;
  }
  return ways.at(-1)?.kept ?? [];
}

import { piecesOf } from '../common/plain-words.ts';

/** What was heard, compared with what was said. */
export interface Comparison {
  /** How many words were said, and how many of them are wrong, missing or too many. */
  readonly words: number;
  readonly wrong: number;
  /** How many sentences end in what was said, in what was heard, and at the same place in both. */
  readonly ends: number;
  readonly ownEnds: number;
  readonly inBoth: number;
}

interface Word {
  readonly text: string;
  readonly isEnd: boolean;
}

const END = /[.?!]["”’')]*$/;
const NO_END = /^(?:Mr|Mrs|Dr|No)\.$/;
/** Both are right. */
const SPELLINGS: Readonly<Record<string, string>> = { ok: 'okay', alright: 'allright', grey: 'gray', mum: 'mom', yep: 'yeah' };

const wordsOf = (text: string): Word[] =>
  piecesOf(text).flatMap(({ written, words }) => {
    const plain = words.flatMap((word) => word.replaceAll('’', "'").split('-')).filter(Boolean);
    const isEnd = END.test(written) && !NO_END.test(written);
    return plain.map((word, at) => ({ text: SPELLINGS[word] ?? word, isEnd: isEnd && at === plain.length - 1 }));
  });

/** How many words of each text may stand for each other: "website" is as good as "web site". */
const STEPS = [
  [1, 1],
  [1, 0],
  [0, 1],
  [2, 1],
  [1, 2],
] as const;

/** Finds the way through both texts with the fewest mistakes. */
export function compare(said: string, heard: string): Comparison {
  const [one, other] = [wordsOf(said), wordsOf(heard)];
  const endsOf = (words: readonly Word[]) => words.filter(({ isEnd }) => isEnd).length;
  const ways: { wrong: number; inBoth: number }[][] = [];
  for (let at = 0; at <= one.length; at++) {
    ways.push([]);
    for (let to = 0; to <= other.length; to++) {
      let best = { wrong: at + to === 0 ? 0 : Number.POSITIVE_INFINITY, inBoth: 0 };
      for (const [count, length] of STEPS) {
        const before = ways[at - count]?.[to - length];
        if (!before) continue;
        const isSame = count * length > 0 && joined(one.slice(at - count, at)) === joined(other.slice(to - length, to));
        if (!isSame && count + length > 2) continue;
        const areEnds = count * length > 0 && one[at - 1]?.isEnd && other[to - 1]?.isEnd;
        const way = { wrong: before.wrong + (isSame ? 0 : 1), inBoth: before.inBoth + (areEnds ? 1 : 0) };
        if (way.wrong < best.wrong || (way.wrong === best.wrong && way.inBoth > best.inBoth)) best = way;
      }
      ways[at]?.push(best);
    }
  }
  const { wrong = 0, inBoth = 0 } = ways.at(-1)?.at(-1) ?? {};
  return { words: one.length, wrong, ends: endsOf(one), ownEnds: endsOf(other), inBoth };
}

const joined = (words: readonly Word[]) => words.map(({ text }) => text).join('');

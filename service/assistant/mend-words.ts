import { wordsOf } from '../language/language.ts';
import type { ReadWord } from '../language/reader.ts';
import { fold, stemOf } from '../language/stem.ts';
import { isSlip } from '../language/typing.ts';
import type { Sources } from './abilities.ts';

const SHORTEST = 4;

/**
 * A question as it was meant: a word that is no English one and stands in none of the user's texts becomes the one of
 * theirs that is a slip away, such as "pasport".
 */
export function withMendedWords(text: string, read: readonly ReadWord[], { searchIndexes }: Pick<Sources, 'searchIndexes'>): string {
  const unknown = new Set(read.filter(({ isKnown }) => isKnown === false).map((word) => word.text));
  const mistyped = wordsOf(text).filter((word) => word.length >= SHORTEST && unknown.has(word));
  return mistyped.reduce((mended, word) => {
    const typed = fold(word);
    const known = searchIndexes.wordsWith(typed.charAt(0));
    const isThere = known.some((each) => stemOf(each) === stemOf(typed));
    const meant = isThere ? undefined : known.find((each) => isSlip(typed, each) || isSlip(stemOf(typed), stemOf(each)));
    return meant ? mended.replace(word, meant) : mended;
  }, text);
}

/** Finds a text within another one, and puts another in its places. The pages and the service correct words by the same rules. */

/** Where `part` begins in `text`, without overlaps. */
export function placesOf(part: string, text: string): number[] {
  const places: number[] = [];
  if (part === '') return places;
  for (let at = text.indexOf(part); at !== -1; at = text.indexOf(part, at + part.length)) places.push(at);
  return places;
}

/** Scripts that put no blank between words don't show where one ends. Korean puts its particles there. */
const PART_OF_WORD = /[\p{L}\p{M}\p{N}_]/u;
const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u;
const isPartOfWord = (sign = '') => PART_OF_WORD.test(sign) && !WITHOUT_BLANKS.test(sign);

/** Whether no word reaches across the ends of that part of the text. */
export function isWholeWords(text: string, start: number, end: number): boolean {
  const isCut = (at: number) => isPartOfWord(text[at - 1]) && isPartOfWord(text[at]);
  return !isCut(start) && !isCut(end);
}

export interface Rewording {
  readonly original: string;
  readonly corrected: string;
  /** Leaves longer words alone that contain the original. */
  readonly wholeWords: boolean;
}

/** Where the original is to be replaced: not where the text reads as corrected already. */
export function placesToReword(text: string, { original, corrected, wholeWords }: Rewording): number[] {
  const done = corrected.includes(original) ? placesOf(corrected, text) : [];
  const isDone = (start: number) => done.some((at) => at <= start && start + original.length <= at + corrected.length);
  return placesOf(original, text).filter((at) => !isDone(at) && (!wholeWords || isWholeWords(text, at, at + original.length)));
}

/** Puts `replacement` in the place of so many signs at each of the places, which stand in their order. */
export function replaceAt(text: string, places: readonly number[], length: number, replacement: string): string {
  const parts = places.map((start, index) => text.slice(index === 0 ? 0 : (places[index - 1] ?? 0) + length, start));
  const rest = text.slice(places.length === 0 ? 0 : (places.at(-1) ?? 0) + length);
  return [...parts, rest].join(replacement);
}

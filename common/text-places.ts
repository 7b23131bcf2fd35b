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

/** An address that is written out is text and target at once: another spelling would lead elsewhere. */
const ADDRESS = /(?<![\w.+-])(?:\w[\w.+-]*:\/\/|www\.|[\w.+-]+@)[^\s<>()[\]]+/g;

/** Where the original is to be replaced: in no address, and not where the text reads as corrected already. */
export function placesToReword(text: string, { original, corrected, wholeWords }: Rewording): number[] {
  const places = placesOf(original, text);
  if (places.length === 0) return places;
  const done = corrected.includes(original) ? placesOf(corrected, text) : [];
  const isDone = (start: number) => done.some((at) => at <= start && start + original.length <= at + corrected.length);
  const addresses = [...text.matchAll(ADDRESS)];
  const isInAddress = (start: number) =>
    addresses.some(({ index, 0: address }) => index < start + original.length && start < index + address.length);
  return places.filter((at) => !isDone(at) && !isInAddress(at) && (!wholeWords || isWholeWords(text, at, at + original.length)));
}

/** Puts `replacement` in the place of so many signs at each of the places, which stand in their order. */
export function replaceAt(text: string, places: readonly number[], length: number, replacement: string): string {
  const parts = places.map((start, index) => text.slice(index === 0 ? 0 : (places[index - 1] ?? 0) + length, start));
  const rest = text.slice(places.length === 0 ? 0 : (places.at(-1) ?? 0) + length);
  return [...parts, rest].join(replacement);
}

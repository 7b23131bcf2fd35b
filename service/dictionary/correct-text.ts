/** A place in a text, as somebody has selected it, and what is to stand there. */
export interface Correction {
  readonly originalText: string;
  readonly correctedText: string;
  /** Which occurrence of the original text was selected, counted from 0 without overlaps. */
  readonly occurrenceIndex: number;
  /** What stood right before and after it. */
  readonly contextBefore: string;
  readonly contextAfter: string;
  /** Corrects what stands at the selected place everywhere. */
  readonly everywhere: boolean;
}

export type Corrected = { readonly text: string; readonly count: number } | 'not-found' | 'conflict';

/** Scripts that put no blank between words don't show where one ends. Korean puts its particles there. */
const PART_OF_WORD = /[\p{L}\p{M}\p{N}_]/u;
const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u;
const isPartOfWord = (sign = '') => PART_OF_WORD.test(sign) && !WITHOUT_BLANKS.test(sign);

/** Corrects the selected place, or all that are like it. Where the text has changed so that the place can't be told any more, it stays as it is. */
export function correctText(text: string, correction: Correction): Corrected {
  const { originalText, correctedText, everywhere } = correction;
  const places = occurrencesOf(originalText, text);
  if (places.length === 0) return 'not-found';
  const place = findPlace(text, places, correction);
  if (place === undefined) return 'conflict';

  const isWhole = (start: number) => isWholeWords(text, start, start + originalText.length);
  const alike = isWhole(place) ? places.filter(isWhole) : places;
  const chosen = everywhere ? alike : [place];
  const parts = chosen.map((start, index) => text.slice(index === 0 ? 0 : (chosen[index - 1] ?? 0) + originalText.length, start));
  const rest = text.slice((chosen.at(-1) ?? 0) + originalText.length);
  return { text: [...parts, rest].join(correctedText), count: chosen.length };
}

function occurrencesOf(part: string, text: string): number[] {
  const places: number[] = [];
  for (let at = text.indexOf(part); at !== -1; at = text.indexOf(part, at + part.length)) places.push(at);
  return places;
}

/** The occurrence that was selected. When others have come or gone before it, the text around it must tell it from all others. */
function findPlace(text: string, places: readonly number[], correction: Correction): number | undefined {
  const { originalText, occurrenceIndex, contextBefore, contextAfter } = correction;
  const isSurrounded = (start: number) => text.endsWith(contextBefore, start) && text.startsWith(contextAfter, start + originalText.length);
  const expected = places[occurrenceIndex];
  if (expected !== undefined && isSurrounded(expected)) return expected;
  const [only, ...others] = places.filter(isSurrounded);
  return others.length === 0 ? only : undefined;
}

function isWholeWords(text: string, start: number, end: number): boolean {
  const isCut = (at: number) => isPartOfWord(text[at - 1]) && isPartOfWord(text[at]);
  return !isCut(start) && !isCut(end);
}

import { drawnPlacesOf } from '../../common/drawn-text.ts';
import { isWholeWords, placesOf, placesToReword, type Rewording, replaceAt } from '../../common/text-places.ts';
import { readMarkdown } from '../language/read-markdown.ts';
import { plain } from '../language/write-markdown.ts';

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

interface Corrected {
  readonly text: string;
  readonly count: number;
}

export type CorrectionRefusal = 'not-found' | 'conflict';

/**
 * Corrects the selected place of a Markdown text, or all that are like it. Only what is drawn as text changes: no link leads
 * elsewhere afterwards. Where the text has changed so that the place can't be told any more, it stays as it is.
 */
export function correctText(text: string, correction: Correction): (Corrected & { readonly rewording: Rewording }) | CorrectionRefusal {
  const { originalText: original, correctedText: corrected, everywhere } = correction;
  if (!text.includes(original)) return 'not-found';
  const place = findPlace(text, correction);
  if (place === undefined) return 'conflict';
  const rewording = { original, corrected, wholeWords: isWholeWords(text, place, place + original.length) };
  const alike = everywhere ? drawnPlacesToReword(text, rewording) : [];
  const places = [...new Set([place, ...alike])].sort((a, b) => a - b);
  return { text: writeAt(text, places, rewording), count: places.length, rewording };
}

/** Corrects in another Markdown text what is like the place that was selected. */
export function rewordMarkdown(text: string, rewording: Rewording): Corrected {
  const places = drawnPlacesToReword(text, rewording);
  return { text: writeAt(text, places, rewording), count: places.length };
}

/** The same in a text that is drawn as it stands. */
export function rewordPlainText(text: string, rewording: Rewording): Corrected {
  const places = placesToReword(text, rewording);
  return { text: replaceAt(text, places, rewording.original.length, rewording.corrected), count: places.length };
}

/** None in a text that can't be parsed, which then stays as it is. */
const drawnPlaces = (part: string, text: string): number[] =>
  readMarkdown(
    text,
    () => drawnPlacesOf(part, text),
    () => [],
  );

/** The corrected text is read as it was typed, also where Markdown would make something else of it. */
export function writeAt(text: string, places: readonly number[], { original, corrected }: Rewording): string {
  const drawn = new Set(drawnPlaces(corrected, replaceAt(text, places, original.length, corrected)));
  // The last place comes first, so that the others stay where they are.
  return places.reduceRight((written, place, index) => {
    const isDrawn = drawn.has(place + index * (corrected.length - original.length));
    return replaceAt(written, [place], original.length, isDrawn ? corrected : plain(corrected));
  }, text);
}

function drawnPlacesToReword(text: string, rewording: Rewording): number[] {
  const drawn = new Set(drawnPlaces(rewording.original, text));
  return placesToReword(text, rewording).filter((place) => drawn.has(place));
}

/** The occurrence that was selected. When others have come or gone before it, the text around it must tell it from all others. */
export function findPlace(
  text: string,
  { originalText, occurrenceIndex, contextBefore, contextAfter }: Omit<Correction, 'correctedText' | 'everywhere'>,
): number | undefined {
  const drawn = drawnPlaces(originalText, text);
  const isSurrounded = (start: number) => text.endsWith(contextBefore, start) && text.startsWith(contextAfter, start + originalText.length);
  const expected = placesOf(originalText, text)[occurrenceIndex];
  if (expected !== undefined && drawn.includes(expected) && isSurrounded(expected)) return expected;
  const [only, ...others] = drawn.filter(isSurrounded);
  return others.length === 0 ? only : undefined;
}

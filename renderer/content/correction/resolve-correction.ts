import { drawnPlacesOf } from '../../../common/drawn-text.ts';
import { isWholeWords, placesOf } from '../../../common/text-places.ts';
import { contextAfter, contextBefore } from './contexts.ts';
import type { CorrectionFieldDescriptor } from './types.ts';

/** This reads Markdown, for which it needs a large library: what belongs to the page's start imports it on demand. */

interface ResolvedCorrection {
  /** Which of all occurrences in the stored text was selected, counted from 0. */
  readonly occurrenceIndex: number;
  readonly contextBefore: string;
  readonly contextAfter: string;
  /** No word reaches out of the selection. */
  readonly wholeWords: boolean;
}

/** Finds what was selected in the stored text. It also holds what isn't drawn, such as the targets of links. */
export function resolveCorrection(
  { sourceText, prefix }: CorrectionFieldDescriptor,
  selectedText: string,
  renderedOccurrenceIndex: number,
): ResolvedCorrection | null {
  const drawn = drawnPlacesOf(selectedText, sourceText);
  const before = drawn.filter((start) => start < prefix.length).length;
  const start = drawn[before + renderedOccurrenceIndex] ?? drawn.at(-1);
  if (start === undefined) return null;
  const end = start + selectedText.length;
  return {
    occurrenceIndex: placesOf(selectedText, sourceText).indexOf(start),
    contextBefore: contextBefore(sourceText, start),
    contextAfter: contextAfter(sourceText, end),
    wholeWords: isWholeWords(sourceText, start, end),
  };
}

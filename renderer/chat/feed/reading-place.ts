import { firstBelow } from '../../ui/first-below.ts';

/**
 * What stands in the middle of a view, so that it can be put back there when something above it changes: the chapter,
 * the turn in it, and so on to the innermost. Inner ones may be drawn anew; then an outer one serves.
 * Not at the top: cards that come into view there still have to load, and would push all that is read below them.
 */
export type ReadingPlace = readonly { readonly element: Element; readonly top: number }[];

/** Deep enough for a row of a table in an answer. */
const MAX_DEPTH = 13;

export const topIn = (view: Element, element: Element): number => element.getBoundingClientRect().top - view.getBoundingClientRect().top;

export function readingPlaceOf(view: Element, chapters: ArrayLike<Element>): ReadingPlace {
  const start = view.getBoundingClientRect().top;
  const line = start + view.clientHeight / 2;
  const place: { element: Element; top: number }[] = [];
  let element = firstBelow(chapters, line);
  while (element && place.length < MAX_DEPTH) {
    const { top } = element.getBoundingClientRect();
    place.push({ element, top: top - start });
    element = top < line ? firstBelow(element.children, line) : undefined;
  }
  return place;
}

/** How far the place has moved down since it was taken. */
export function shiftOf(view: Element, place: ReadingPlace): number {
  const known = place.findLast(({ element }) => element.isConnected && element.getClientRects().length > 0);
  return known ? topIn(view, known.element) - known.top : 0;
}

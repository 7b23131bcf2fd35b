/** Which shelf the user looks at, and where to scroll for another one. */

export interface Shelf {
  readonly id: string;
  /** How far the page is scrolled when the shelf begins below the tabs; unknown while it isn't drawn. */
  readonly position: number | undefined;
}

export interface PageScroll {
  readonly offset: number;
  /** As far as the page can be scrolled. */
  readonly end: number;
}

const TOLERANCE_PX = 1;

/** The last shelf counts at the page's end, also where it is too short to come up to the tabs. */
export function shelfInSight(shelves: readonly Shelf[], { offset, end }: PageScroll): string | undefined {
  if (offset > 0 && end - offset <= TOLERANCE_PX) return shelves.at(-1)?.id;
  const next = shelves.findIndex(({ position }) => position === undefined || position > offset + TOLERANCE_PX);
  return shelves.at(next < 0 ? -1 : Math.max(0, next - 1))?.id;
}

/** Where the page has to go for the shelf; nothing when it is there. */
export function scrollTarget(position: number | undefined, { offset, end }: PageScroll): number | undefined {
  if (position === undefined) return undefined;
  const target = Math.min(Math.max(position, 0), end);
  return Math.abs(target - offset) < TOLERANCE_PX ? undefined : target;
}

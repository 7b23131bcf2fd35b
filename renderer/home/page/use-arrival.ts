import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { easingCss, timing } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';

/** Where each row stands in the list, in pixels, in the order of the list. */
export type RowOffsets = ReadonlyMap<string, number>;

const markedRows = (column: HTMLElement | null) => [...(column?.querySelectorAll<HTMLElement>('[data-home-row-key]') ?? [])];
const keyOf = ({ dataset }: HTMLElement): string => dataset.homeRowKey ?? '';
const offsetsOf = (rows: readonly HTMLElement[]): RowOffsets => new Map(rows.map((row) => [keyOf(row), row.offsetTop]));

export interface RowArrival {
  readonly key: string;
  /** From where the row comes, as a distance from its place. */
  readonly from: number;
  readonly isNew: boolean;
}

/** Rows that were there slide to their new places. New ones come along with the first that does, out of nothing. */
export function planArrival(before: RowOffsets, after: RowOffsets): readonly RowArrival[] {
  const shiftOf = ([key, offset]: readonly [string, number]) => {
    const last = before.get(key);
    return last === undefined ? undefined : last - offset;
  };
  const rows = [...after];
  const leading = rows.map(shiftOf).find(Boolean) ?? 0;
  return rows.flatMap((row) => {
    const shift = shiftOf(row);
    return shift === 0 ? [] : { key: row[0], from: shift ?? leading, isNew: shift === undefined };
  });
}

/**
 * Moves the rows when new content that the user has asked for takes its place. The function that it answers
 * is called at the press. A refresh that brings no other list moves nothing, and neither does a later one that nobody asked for.
 */
export function useArrival(
  column: RefObject<HTMLElement | null>,
  { scrollResetId, isLoading }: { scrollResetId: number; isLoading: boolean },
) {
  const before = useRef<RowOffsets>(undefined);
  const shownResetId = useRef(scrollResetId);

  useLayoutEffect(() => {
    if (shownResetId.current === scrollResetId) return;
    shownResetId.current = scrollResetId;
    const last = before.current;
    before.current = undefined;
    if (last && !prefersReducedMotion()) animate(markedRows(column.current), last);
  }, [column, scrollResetId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the list has come by now, or it won't
  useEffect(() => {
    if (!isLoading) before.current = undefined;
  }, [isLoading, scrollResetId]);

  return () => {
    before.current = offsetsOf(markedRows(column.current));
  };
}

function animate(rows: readonly HTMLElement[], before: RowOffsets): void {
  const { durationMs, easing } = timing('feedArrival');
  const elements = new Map(rows.map((row) => [keyOf(row), row]));
  for (const { key, from, isNew } of planArrival(before, offsetsOf(rows))) {
    const start = { transform: `translateY(${from}px)`, ...(isNew && { opacity: 0 }) };
    const end = { transform: 'none', ...(isNew && { opacity: 1 }) };
    elements.get(key)?.animate([start, end], { duration: durationMs, easing: easingCss(easing) });
  }
}

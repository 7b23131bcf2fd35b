import type { HomeInsight } from '../home-insight.ts';

/** Which insight stands in which column. */

export const MAX_COLUMN_COUNT = 3;
const MIN_COLUMN_WIDTH = 240;
export const COLUMN_GAP = 16;

/** Nothing while there is no room at all, as on a page that isn't shown. */
export function masonryColumnCount(width: number): number | undefined {
  if (!(width > 0)) return undefined;
  return Math.min(MAX_COLUMN_COUNT, Math.max(1, Math.floor((width + COLUMN_GAP) / (MIN_COLUMN_WIDTH + COLUMN_GAP))));
}

export const shortestColumnIndex = (heights: readonly number[]): number => heights.indexOf(Math.min(...heights));

/** The first ones stand side by side, and each other one where the page is shortest. */
export function distributeInsightMasonryItems<T>(
  items: readonly T[],
  columnCount: number,
  heightOf: (item: T) => number,
  gap: number,
): readonly (readonly T[])[] {
  const count = Math.max(1, Math.floor(columnCount));
  const columns = Array.from({ length: count }, (): T[] => []);
  const heights = columns.map(() => 0);
  for (const [index, item] of items.entries()) {
    const column = index < count ? index : shortestColumnIndex(heights);
    columns[column]?.push(item);
    heights[column] = (heights[column] ?? 0) + heightOf(item) + gap;
  }
  return columns;
}

/** Characters */
const ESTIMATED_TEXT_LINE_WIDTH = 28;
const MOST_SUMMARY_LINES = 5;

const linesOf = (text: string) => Math.max(1, Math.ceil(text.length / ESTIMATED_TEXT_LINE_WIDTH));

/** How high a card is likely to be, until it has been drawn. */
export const estimatedInsightHeight = ({ title, body, thumbnailUrl }: Pick<HomeInsight, 'title' | 'body' | 'thumbnailUrl'>): number =>
  56 + 24 * linesOf(title) + 22 * Math.min(MOST_SUMMARY_LINES, linesOf(body)) + (thumbnailUrl ? 176 : 0);

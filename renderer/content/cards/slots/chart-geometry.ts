/** Where the lines and bars of the small charts go. Values are fractions from 0 to 1. */

export type Point = readonly [x: number, y: number];

export const clampChartValue = (value: number): number => Math.min(1, Math.max(0, value));

/** A smooth curve through all points, as the text of an SVG path. */
export function smoothPathFromCoords(points: readonly Point[]): string {
  const [first] = points;
  if (!first) return '';
  const at = (index: number) => points[Math.min(points.length - 1, Math.max(0, index))] ?? first;
  const segments = points.slice(1).map((end, index) => {
    const [before, start, after] = [at(index - 1), at(index), at(index + 2)];
    const leaving: Point = [start[0] + (end[0] - before[0]) / 6, start[1] + (end[1] - before[1]) / 6];
    const arriving: Point = [end[0] - (after[0] - start[0]) / 6, end[1] - (after[1] - start[1]) / 6];
    return ` C ${[leaving, arriving, end].map((point) => point.join(',')).join(' ')}`;
  });
  return `M ${first.join(',')}${segments.join('')}`;
}

/** The same for values at equal distances in a box. */
export function smoothPath(values: readonly number[], width = 100, height = 100): string {
  const step = values.length > 1 ? width / (values.length - 1) : 0;
  return smoothPathFromCoords(values.map((value, index) => [index * step, height - clampChartValue(value) * height]));
}

export const FINANCE_VIEWBOX = { width: 560, height: 100 } as const;
/** The right edge leaves room for the arrowhead. */
export const FINANCE_PLOT = { left: 0, right: FINANCE_VIEWBOX.width - 18, top: 14, bottom: 92 } as const;

/** Where the value at `index` of a trend of `count` values lies. */
export function financePlotPoint(value: number, index: number, count: number): Point {
  const { left, right, top, bottom } = FINANCE_PLOT;
  const along = count > 1 ? index / (count - 1) : 0.5;
  return [left + along * (right - left), top + (1 - clampChartValue(value)) * (bottom - top)];
}

/** The heights of the bars behind a trend, which sample it from its first value to its last. */
export function financeGhostBars(values: readonly number[], count = 7): number[] {
  return Array.from({ length: count }, (_, index) => {
    const value = values[count > 1 ? Math.round((index / (count - 1)) * (values.length - 1)) : 0];
    return value === undefined ? 0.5 : clampChartValue(value);
  });
}

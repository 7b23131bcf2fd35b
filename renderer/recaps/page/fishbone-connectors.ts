/** The lines of the summary's tree: from each group's chip down along its points, with a branch to each of them. */

/** Pixels from the upper left corner of the tree. */
export interface FishboneGroupBox {
  readonly chip: { readonly left: number; readonly bottom: number };
  /** Where the group ends, and the next one begins. */
  readonly bottom: number;
  readonly points: readonly { readonly left: number; readonly middle: number }[];
}

const TRUNK_INDENT = 20;
/** The trunk begins below the chip's edge, so that no gap shows between them. */
const TRUNK_INSET = 2;
const BRANCH_RADIUS = 8;
const POINT_GAP = 8;

/** SVG paths. The trunk of the last group ends with its lowest branch, the others lead on to the next chip. */
export function fishbonePaths(groups: readonly FishboneGroupBox[]): string[] {
  const sorted = groups.toSorted((a, b) => a.chip.bottom - b.chip.bottom);
  return sorted.flatMap((group, index) => groupPaths(group, index === sorted.length - 1));
}

function groupPaths({ chip, bottom, points }: FishboneGroupBox, isLast: boolean): string[] {
  if (points.length === 0) return [];
  const trunk = chip.left + TRUNK_INDENT;
  const start = chip.bottom - TRUNK_INSET;
  let end = isLast ? start : bottom;
  const paths: string[] = [];
  for (const { left, middle } of points.toSorted((a, b) => a.middle - b.middle)) {
    if (middle <= start) continue;
    const tip = Math.max(trunk, left - POINT_GAP);
    const radius = Math.min(BRANCH_RADIUS, middle - start, (tip - trunk) / 2);
    const bend = middle - radius;
    paths.push(
      radius > 0 ? path('M', trunk, bend, 'Q', trunk, middle, trunk + radius, middle, 'H', tip) : path('M', trunk, middle, 'H', tip),
    );
    end = Math.max(end, bend);
  }
  if (end > start) paths.push(path('M', trunk, start, 'V', end));
  return paths;
}

const path = (...tokens: readonly (string | number)[]) =>
  tokens.map((token) => (typeof token === 'number' ? Math.round(token * 10) / 10 : token)).join(' ');

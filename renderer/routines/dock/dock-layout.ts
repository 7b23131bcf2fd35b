/**
 * Where the icons of a routine dock stand. All sizes are in pixels, and all distances between icons in places of the
 * row. Whatever is magnified, the row keeps within its width: icons far from the focus give way first.
 */

export interface DockGeometry {
  readonly count: number;
  readonly itemSize: number;
  readonly maxWidth: number;
  /** Between two icons at rest. */
  readonly gap: number;
  /** Between the icon in focus and those beside it. */
  readonly focusGap: number;
  /** The scale of the icon in focus. */
  readonly magnification: number;
  /** So many places away from the focus, nothing is magnified any more. */
  readonly influence: number;
}

export interface DockSlot {
  /** From the dock's left edge. */
  readonly center: number;
  readonly scale: number;
}

export interface DockLayout {
  readonly slots: readonly DockSlot[];
  readonly width: number;
}

/** Of each icon, at least so much stays uncovered by its neighbour while the row can still give way elsewhere. */
const MIN_VISIBLE_RATIO = 0.6;

/** From 1 at the focus to 0 at the edge of its reach. */
const falloff = (distance: number, reach: number): number => (distance < reach ? (1 + Math.cos((Math.PI * distance) / reach)) / 2 : 0);

/** How many items fit before the one that ends the row. */
export const routineDockVisibleCount = (
  count: number,
  { itemSize, minGap, maxWidth }: Pick<DockGeometry, 'itemSize' | 'maxWidth'> & { readonly minGap: number },
): number => Math.max(0, Math.min(count, Math.floor((maxWidth - itemSize) / (itemSize + minGap))));

const total = (lengths: readonly number[]) => lengths.reduce((sum, length) => sum + length, 0);

/** The space from the center of one icon to that of the next. */
interface Spacing {
  size: number;
  /** It gives way down to there while the focus is to keep its place, and further when the row must fit. */
  readonly softFloor: number;
  readonly hardFloor: number;
  /** The higher, the sooner it gives way. */
  readonly weight: number;
}

/** Takes as much as it can of the excess out of the spacings, and answers what is left of it. */
function squeeze(spacings: readonly Spacing[], floor: 'softFloor' | 'hardFloor', excess: number): number {
  let left = excess;
  let open = spacings.filter((spacing) => spacing.size > spacing[floor]);
  while (left > 1e-6 && open.length > 0) {
    const share = left / total(open.map(({ weight }) => weight));
    open = open.filter((spacing) => {
      const room = spacing.size - spacing[floor];
      const given = Math.min(share * spacing.weight, room);
      spacing.size -= given;
      left -= given;
      return given < room - 1e-9;
    });
  }
  return Math.max(0, left);
}

function spacingsOf({ gap, focusGap, influence }: DockGeometry, sizes: readonly number[], focus: number | null): Spacing[] {
  return sizes.slice(1).map((size, index) => {
    const touching = ((sizes[index] ?? 0) + size) / 2;
    const distance = focus === null ? Infinity : Math.min(Math.abs(index - focus), Math.abs(index + 1 - focus));
    const clearance = falloff(distance, Math.max(1, influence));
    const preferred = touching + gap + (focusGap - gap) * clearance;
    const hardFloor = Math.min(preferred, touching * MIN_VISIBLE_RATIO);
    const softFloor = hardFloor + (preferred - hardFloor) * clearance;
    return { size: preferred, softFloor, hardFloor, weight: distance === Infinity ? 1 : distance + 1 };
  });
}

const widthOf = (spacings: readonly Spacing[]) => total(spacings.map(({ size }) => size));

/** Keeps the icon in focus where it stands at rest, and answers where the row then begins. */
function anchor(spacings: readonly Spacing[], focus: number, { maxWidth }: DockGeometry, sizes: readonly number[], place: number): number {
  const [before, after] = [spacings.slice(0, focus), spacings.slice(focus)];
  const [first = 0, last = 0] = [sizes[0], sizes.at(-1)];
  const excessBefore = (at: number) => first / 2 + widthOf(before) - at;
  const excessAfter = (at: number) => widthOf(after) + last / 2 - (maxWidth - at);
  const leftBefore = squeeze(before, 'softFloor', excessBefore(place));
  const leftAfter = squeeze(after, 'softFloor', excessAfter(place));
  let at = place;
  if (leftBefore > 0) {
    at += leftBefore;
    squeeze(after, 'softFloor', excessAfter(at));
  } else if (leftAfter > 0) {
    at -= leftAfter;
    squeeze(before, 'softFloor', excessBefore(at));
  }
  return -excessBefore(at);
}

/** With one icon in focus, or none. `rest` is the layout without focus. */
function settledLayout(geometry: DockGeometry, focus: number | null, rest?: DockLayout): DockLayout {
  const { count, itemSize, maxWidth, magnification, influence } = geometry;
  const scales = Array.from({ length: count }, (_, index) =>
    focus === null ? 1 : 1 + (magnification - 1) * falloff(Math.abs(index - focus), influence),
  );
  const sizes = scales.map((scale) => scale * itemSize);
  const [first = 0, last = 0] = [sizes[0], sizes.at(-1)];
  const spacings = spacingsOf(geometry, sizes, focus);
  const begin = focus === null || count === 1 ? 0 : anchor(spacings, focus, geometry, sizes, rest?.slots[focus]?.center ?? first / 2);

  const edges = count === 1 ? first : (first + last) / 2;
  const overflow = squeeze(spacings, 'hardFloor', widthOf(spacings) + edges - maxWidth);
  const sum = widthOf(spacings);
  if (overflow > 0 && sum > 0) for (const spacing of spacings) spacing.size *= Math.max(0, sum - overflow) / sum;

  const width = widthOf(spacings) + edges;
  const left = Math.min(Math.max(0, begin), Math.max(0, maxWidth - width));
  let center = left + first / 2;
  const slots = scales.map((scale, index) => {
    center += spacings[index - 1]?.size ?? 0;
    return { center, scale };
  });
  return { slots, width: left + width };
}

const mix = (from: number, to: number, fraction: number) => from + (to - from) * fraction;

/** The row with the focus at a place, which may lie between two icons. */
export function routineDockLayout(geometry: DockGeometry, position: number | null): DockLayout {
  const { count } = geometry;
  if (count === 0) return { slots: [], width: 0 };
  const rest = settledLayout(geometry, null);
  if (position === null) return rest;
  const place = Math.min(Math.max(0, position), count - 1);
  const lower = Math.floor(place);
  const from = settledLayout(geometry, lower, rest);
  if (place === lower) return from;
  const to = settledLayout(geometry, lower + 1, rest);
  const slots = from.slots.map(({ center, scale }, index) => {
    const next = to.slots[index] ?? { center, scale };
    return { center: mix(center, next.center, place - lower), scale: mix(scale, next.scale, place - lower) };
  });
  return { slots, width: mix(from.width, to.width, place - lower) };
}

/** The place of a pointer in the row at rest: magnification must not move the focus that it comes from. */
export function routineDockPointerFocus({ slots }: DockLayout, x: number): number | null {
  const next = slots.findIndex(({ center }) => center >= x);
  if (slots.length === 0) return null;
  if (next === -1) return slots.length - 1;
  const [from = 0, to = 0] = [slots[next - 1]?.center, slots[next]?.center];
  if (next === 0) return 0;
  return to === from ? next - 1 : next - 1 + (x - from) / (to - from);
}

/** Where the day's blocks, their menus and their hints lie. */

/** In the rail, whose hour is also the unit of a block's position. */
export const RAIL_HOUR = 59;
export const INLINE_HOUR = 125;
/** From the top of the timeline to the rule of its first hour. */
export const GRID_TOP = 6.5;
const RAIL_INSET = 1;
const INLINE_INSET = 1.5;
const EVENT_GAP = 3;
/** The smallest height of a block, and of the band of a tall one that menu and hint hold on to. */
const MIN_EVENT = 26;
const HINT_GAP = 4;
export const HINT_INSET = 8;
const ANCHOR_MAX = 80;

/** Beside the list, above it, or above it in a window that is too low for both. */
export type CalendarLayout = 'rail' | 'inline' | 'low';

export interface CalendarBlock {
  readonly id: string;
  /** Meetings stand in the first column, what was listened to in the second. */
  readonly column: 0 | 1;
  readonly offset: number;
  readonly duration: number;
  readonly hours?: number;
}

export interface EventBox {
  readonly top: number;
  readonly height: number;
}

export interface EventPlacement extends EventBox {
  /** Its lane among those that blocks of the same time share. */
  readonly slot: number;
  readonly slots: number;
}

export interface Rect {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

export const hourHeight = (layout: CalendarLayout): number => (layout === 'inline' ? INLINE_HOUR : RAIL_HOUR);

/** Where the block of so many minutes of the day lies in the rail. */
export const railBox = (from: number, to: number): EventBox => ({
  top: railPosition(from) + RAIL_INSET,
  height: Math.max(MIN_EVENT, ((to - from) * RAIL_HOUR) / 60 - EVENT_GAP),
});

export const railPosition = (minute: number): number => GRID_TOP + (minute * RAIL_HOUR) / 60;

const lengthOf = ({ duration, hours }: CalendarBlock) => hours ?? (duration + EVENT_GAP) / RAIL_HOUR;

/** Whether the present lies within a block. `now` is its place in the rail, on the day that it belongs to. */
export function isUnderWay(block: CalendarBlock, now: number | null): boolean {
  const start = block.offset - RAIL_INSET;
  return now !== null && now >= start && now < start + lengthOf(block) * RAIL_HOUR;
}

export function eventBox(block: CalendarBlock, layout: CalendarLayout): EventBox {
  const { offset, duration } = block;
  if (layout !== 'inline') return { top: offset, height: duration };
  return {
    top: GRID_TOP + ((offset - GRID_TOP - RAIL_INSET) / RAIL_HOUR) * INLINE_HOUR + INLINE_INSET,
    height: Math.max(MIN_EVENT, lengthOf(block) * INLINE_HOUR - EVENT_GAP),
  };
}

/** Blocks whose drawn boxes overlap stand side by side, each column for itself. */
export function placeCalendarEvents(blocks: readonly CalendarBlock[], layout: CalendarLayout): ReadonlyMap<string, EventPlacement> {
  const placed = new Map<string, EventPlacement>();
  for (const column of [0, 1]) {
    const boxes = blocks.filter((block) => block.column === column).map((block) => ({ id: block.id, ...eventBox(block, layout) }));
    boxes.sort((a, b) => a.top - b.top || b.height - a.height);
    for (const group of overlapping(boxes)) {
      const slots = Math.max(...group.map(({ slot }) => slot)) + 1;
      for (const { id, ...box } of group) placed.set(id, { ...box, slots });
    }
  }
  return placed;
}

type Laned<Box> = Box & { readonly slot: number };

const bottomOf = ({ top, height }: EventBox): number => top + height;

/** Groups of boxes that overlap one another, each box in the first lane that is free at its top. */
function overlapping<Box extends EventBox>(sorted: readonly Box[]): Laned<Box>[][] {
  const groups: Laned<Box>[][] = [];
  let end = Number.NEGATIVE_INFINITY;
  for (const box of sorted) {
    if (box.top >= end) groups.push([]);
    const group = groups.at(-1) ?? [];
    const taken = new Set(group.filter((other) => bottomOf(other) > box.top).map(({ slot }) => slot));
    let slot = 0;
    while (taken.has(slot)) slot++;
    group.push({ ...box, slot });
    end = Math.max(end, bottomOf(box));
  }
  return groups;
}

// In the window

const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));

/** The part of a block that the scrolled hours leave in sight. */
export function visibleCalendarBlock(block: Rect, hours: Rect | null): Rect {
  if (!hours) return block;
  const top = clamp(block.top, hours.top, hours.bottom);
  return { ...block, top, bottom: Math.max(top, Math.min(block.bottom, hours.bottom)) };
}

/** What menu and hint hold on to: of a tall block only the band at the pointer, or at its top. */
export function calendarBlockAnchor(visible: Rect, pointerY: number | null): Rect {
  if (visible.bottom - visible.top <= ANCHOR_MAX) return visible;
  const top = clamp(pointerY === null ? visible.top : pointerY - MIN_EVENT / 2, visible.top, visible.bottom - MIN_EVENT);
  return { ...visible, top, bottom: top + MIN_EVENT };
}

export interface HintRoom {
  readonly block: Rect;
  readonly size: { readonly width: number; readonly height: number };
  readonly card: Rect;
  /** It stays within these vertically. */
  readonly hours: Rect;
  /** Where the block's menu is open. */
  readonly panelSide: 'top' | 'bottom' | null;
}

export function placeCalendarHint({ block, size, card, hours, panelSide }: HintRoom): { readonly left: number; readonly top: number } {
  const centred = (block.left + block.right - size.width) / 2;
  const left = Math.max(card.left + HINT_INSET, Math.min(centred, card.right - HINT_INSET - size.width));
  return { left, top: hintTop({ block, size, hours, panelSide }) };
}

/** On the side where no menu is, or else within the block. */
function hintTop({ block, size: { height }, hours, panelSide }: Omit<HintRoom, 'card'>): number {
  const above = block.top - HINT_GAP - height;
  const below = block.bottom + HINT_GAP;
  if (panelSide !== 'top' && above >= hours.top) return above;
  if (panelSide !== 'bottom' && below + height <= hours.bottom) return below;
  if (panelSide === 'top') return Math.max(block.bottom - HINT_GAP - height, hours.top);
  return Math.min(block.top + HINT_GAP, hours.bottom - height);
}

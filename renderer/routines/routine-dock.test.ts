/*
 * Checks the dock's two sums, for how many items fit and how far apart they stand, without
 * rendering it.
 */
import { expect, it } from 'vitest';
import { routineDockGap, routineDockVisibleCount } from './routine-dock.tsx';

const room = { itemSize: 20, gap: 5 };

// At 95 wide, (95 - 20) / 25 gives 3; one pixel less gives 2.
it.each([
  ['all', 3, 95, 3],
  ['as many as fit before the last item', 9, 94, 2],
  ['none where there is room for one only', 9, 20, 0],
])('shows %s', (_, count, maxWidth, visible) => expect(routineDockVisibleCount(count, { ...room, maxWidth })).toBe(visible));

// Four items in 86 leave 6 pixels for three gaps. Forty in 100 stop at 4 - 20.
it.each([
  ['apart where there is room', 4, 95, 5],
  ['closer together where there is less', 4, 86, 2],
  ['over each other where there is too little, but never wholly', 40, 100, -16],
])('puts items %s', (_, count, maxWidth, gap) => expect(routineDockGap(count, { ...room, maxWidth })).toBe(gap));

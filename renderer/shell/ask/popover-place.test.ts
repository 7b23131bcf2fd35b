import { expect, it } from 'vitest';
import { popoverPlace } from './popover-place.ts';

it.each([
  ['above its item', { left: 300, top: 700 }, 1440, 900, { left: 300, top: 272, width: 420, height: 420 }],
  ['inside the right edge', { left: 1400, top: 700 }, 1440, 900, { left: 1004, top: 272, width: 420, height: 420 }],
  ['below the window’s bar', { left: 300, top: 200 }, 1440, 900, { left: 300, top: 48, width: 420, height: 420 }],
  ['in the middle without an item', undefined, 1440, 900, { left: 510, top: 232, width: 420, height: 420 }],
  ['in a tiny window', { left: 200, top: 300 }, 300, 400, { left: 16, top: 48, width: 268, height: 336 }],
])('stands %s', (_, anchor, width, height, place) => {
  expect(popoverPlace(anchor, { width, height })).toEqual(place);
});

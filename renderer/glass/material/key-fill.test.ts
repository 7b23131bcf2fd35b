import { expect, test } from 'vitest';
import { GLASS_RIM, REGULAR_OPTICS } from './constants.ts';
import { createGlassGeometry, sampleGlassDistance } from './geometry.ts';
import { glassHighlightLimitMask, glassShadowTail, sampleGlassBackgroundRim, sampleGlassKeyFillHighlight } from './key-fill.ts';

const geometry = createGlassGeometry(200, 44, 22, 1);
/** Half a pixel of the page, on a screen with two in each. */
const PIXEL = 0.5;
const { highlightWidth } = REGULAR_OPTICS;

test.each([
  ['inside the upper edge', 100, 0.25, 1.527885],
  ['inside the lower edge', 100, 43.75, 1.527885],
  ['inside the left end', 0.25, 22, 0],
  ['deeper inside the upper edge', 100, 4, 0.075],
])('Light from above falls on both level edges: %s', (_place, x, y, expected) => {
  const wayOut = { x: 0, y: 0 };
  const distance = sampleGlassDistance(geometry, x, y, wayOut);
  expect(sampleGlassKeyFillHighlight(distance, -wayOut.y, PIXEL, highlightWidth)).toBeCloseTo(expected, 3);
});

test.each([
  ['light', 1, 0.28],
  ['light', 0, 0.08693],
  ['dark', 1, 0.45],
  ['dark', 0, 0],
] as const)('A dark line runs along the sides: in the %s theme, facing them by %d', (scheme, facing, expected) => {
  const { threshold, darkening } = GLASS_RIM[scheme];
  expect(sampleGlassBackgroundRim(0.25, facing, PIXEL, threshold, darkening)).toBeCloseTo(expected, 5);
});

test('A shadow fades from its inside to its outside', () => {
  expect([-9, -2, 0, 2, 9].map((place) => glassShadowTail(place).toFixed(3))).toEqual(['1.000', '1.000', '0.500', '0.000', '0.000']);
});

test('Only what is lit is kept from becoming lighter than white', () => {
  expect([0, 0.5, 1, 1.5].map((highlight) => Math.round(255 * glassHighlightLimitMask(highlight)))).toEqual([0, 122, 255, 255]);
});

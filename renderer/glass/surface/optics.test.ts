import { expect, it } from 'vitest';
import { DARK_OPTICS, REGULAR_OPTICS } from '../material/constants.ts';
import { resolveLiquidGlassOptics } from './optics.ts';

it.each([
  [{}, {}],
  [
    { blur: 100, shadowOpacity: -1 },
    { blur: 40, shadowOpacity: 0 },
  ],
  [{ lightAngle: Number.POSITIVE_INFINITY, saturation: Number.NaN, brightness: undefined }, {}],
])('takes of %o what a surface can have', (overrides, changes) => {
  expect(resolveLiquidGlassOptics(overrides)).toEqual({ ...REGULAR_OPTICS, ...changes, scheme: 'light' });
  expect(resolveLiquidGlassOptics(overrides, 'dark')).toEqual({ ...DARK_OPTICS, ...changes, scheme: 'dark' });
});

import { clamp } from '../../../common/clamp.ts';
import type { ColorScheme } from '../../ui/color-scheme.ts';
import { DARK_OPTICS, type GlassOpticsValues, type LiquidGlassOptics, OPTICS_RANGES, REGULAR_OPTICS } from '../material/constants.ts';

export type GlassOpticsOverrides = { readonly [Field in keyof GlassOpticsValues]?: number | undefined };

/** What a surface doesn't set, or sets to no finite number, is as on all surfaces. */
export function resolveLiquidGlassOptics(overrides: GlassOpticsOverrides = {}, scheme: ColorScheme = 'light'): LiquidGlassOptics {
  const defaults = scheme === 'dark' ? DARK_OPTICS : REGULAR_OPTICS;
  const values = { ...defaults };
  for (const field of Object.keys(defaults) as (keyof GlassOpticsValues)[]) {
    const value = overrides[field];
    const [least, most] = OPTICS_RANGES[field];
    if (Number.isFinite(value)) values[field] = clamp(value as number, least, most);
  }
  return { ...values, scheme };
}

import { clamp } from '../../../common/clamp.ts';

/** The colours of the sky over the day, mixed by the style sheet's own functions, so that a theme can dampen them. */

const PAPER = 'var(--zelu-background)';

type PaletteKey = 'top' | 'middle' | 'horizon' | 'celestial' | 'halo' | 'reflection';
export type Palette = Readonly<Record<PaletteKey, string>>;

/** Top and middle of the sky, its lower part, the sun's disc, its halo, and the streaks below it. */
const KEYS: readonly PaletteKey[] = ['top', 'middle', 'horizon', 'celestial', 'halo', 'reflection'];

/** By hour. The day ends with the colours it began with. */
export const SKY_PALETTE: readonly (readonly [hour: number, ...colors: string[]])[] = [
  [0, '#A3A8C6', '#B6B5CD', '#CBC4D4', '#FFF6E0', '#D8D0E0', '#E6E0EC'],
  [5, '#A9B1CF', '#C9C1D6', '#E8CFCF', '#FFE9CF', '#EFD0C9', '#F3DDD3'],
  [6, '#B7C5DC', '#E9D3CF', '#F6C6A6', '#FFF1D2', '#F7B798', '#FFE3C4'],
  [7, '#BCD3E3', '#DCE6E6', '#F4E6D2', '#FFFBEA', '#FBEAD0', '#FFF6E4'],
  [12, '#B4D1E5', '#D5E6ED', '#EEF0E6', '#FFFFF4', '#F8F5E4', '#FFFFF6'],
  [17, '#BACEE2', '#DDE3E5', '#F5E6D2', '#FFF6DE', '#FAE2C3', '#FFF2DC'],
  [18, '#B3B8D5', '#E8C8C6', '#F7B893', '#FFE3BE', '#F4A88B', '#FFD6B4'],
  [19, '#A8A9C9', '#CFB6C7', '#E8BBB0', '#FFE8CC', '#DDB2BC', '#EBCBC6'],
  [21, '#A3A8C6', '#BAB8CE', '#CEC6D6', '#FFF4DE', '#D6CEE0', '#E4DEEA'],
  [24, '#A3A8C6', '#B6B5CD', '#CBC4D4', '#FFF6E0', '#D8D0E0', '#E6E0EC'],
];

const toTenth = (value: number) => Math.round(value * 10) / 10;

/** Without a weight, both have the same share. */
export const mix = (first: string, second: string, weight?: number): string =>
  `color-mix(in oklab, ${first}${weight === undefined ? '' : ` ${toTenth(weight * 100)}%`}, ${second})`;

/** The colour, sunk into what the theme names, as far as it wants that. */
export const withSkyTone = (color: string, toneVariable: string): string =>
  `color-mix(in oklab, ${color} var(${toneVariable}, 100%), var(--sky-sink, ${PAPER}))`;

/** White, or the theme's own light, of that strength. */
export const skyLight = (percentage: number, variable = '--sky-light', fallback = '#ffffff'): string =>
  `color-mix(in srgb, var(${variable}, ${fallback}) ${toTenth(percentage)}%, transparent)`;

export function paletteAt(hour: number, isToned = true): Palette {
  const last = SKY_PALETTE.length - 2;
  const next = SKY_PALETTE.findIndex(([from], index) => index > 0 && hour < from);
  const index = next < 0 ? last : Math.min(next - 1, last);
  const [[start, ...earlier], [end, ...later]] = SKY_PALETTE.slice(index, index + 2) as [(typeof SKY_PALETTE)[0], (typeof SKY_PALETTE)[0]];
  const passed = clamp((hour - start) / (end - start), 0, 1);
  const weight = 1 - passed ** 2 * (3 - 2 * passed);
  return Object.fromEntries(
    KEYS.map((key, each) => {
      const color = mix(earlier[each] ?? '', later[each] ?? '', weight);
      return [key, isToned ? withSkyTone(color, key === 'celestial' ? '--sky-celestial-tone' : '--sky-tone') : color];
    }),
  ) as Palette;
}

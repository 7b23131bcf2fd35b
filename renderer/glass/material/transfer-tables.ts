import { GLASS_KEY_FILL_KNEE, GLASS_SMALL_GLOW_GAIN } from './constants.ts';

/** What the filters of glass make of each level from 0 to 1, as the text of an SVG table. */

const LUMA_STEPS = 256;

const lumaTable = (level: (luma: number) => number): string =>
  Array.from({ length: LUMA_STEPS + 1 }, (_, step) => level(step / LUMA_STEPS).toFixed(6)).join(' ');

/** Keeps what lies beneath a highlight from becoming lighter than white. */
export const GLASS_HIGHLIGHT_LIMIT_TABLE = lumaTable((level) => Math.min(level, GLASS_KEY_FILL_KNEE));

/** How much the small glows saturate, by their opacity. */
export const GLASS_GLOW_SATURATION_TABLE = Array.from({ length: 256 }, (_, step) => {
  const opacity = step / 255;
  return (GLASS_SMALL_GLOW_GAIN * opacity) / (1 + (GLASS_SMALL_GLOW_GAIN - 1) * opacity);
}).join(' ');

// The dark face, which keeps light text readable over whatever lies beneath

export const DARK_FACE_BLACK = 0.125;
export const DARK_FACE_WHITE = 1.125;
const DARK_FACE_MAX_LUMA = 0.6;

export function faceCoefficients(luma: number): { readonly gain: number; readonly neutral: number } {
  const scale = 1 - luma * (1 - DARK_FACE_MAX_LUMA);
  return { gain: scale * (1 + 0.3 * (1 - scale)), neutral: DARK_FACE_BLACK + (DARK_FACE_WHITE - DARK_FACE_BLACK) * scale * luma };
}

export const DARK_FACE_GAIN_TABLE = lumaTable((luma) => faceCoefficients(luma).gain);

export const darkFaceBiasTable = (saturation: number): string =>
  lumaTable((luma) => {
    const { gain, neutral } = faceCoefficients(luma);
    return (neutral + saturation * (1 - luma * gain)) / (DARK_FACE_WHITE + saturation);
  });

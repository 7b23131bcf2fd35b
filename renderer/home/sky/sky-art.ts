import { clamp } from '../../../common/clamp.ts';
import { mix, paletteAt, skyLight } from './sky-palette.ts';
import { STARS, starField } from './sky-stars.ts';
import { nightAt, sunAt, wrapHour } from './sun.ts';

/** What every layer of the sky is painted with at an hour of the day. Numbers are pixels, and whatever is text is a value of the style sheet. */

export interface SkyLook {
  /** The sky's height, in percent of the page's. */
  readonly horizon: number;
  /** How strongly the sun glows, in percent. */
  readonly glow: number;
  /** How far the colours run into each other, in pixels. */
  readonly softness: number;
  /** How strongly bands, clouds and the light below the sun show, in percent. */
  readonly streaks: number;
  readonly grain: number;
  /** How early the sky fades towards its edges, in percent. */
  readonly edgeFade: number;
  readonly bodyBright: number;
}

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

const PAPER = 'var(--zelu-background)';
const NIGHT_TOP = '#1A1F33';
const NIGHT_MIDDLE = '#272B40';

/** How far what moves or is turned reaches beyond the page. */
const BLEED = 120;
export const TILT_DEGREES = -1.2;
const REFERENCE_SKY_HEIGHT = 462;

const toTenth = (value: number) => Math.round(value * 10) / 10;
const px = (value: number) => `${toTenth(value)}px`;
const percent = (value: number) => `${toTenth(value)}%`;
const opacity = (value: number) => Number(clamp(value, 0, 1).toFixed(2));
const darker = (isDark: boolean, factor: number) => (isDark ? factor : 1);

export type SkyArt = ReturnType<typeof watercolorSkyArt>;

export function watercolorSkyArt(
  hour: number,
  canvas: { readonly width: number; readonly height: number },
  look: SkyLook,
  scheme: 'light' | 'dark' = 'light',
) {
  const at = wrapHour(Number.isFinite(hour) ? hour : 0);
  const [width, height] = [Math.max(1, canvas.width), Math.max(1, canvas.height)];
  const isDark = scheme === 'dark';
  const [glow, streaks, bright] = [look.glow / 100, look.streaks / 100, look.bodyBright / 100];
  const fade = look.edgeFade / 100;

  const skyHeight = Math.min(height, Math.max(150, Math.min((look.horizon / 100) * height, look.horizon * 9)));
  const scale = clamp(skyHeight / REFERENCE_SKY_HEIGHT, 0.45, 1.2);
  const blurMargin = 3 * Math.max(22, look.softness * scale, 26 * scale);
  const washHeight = Math.min(height + 2 * BLEED, Math.ceil(skyHeight + 2 * BLEED + blurMargin));
  const tiltMargin = Math.sin((-TILT_DEGREES * Math.PI) / 180) * (width + 2 * BLEED);
  const paintHeight = Math.ceil(Math.max(skyHeight * (1.5 + 0.8 * fade), washHeight - BLEED + blurMargin + tiltMargin));

  /** A height of the sky, in the box that begins above the page. */
  const y = (share: number) => px(BLEED + share * skyHeight);
  const fadeStart = 0.75 - 0.3 * fade;

  const palette = paletteAt(at);
  const night = nightAt(at);
  const sun = sunAt(at);
  const sunX = sun.x * width;
  const sunY = sun.visibility > 0 ? skyHeight * (0.56 - 0.3 * sun.elevation) : 0.6 * height;
  const around = (radiusX: number, radiusY: number, blur: number): Box => {
    const halfWidth = Math.ceil(radiusX * scale + 3 * blur);
    const halfHeight = Math.ceil(radiusY * scale + 3 * blur);
    return { left: sunX - halfWidth, top: sunY - halfHeight, width: 2 * halfWidth, height: 2 * halfHeight };
  };
  const glowing = (radiusX: number, radiusY: number, stops: string) =>
    `radial-gradient(ellipse ${px(radiusX * scale)} ${px(radiusY * scale)} at center, ${stops})`;
  const dawnGlow = 1 + 1.5 * sun.rise * sun.visibility;
  const haloBlur = (24 + 0.4 * look.softness) * scale;
  const streak = (strength: number) => opacity(streaks * strength * sun.visibility * sun.lowness * bright * darker(isDark, 0.3));

  const lower = mix(palette.horizon, PAPER, 0.5);
  const band = mix(palette.middle, lower);
  const cloud = (x: number, share: number, radiusX: number, radiusY: number, color: string) =>
    `radial-gradient(ellipse ${px(radiusX * scale)} ${px(radiusY * scale)} at ${px(BLEED + x * width)} ${y(share)}, ${color}, transparent 70%)`;
  const lightBand = (angle: number, strength: number, stops: readonly number[]) => {
    const [start, middle, end, period] = stops.map((stop) => px(stop * scale));
    const light = skyLight(strength);
    return `repeating-linear-gradient(${angle}deg, transparent 0, transparent ${start}, ${light} ${middle}, transparent ${end}, transparent ${period})`;
  };

  return {
    paintHeight: Math.min(height, paintHeight),
    skyHeight,
    bodyHeight: Math.ceil(1.02 * skyHeight),
    canvasSize: `${px(width)} ${px(height)}`,
    originalWashSize: `${px(width + 2 * BLEED)} ${px(height + 2 * BLEED)}`,
    washBounds: {
      ...{ left: -BLEED, top: -BLEED, width: width + 2 * BLEED, height: washHeight },
      origin: `${px(width / 2 + BLEED)} ${px(height / 2 + BLEED)}`,
    },

    skyWash: gradientDown(isDark ? darkWash(at, sun.lowness, night) : [palette.top, palette.middle, band, lower, PAPER], y),
    washFilter: px(look.softness * scale),
    bands: [lightBand(180, 38, [60, 88, 116, 172]), lightBand(177, 26, [38, 58, 80, 128])].join(', '),
    bandOp: opacity(streaks * 0.7 * (1 - 0.5 * night) * darker(isDark, 0.3)),
    clouds: [cloud(0.34, 0.45, 430, 150, skyLight(42)), cloud(0.8, 0.28, 380, 130, band), cloud(0.58, 0.62, 520, 120, skyLight(30))].join(
      ', ',
    ),
    cloudOp: opacity(streaks * 0.8 * (1 - 0.4 * night) * darker(isDark, 0.3)),
    cloudBlur: px(26 * scale),

    ...starFields(palette.celestial, skyHeight, scale),
    starOp: opacity(0.9 * night),

    sunHaloBounds: around(560, 320, haloBlur),
    sunHalo: glowing(560, 320, `${palette.halo}, transparent 70%`),
    sunHaloOp: opacity(glow * sun.visibility * bright * dawnGlow * darker(isDark, 0.35)),
    haloBlur: px(haloBlur),
    sunRingBounds: around(220, 124, 14),
    sunRing: glowing(220, 124, `${palette.halo}, transparent 70%`),
    sunRingOp: opacity(0.6 * glow * sun.visibility * bright * dawnGlow * darker(isDark, 0.6)),
    sunDiscBounds: around(76, 44, 8),
    sunDisc: glowing(76, 44, `${palette.celestial} 0, ${palette.celestial} 28%, ${palette.halo} 62%, transparent 100%`),
    sunDiscOp: opacity((0.55 + 0.45 * glow) * sun.visibility * bright * (1 + 0.5 * sun.rise * sun.visibility)),

    reflection: palette.reflection,
    sunLeft: toTenth(sunX),
    streak1Top: toTenth(0.66 * skyHeight),
    streak2Top: toTenth(0.75 * skyHeight),
    streak3Top: toTenth(0.84 * skyHeight),
    ...{ sw1: toTenth(124 * scale), sh1: toTenth(18 * scale) },
    ...{ sw2: toTenth(104 * scale), sh2: toTenth(14 * scale) },
    ...{ sw3: toTenth(72 * scale), sh3: toTenth(10 * scale) },
    sunStreak1Op: streak(0.9),
    sunStreak2Op: streak(0.68),
    sunStreak3Op: streak(0.4),

    brushOp: opacity(0.45 * streaks),
    grainOp: opacity((0.9 * look.grain) / 100),
    veil: veil(width, height, skyHeight, look.edgeFade, sun.rise),

    edgeMask: edgeMask(look.edgeFade),
    skyMask: `linear-gradient(black ${y(fadeStart)}, transparent ${y(1)})`,
    rootMask: `linear-gradient(black ${px(fadeStart * skyHeight)}, transparent ${px(skyHeight)})`,
    bodyMask: `linear-gradient(black ${px(0.88 * skyHeight)}, transparent ${px(1.02 * skyHeight)})`,
  };
}

const gradientDown = ([top, middle, band, horizon, ground]: readonly string[], y: (share: number) => string) =>
  `linear-gradient(${top} ${y(0)}, ${middle} ${y(0.42)}, ${band} ${y(0.68)}, ${horizon} ${y(0.86)}, ${ground} ${y(1)})`;

/** The night's own colours, with a glow of the day at the horizon. */
function darkWash(hour: number, lowness: number, night: number): readonly string[] {
  const glow = mix(paletteAt(hour, false).horizon, NIGHT_MIDDLE, (1 - night) * (0.35 + 0.45 * lowness) * 0.7);
  return [NIGHT_TOP, NIGHT_MIDDLE, mix(NIGHT_MIDDLE, glow), mix(glow, PAPER, 0.7), PAPER];
}

const starFields = (color: string, skyHeight: number, scale: number) => ({
  starsA: starField(STARS.A, { color, skyHeight, scale }),
  starsB: starField(STARS.B, { color, skyHeight, scale }),
  starsC: starField(STARS.C, { color, skyHeight, scale }),
});

/** A pale wash under the page's title, which keeps it readable. It is weakest at sunrise. */
function veil(width: number, height: number, skyHeight: number, edgeFade: number, rise: number): string {
  const strength = 25 * (1 - 0.7 * rise);
  const light = (share: number) => skyLight(strength * share, '--sky-veil', '#f6f5f1');
  const radii = `${percent(30 + 0.3 * edgeFade)} ${percent((skyHeight * (1 + (0.8 * edgeFade) / 100) * 100) / height)}`;
  return `radial-gradient(ellipse ${radii} at ${px(0.22 * width)} ${px(skyHeight / 2)}, ${light(1)}, ${light(0.6)} 50%, transparent)`;
}

function edgeMask(edgeFade: number): string {
  const core = 62 - 0.55 * edgeFade;
  const beyond = (share: number) => percent(core + share * (100 - core));
  return `radial-gradient(ellipse 66% 140% at 55% 0, black ${percent(core)}, rgb(0 0 0 / 0.7) ${beyond(0.4)}, rgb(0 0 0 / 0.18) ${beyond(0.75)}, transparent)`;
}

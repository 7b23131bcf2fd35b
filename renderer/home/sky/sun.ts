import { clamp } from '../../../common/clamp.ts';

/** Where the sun stands at an hour of the day, the same all year round. */

const SUNRISE_HOUR = 5.75;
const SUN_DAY_HOURS = 13;
const DAY_HOURS = 24;

export function wrapHour(hour: number): number {
  const wrapped = hour % DAY_HOURS;
  return wrapped < 0 ? wrapped + DAY_HOURS : wrapped;
}

/** From 0 at its rise to 1 at its setting. */
const progressAt = (hour: number) => (hour - SUNRISE_HOUR) / SUN_DAY_HOURS;

export function sunIsUp(hour: number): boolean {
  const progress = progressAt(wrapHour(hour));
  return progress > 0 && progress < 1;
}

export interface Sun {
  /** From the left, as a share of the width. */
  readonly x: number;
  /** From 0 at the horizon to 1 at noon. */
  readonly elevation: number;
  /** It fades in and out at the horizon. */
  readonly visibility: number;
  /** The opposite of its height, for what glows while it stands low. */
  readonly lowness: number;
  /** 1 at sunrise, and 0 from noon on. */
  readonly rise: number;
}

export function sunAt(hour: number): Sun {
  if (!sunIsUp(hour)) return { x: 0.5, elevation: 0, visibility: 0, lowness: 1, rise: 0 };
  const progress = progressAt(hour);
  const elevation = Math.sin(Math.PI * progress);
  const rise = progress < 0.5 ? (1 - elevation) ** 3 : 0;
  return {
    x: 0.06 + 0.88 * progress + 0.1 * rise,
    elevation,
    visibility: clamp(6 * elevation, 0, 1),
    lowness: (1 - elevation) ** 1.2,
    rise,
  };
}

/** How far night has fallen, from 0 to 1. */
export function nightAt(hour: number): number {
  const [dawn, dusk, length] = [4.5, 19.5, 1.5];
  return clamp(Math.max(1 - (hour - dawn) / length, (hour - dusk) / length), 0, 1);
}

import { useEffect, useRef, useState } from 'react';
import { clamp } from '../../../common/clamp.ts';
import { tween } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { sunIsUp } from './sun.ts';

/** When much time has passed since the sky was last seen, it travels to the present, hurrying through the night. */

const MINUTE_MS = 60_000;
const HOUR_MINUTES = 60;
const DAY_MS = 24 * HOUR_MINUTES * MINUTE_MS;
const MIN_TRAVEL_MS = 15 * MINUTE_MS;
/** What a minute without the sun takes of the journey, against one with it. */
const NIGHT_WEIGHT = 0.15;

export const hourOf = (time: Date): number => time.getHours() + time.getMinutes() / HOUR_MINUTES;

/** How much there is to travel, in milliseconds. Whole days are left out. */
export function skyTravelSpan(from: Date, to: Date): number {
  const elapsed = to.getTime() - from.getTime();
  if (elapsed < MIN_TRAVEL_MS) return 0;
  const rest = elapsed % DAY_MS;
  return rest < MIN_TRAVEL_MS ? 0 : rest;
}

/** The time at each point of the journey, from 0 to 1. Where the sun never shows, there is nothing to see on the way. */
export function skyTravelPath(from: Date, span: number): ((progress: number) => Date) | undefined {
  const startHour = hourOf(from);
  const ends = [0];
  let hasSun = false;
  for (let minute = 0; minute < Math.max(1, Math.round(span / MINUTE_MS)); minute++) {
    const isUp = sunIsUp(startHour + (minute + 0.5) / HOUR_MINUTES);
    hasSun ||= isUp;
    ends.push((ends[minute] ?? 0) + (isUp ? 1 : NIGHT_WEIGHT));
  }
  if (!hasSun) return undefined;
  return (progress) => {
    const target = clamp(progress, 0, 1) * (ends.at(-1) ?? 0);
    const minute = firstReaching(ends, target);
    const [start = 0, end = 0] = ends.slice(minute, minute + 2);
    return new Date(from.getTime() + Math.min(span, (minute + (target - start) / (end - start)) * MINUTE_MS));
  };
}

/** The first minute that ends at the target or after it. */
function firstReaching(ends: readonly number[], target: number): number {
  let [low, high] = [0, ends.length - 2];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((ends[middle + 1] ?? 0) >= target) high = middle;
    else low = middle + 1;
  }
  return low;
}

const pathBetween = (from: Date, to: Date) => {
  const span = skyTravelSpan(from, to);
  return span > 0 && !prefersReducedMotion() ? skyTravelPath(from, span) : undefined;
};

/**
 * The time to draw now. Without `from`, the sky never travels; with null, it does so whenever its time jumps,
 * and with a time, it starts there.
 */
export function useSkyTravel(time: Date, from: Date | null | undefined): Date {
  const [shown, setShown] = useState(() => (from && pathBetween(from, time) ? from : time));
  const latest = useRef(shown);
  const travels = from !== undefined;

  useEffect(() => {
    const show = (next: Date) => {
      latest.current = next;
      setShown(next);
    };
    const path = travels ? pathBetween(latest.current, time) : undefined;
    if (!path || typeof requestAnimationFrame !== 'function') return show(time);

    const { durationMs, ease } = tween('skyTravel');
    let start: number | undefined;
    const step = (now: number) => {
      start ??= now;
      const progress = Math.min(1, (now - start) / durationMs);
      show(progress === 1 ? time : path(ease(progress)));
      if (progress < 1) frame = requestAnimationFrame(step);
    };
    let frame = requestAnimationFrame(step);
    return () => cancelAnimationFrame(frame);
  }, [time, travels]);
  return shown;
}

// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { watercolorSkyArt } from './sky-art.ts';
import { paletteAt } from './sky-palette.ts';
import { skyTravelPath, skyTravelSpan, useSkyTravel } from './sky-travel.ts';
import { watercolorSkyDefaults } from './watercolor-sky.tsx';

const artAt = (hour: number, fields: { height?: number; scheme?: 'dark'; glow?: number; streaks?: number } = {}) => {
  const { height = 800, scheme, ...look } = fields;
  return watercolorSkyArt(hour, { width: 1200, height }, { ...watercolorSkyDefaults, ...look }, scheme);
};

describe('the painting', () => {
  it('has its sizes from the page', () => {
    const { skyHeight, paintHeight, bodyHeight, washBounds } = artAt(12);
    expect({ skyHeight, paintHeight, bodyHeight }).toEqual({ skyHeight: 312, paintHeight: 788, bodyHeight: 319 });
    expect(washBounds).toMatchObject({ left: -120, top: -120, width: 1440, height: 715 });
    expect([1000, 300, 100].map((height) => artAt(12, { height }).skyHeight)).toEqual([351, 150, 100]);
  });

  it.each([
    [2.5, 50],
    [5.25, 84.4],
    [23.5, 7.4],
    [12, 100],
    [21, 100],
  ])('mixes the colours of %d o’clock', (hour, weight) => {
    expect(paletteAt(hour).top).toMatch(new RegExp(`#\\w+ ${String(weight).replace('.', '\\.')}%`));
  });

  it('takes any hour for one of the day', () => {
    expect(artAt(26)).toEqual(artAt(2));
    expect(artAt(-1)).toEqual(artAt(23));
    expect(artAt(Number.NaN)).toEqual(artAt(0));
  });

  it.each([
    [5.75, 0, 0.15],
    [6, 0.29, 0],
    [12.25, 0.7, 0],
    [18.75, 0, 0],
    [19.5, 0, 0],
    [21, 0, 0.9],
  ])('at %d o’clock, shows the sun with %d and the stars with %d', (hour, sunDiscOp, starOp) => {
    expect(artAt(hour)).toMatchObject({ sunDiscOp, starOp });
  });

  it('lets all but the sun’s disc and the stars step back in the dark', () => {
    const [day, dark] = [artAt(12), artAt(12, { scheme: 'dark' })];
    expect(dark.sunDiscOp).toBe(day.sunDiscOp);
    expect(dark.bandOp).toBeCloseTo(0.3 * day.bandOp, 1);
    expect(artAt(0, { scheme: 'dark' }).starOp).toBe(0.9);
    expect(artAt(12, { streaks: 0, glow: 0 })).toMatchObject({
      bandOp: 0,
      cloudOp: 0,
      sunStreak1Op: 0,
      brushOp: 0,
      sunHaloOp: 0,
      sunDiscOp: 0.48,
    });
  });
});

const at = (hour: number, minute = 0) => new Date(2026, 4, 6, hour, minute);
const HOUR_MS = 3_600_000;

describe('the journey', () => {
  it.each([
    [at(10), at(10, 14), 0],
    [at(10), at(9), 0],
    [at(10), at(12), 2],
    [at(10), at(34), 0],
    [at(10), at(35), 1],
  ])('from %s to %s takes %d hours', (from, to, hours) => {
    expect(skyTravelSpan(from, to)).toBe(hours * HOUR_MS);
  });

  it('hurries through the night, and shows none that has no sun in it', () => {
    const path = skyTravelPath(at(20), 12 * HOUR_MS);
    expect(path?.(0)).toEqual(at(20));
    expect(path?.(1)).toEqual(at(32));
    expect(Math.abs(Number(path?.(0.394)) - Number(at(29, 45)))).toBeLessThan(120_000);
    expect(skyTravelPath(at(22), 5 * HOUR_MS)).toBeUndefined();
  });

  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());
  const travel = (time: Date, from?: Date | null) => renderHook(({ time }) => useSkyTravel(time, from), { initialProps: { time } });
  const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms));

  it('leads from where the sky was last seen to the present', () => {
    const { result } = travel(at(9), at(6));
    expect(result.current).toEqual(at(6));
    wait(1000);
    expect(result.current > at(6) && result.current < at(9)).toBe(true);
    wait(1500);
    expect(result.current).toEqual(at(9));
  });

  it('starts only where the sky may travel, and far enough', () => {
    expect(travel(at(9), at(8, 50)).result.current).toEqual(at(9));
    expect(travel(at(9), at(10)).result.current).toEqual(at(9));
    for (const from of [null, undefined]) {
      const { result, rerender } = travel(at(9), from);
      rerender({ time: at(12) });
      wait(100);
      expect(result.current < at(12)).toBe(from === null);
    }
  });
});

import { expect, it } from 'vitest';
import {
  bouncySpringCss,
  durationMs,
  easingFunction,
  easingSamples,
  type MotionCase,
  makeBezierEasing,
  motionCssVars,
  springLinearCss,
  timing,
} from './motion.ts';

it('refuses a case that the table lacks', () => {
  expect(durationMs('guideNudge')).toBe(3600);
  expect(() => timing('wobble' as MotionCase)).toThrow('Unhandled motion case: wobble');
  expect(() => timing('toString' as MotionCase)).toThrow('Unhandled motion case: toString');
});

it.each([
  ['standard', 0.8729],
  ['state', 0.8024],
  ['spring', 0.8883],
  ['cardHover', 0.9461],
] as const)('eases "%s" from exactly 0 to exactly 1', (kind, half) => {
  const ease = easingFunction(kind);
  expect([ease(-0.1), ease(0), ease(1), ease(1.2)]).toEqual([0, 0, 1, 1]);
  expect(ease(0.5)).toBeCloseTo(half, 4);
  const samples = easingSamples(kind);
  expect([samples.length, samples[0], samples[12], samples.at(-1)]).toEqual([25, 0, ease(0.5), 1]);
});

it('keeps a straight line straight, also beyond its ends', () => {
  expect(makeBezierEasing(0.3, 0.3, 0.7, 0.7)(1.5)).toBe(1.5);
});

it('writes springs as the style sheet takes them', () => {
  expect(springLinearCss()).toMatch(/^linear\(0\.00000, 0\.03975, 0\.13020, 0\.24126, .*0\.99186, 0\.99381, 1\.00000\)$/);
  const peak = (bounce: number) => Math.max(...(bouncySpringCss(bounce).match(/[\d.]+/g) ?? []).map(Number));
  expect([peak(0), peak(0.12), peak(0.2)]).toEqual([1, 1.003, 1.0151]);
  expect(bouncySpringCss(-1)).toBe(bouncySpringCss(0));
});

it('hands the whole table to the style sheets', () => {
  expect(Object.keys(motionCssVars).slice(0, 5)).toEqual([
    '--motion-ease-standard',
    '--motion-ease-state',
    '--motion-ease-spring',
    '--motion-ease-card-hover',
    '--motion-sidebar-duration',
  ]);
  expect(motionCssVars['--motion-new-fact-delay-duration']).toBe('400ms');
});

import { expect, it } from 'vitest';
import { DetentState } from './detent-state.ts';
import { FLOATS_PER_INSTANCE, MOTE_COUNT, Motes, type SliderEffectsState } from './motes.ts';
import { getDragMetrics, getGeometry, thumbSize } from './slider-geometry.ts';
import { SpringValue, springOfMass, springOfResponse } from './spring-value.ts';

it.each([
  [springOfMass(0.8, 580, 34), 26.93, 0.789],
  [springOfMass(1, 300, 14), 17.32, 0.404],
  [springOfResponse(0.36, 0.86), 17.45, 0.86],
])('moves with the spring %o to its target, in steps of any length', (spec, frequency, damping) => {
  expect([spec.frequency, spec.damping]).toEqual([expect.closeTo(frequency, 2), expect.closeTo(damping, 3)]);
  const [coarse, fine] = [new SpringValue(0), new SpringValue(0)];
  for (const spring of [coarse, fine]) spring.animateTo(10, spec);
  coarse.advance(0.1);
  for (let each = 0; each < 10; each++) fine.advance(0.01);
  expect(coarse.current).toBeCloseTo(fine.current, 9);
  expect(coarse.current).toBeGreaterThan(0);
  for (let each = 0; each < 100; each++) coarse.advance(0.05);
  expect([coarse.current, coarse.velocity, coarse.isActive]).toEqual([10, 0, false]);
  coarse.animateTo(10, spec);
  expect(coarse.isActive).toBe(false);
});

it.each([
  [0, [0.81], [], 0, 0.81],
  [0, [0.81, 0.01], [1], 1, -0.18],
  [0, [2.9], [1, 2, 3], 3, -0.1],
  [2, [-1.9], [1, 0], 0, 0.1],
  [3, [5], [], 3, 5],
  [1, [Number.NaN], [], 1, 0],
])('from step %i, pulls of %o lead to %o', (start, deltas, entered, index, pull) => {
  const detent = new DetentState(4.7, start);
  expect(deltas.flatMap((delta) => detent.move(delta))).toEqual(entered);
  expect([detent.index, detent.pull]).toEqual([index, expect.closeTo(pull, 9)]);
});

it('has at least two steps, and stands on one of them', () => {
  const small = new DetentState(1, 9);
  expect([small.count, small.index, small.isLast]).toEqual([2, 1, true]);
});

it('stretches the knob a little, however far it is pulled', () => {
  const geometry = getGeometry(268, 48, 4);
  expect(geometry).toEqual({ midY: 24, startX: 13, endX: 255, spacing: 242 / 3 });
  const last = new DetentState(4, 3);
  last.move(40);
  const { anchor, deformation } = getDragMetrics(geometry, last, true, true);
  expect([anchor, deformation]).toEqual([expect.closeTo(255 + 3 * Math.asinh(40), 9), expect.closeTo(5, 3)]);
  expect(thumbSize(36, deformation).width).toBeLessThanOrEqual(46);
  expect(getDragMetrics(geometry, last, true, false)).toEqual({ anchor: 255, deformation: 0 });
});

const state: SliderEffectsState = {
  trackStart: 13,
  trackEnd: 255,
  trackCenterY: 24,
  trackRadius: 13,
  knobCenterX: 255,
  knobCenterY: 24,
  knobWidth: 20,
  knobHeight: 20,
  peakSpan: 242,
  emphasis: 1,
  isBoosted: false,
  reducesMotion: false,
};

/** The lights after so many seconds, each as its place along the track and its depth. */
function flow(motes: Motes, from: number, seconds: number) {
  const frames = Math.round(seconds * 60);
  for (let frame = 0; frame < frames; frame++) motes.advance(1 / 60, from + frame / 60, state);
  const count = motes.pack({ state, originX: -64, originY: -64, now: from + seconds, frameSeconds: 1 / 60 });
  return Array.from({ length: count }, (_, index) => {
    const [x = 0, , radius = 0, alpha = 0, depth = 0] = motes.instances.subarray(index * FLOATS_PER_INSTANCE);
    return { x: x - 77, radius, alpha, depth };
  });
}

it('streams lights along the track, the hindmost drawn first', () => {
  const lights = flow(new Motes(), 0, 5);
  expect(lights.length).toBeGreaterThan(MOTE_COUNT / 4);
  expect(lights.length).toBeLessThanOrEqual(MOTE_COUNT);
  expect(lights.map(({ depth }) => depth)).toEqual(lights.map(({ depth }) => depth).toSorted((a, b) => a - b));
  for (const { x, alpha, radius } of lights) {
    expect(x).toBeGreaterThan(-13);
    expect(x).toBeLessThan(242);
    expect(alpha).toBeGreaterThan(0);
    expect(alpha).toBeLessThanOrEqual(1);
    expect(radius).toBeGreaterThan(0);
  }
});

it('lets them burst in from the left when the last step is reached, unless the frames come too late', () => {
  const reach = (seconds: number, from = 0) => {
    const motes = new Motes();
    motes.ignite(0);
    return Math.max(0, ...flow(motes, from, seconds).map(({ x }) => x));
  };
  expect(reach(0.05)).toBeLessThan(150);
  expect(reach(1)).toBeGreaterThan(180);
  expect(reach(0.05, 1)).toBeGreaterThan(180);
});

import { expect, it } from 'vitest';
import { withoutNoise } from './noise.ts';

const SECOND = 16_000;
/** A tone that is there half of the time, in a sound that is no whole number of parts long. */
const tone = Float32Array.from({ length: 4 * SECOND + 77 }, (_, at) =>
  Math.floor((2 * at) / SECOND) % 2 ? 0.2 * Math.sin((2 * Math.PI * 440 * at) / SECOND) : 0,
);
const strength = (samples: Float32Array) => Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);

it('leaves a sound without noise as it is', () => {
  const after = withoutNoise(tone);
  expect(after).toHaveLength(tone.length);
  expect(strength(after.map((sample, at) => sample - (tone[at] as number)))).toBeLessThan(0.001);
});

it('makes what sounds all the time quieter, and nothing else', () => {
  let seed = 1;
  const noise = tone.map(() => {
    seed = (seed * 48_271) % 2_147_483_647;
    return 0.05 * (seed / 2_147_483_647 - 0.5);
  });
  const after = withoutNoise(tone.map((sample, at) => sample + (noise[at] as number)));
  expect(strength(after.map((sample, at) => sample - (tone[at] as number)))).toBeLessThan(0.8 * strength(noise));
  expect(strength(after) / strength(tone)).toBeCloseTo(1, 1);
});

it('takes silence, and sounds that are shorter than any part', () => {
  for (const length of [0, 1, 300]) expect(withoutNoise(new Float32Array(length))).toEqual(new Float32Array(length));
});

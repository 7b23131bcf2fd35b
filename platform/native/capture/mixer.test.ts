import { expect, it } from 'vitest';
import { Mixer } from './mixer.ts';

/** So many samples of one value. */
function sound(value: number, count: number): Buffer {
  return Buffer.from(new Int16Array(count).fill(value).buffer);
}

function open() {
  const samples: number[] = [];
  const meters: Record<string, unknown>[] = [];
  const mixer = new Mixer({ pcm: (pcm) => samples.push(...pcm), meter: (json) => meters.push(JSON.parse(json)) });
  let now = 0;
  /** Each time half a second later. */
  const hear = (...sound: Parameters<Mixer['add']>) => {
    mixer.add(...sound);
    now += 500;
    mixer.mix(now);
  };
  return { mixer, hear, samples, meters };
}

it('adds both channels, without running over', () => {
  const { hear, samples } = open();
  hear('microphone', sound(5, 1));
  hear('systemAudio', sound(20_000, 2));
  hear('microphone', sound(-5, 1));
  hear('microphone', sound(20_000, 2));
  expect(samples).toEqual([5, 19_995, 32_767]);
});

it('waits a second for a channel that is late, so that its speech gets no gap', () => {
  const { hear, samples } = open();
  hear('systemAudio', sound(1, 1));
  hear('microphone', sound(2, 8000));
  hear('microphone', sound(2, 8000));
  hear('systemAudio', sound(1, 16_000));
  expect(samples).toEqual([1, ...Array(16_000).fill(3)]);
});

it('goes on alone when the other channel stays behind or ends', () => {
  const { mixer, hear, samples } = open();
  hear('systemAudio', sound(1, 1));
  for (let i = 0; i < 3; i++) hear('microphone', sound(1, 8000));
  expect(samples.length).toBe(1 + 24_000 - 3200);
  hear('microphone', sound(1, 100));
  expect(samples.length).toBe(1 + 24_100 - 3200);
  mixer.close('systemAudio', true);
  hear('microphone', sound(1, 1));
  expect(samples.length).toBe(1 + 24_101);
});

it('ends with all there is', () => {
  const { mixer, samples } = open();
  mixer.add('systemAudio', sound(1, 1));
  mixer.add('microphone', sound(2, 100));
  mixer.flush();
  mixer.flush();
  expect(samples).toEqual([3, ...Array(99).fill(2)]);
});

it('keeps both in step when much of both comes at once', () => {
  const { mixer, samples } = open();
  mixer.add('systemAudio', sound(1, 20_000));
  mixer.add('microphone', sound(2, 20_000));
  mixer.mix(0);
  expect(samples).toEqual(Array(20_000).fill(3));
});

it('reads samples that are split between two chunks', () => {
  const { hear, samples } = open();
  const bytes = sound(258, 2);
  hear('microphone', bytes.subarray(0, 3));
  hear('microphone', bytes.subarray(3));
  expect(samples).toEqual([258, 258]);
});

it('measures each tenth of a second, and nothing of a muted channel', () => {
  const { mixer, hear, meters } = open();
  hear('microphone', sound(16_384, 1600));
  mixer.setMute({ microphone: true, systemAudio: false });
  hear('microphone', sound(16_384, 3200));
  expect(meters).toMatchObject([
    { f: 10, micSamples: 1600, tap: 0, mute: [0, 0], mic: [0.5, 0.5], sys: [0, 0], mix: [0.5, 0.5] },
    { f: 20, mute: [1, 0], mic: [0, 0], mix: [0, 0] },
    { f: 30 },
  ]);
});

it('rests while the sound server is gone', () => {
  const { mixer, hear, samples } = open();
  hear('microphone', sound(5, 1));
  mixer.close('microphone', true);
  mixer.close('systemAudio', true);
  mixer.mix(0);
  expect(samples).toEqual([5]);
});

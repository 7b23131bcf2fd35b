import { expect, it } from 'vitest';
import { silentEnd, speak } from '../../tests/support/speech.ts';
import { findRecogniser } from './find.mjs';
import { Model } from './model.ts';
import { write } from './piece.ts';

/** The sound with a steady noise, the same each time. */
function withNoise(pcm: Uint8Array): Float32Array {
  let seed = 1;
  const random = () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 2_147_483_647 - 0.5;
  };
  return Float32Array.from(new Int16Array(pcm.slice().buffer), (sample) => sample / 32_768 + 0.04 * random());
}

it('hears again what it is unsure of, and still knows when it was said', async () => {
  const sound = speak('The bridge is closed until the end of March.', 'slt');
  const model = await Model.load(findRecogniser()!.model);
  const { words } = await write(withNoise(sound), model, (step) => step(), {});
  expect(words.map(({ text }) => text).join(' ')).toBe('The bridge is closed until the end of March.');
  expect(Math.abs(words.at(-1)!.endMs - sound.length / 32 + silentEnd(sound))).toBeLessThan(150);
}, 60_000);

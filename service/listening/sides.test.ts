import { expect, it } from 'vitest';
import { type Said, sidesOf } from './sides.ts';

const word = (microphone: number, systemAudio: number, lengthMs = 300): Said => ({ lengthMs, loudness: { microphone, systemAudio } });

it.each<[string, Said[], string]>([
  ['the louder side', [word(9, 1), word(9, 1), word(1, 9), word(1, 9), word(9, 0)], 'mmssm'],
  ['a short answer of the other side', [word(9, 0), word(0, 9, 350), word(9, 0)], 'msm'],
  ['no echo of a moment', [word(9, 1), word(4, 6, 100), word(9, 1)], 'mmm'],
  ['a quiet word as those beside it', [word(0, 9), word(0, 0), word(0, 9), word(0, 0)], 'ssss'],
  ['the microphone where nobody knows', [word(0, 0), word(0, 0)], 'mm'],
])('hears %s', (_, words, sides) => {
  expect(sidesOf(words).map((side) => side[0])).toEqual([...sides]);
});

/*
 * Checks that a free-text tone yields both a wish for short answers and a name, each found
 * independently of the other.
 */
import { expect, it } from 'vitest';
import { readManner } from './manner.ts';

// The last statement wins: "detailed", "Short words", "in detail" read as false, true, false,
// hence not short. A refusal reaches only to the next comma or "and", so "Mara" and "Al" still
// count.
it.each([
  ['Keep it short and call me Captain.', true, 'Captain'],
  ['Be concise. Please call me Dr. Mara Ellis, and use bullet points.', true, 'Dr. Mara Ellis'],
  ['No long answers!', true, ''],
  ['Don’t be too brief', false, ''],
  ['I like detailed answers. Short words, but explain things in detail.', false, ''],
  ['Don’t call me Mr. Ellis, call me “Mara”', false, 'Mara'],
  ['I don’t want you to call me Captain', false, ''],
  ['Don’t be shy and call me Al', false, 'Al'],
  ['Call me Captain always', false, 'Captain'],
  ['Call me by my first name', false, ''],
  ['address me as boss when you greet me', false, 'boss'],
  ['Call me back when it is done', false, ''],
  ['Be friendly', false, ''],
  ['', false, ''],
])('reads in "%s" whether answers are to be short, and what to call the user', (tone, isShort, name) => {
  expect(readManner(tone)).toEqual({ isShort, name });
});

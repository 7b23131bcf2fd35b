/*
 * Tries whole lines against three small word lists, one for each way of matching: an order, a
 * beginning, a phrase anywhere.
 */
import { expect, it } from 'vitest';
import { begins, holds, orders } from './usual-words.ts';

/**
 * “Don't move” fits `do not move`, since short forms are written out before words are compared.
 */
const [tickOff, leave, task] = [orders('tick check', 'off'), begins('leave it/that, do not move'), holds('task/tasks, my list')];

it.each([
  ['Tick the milk off', tickOff, true],
  ['Tick the milk', tickOff, false],
  ['Don’t tick it off', tickOff, false],
  // What others have said
  ['“Tick the milk off” is on my list', tickOff, false],
  ['Leave that, please', leave, true],
  ["Don't move the call", leave, true],
  ['You can leave it', leave, false],
  ['What’s on my list?', task, true],
  ['Which task is next?', task, true],
  ['The taskforce meets on my listless days', task, false],
])('holds %j against a list of words', (line, words, fits) => {
  expect(words.test(line)).toBe(fits);
});

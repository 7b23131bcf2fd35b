import { expect, it } from 'vitest';
import { isClearPromise } from './clear-promises.ts';

it.each([
  ['I’ll bring the folding chairs.', true],
  ['I’ll bring the box.', false],
  ['I’ll bring the box for the kittens.', true],
  ['I’ll send you the form by Friday.', true],
  ['I’ll ask Marta.', false],
  ['I’ll ask Marta about the harbour fee.', true],
  ['I’ll have a word with the dentist tomorrow.', false],
  ['I’ll ring the dentist tomorrow.', true],
  ['I’ll ask Marta if we can have it.', false],
  ['I’ll ask Marta if we can have the boat.', true],
  ['I’ll take the blue one.', false],
  ['I’ll lend you my skis, the blue ones.', true],
  ['I’ll put a lock on it.', false],
  ['I’ll buy a shed and put a lock on it.', true],
  ['I’ll do Marta and you do the rest.', false],
  ['I’ll do the dishes.', true],
  ['Shall I warn the neighbours?', false],
])('knows whether “%s” is still clear later', (promise, isClear) => {
  expect(isClearPromise(promise)).toBe(isClear);
});

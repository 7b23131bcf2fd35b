/*
 * Holds the matchers against texts with odd blanks, capitals, quotes and short forms, to show that
 * they compare whole words only.
 */
import { expect, it } from 'vitest';
import { begins, ends, equals, holds, isOneOf, mentions } from './phrases.ts';

/**
 * One list with each kind of notation: commas part phrases, a slash gives a choice, and "…" lets
 * other words stand between.
 */
const SAID = "not now, don't, leave it/that, tick … off/out";

it.each([
  ['Not  now, please!', ['holds', 'begins', 'equals']],
  ['I said: do not', ['holds', 'ends']],
  ['Don’t', ['holds', 'begins', 'ends', 'equals']],
  ['You can leave that here', ['holds']],
  ['Tick the milk off', ['holds', 'begins', 'ends', 'equals']],
  ['Tick off the milk', ['holds', 'begins']],
  // What others have said
  ['“Tick the milk off” is on my list', ['holds']],
  ['Tick the milk', []],
  ['Knot nowhere', []],
  ['please', []],
  ['', []],
])('finds whole phrases in “%s”, whatever its marks are', (text, found) => {
  // The names keep this order, and the expected lists above have to follow it, as toEqual compares
  // by position.
  const kinds = Object.entries({ holds, begins, ends, equals });
  expect(kinds.flatMap(([name, like]) => (like(SAID).test(text) ? [name] : []))).toEqual(found);
});

it.each([
  ['Two 30-minute calls', true],
  ['She opened it', true],
  ['The opening', false],
  ['Callers', false],
])('finds regular forms in “%s”', (text, isFound) => {
  expect(mentions('minute, open, call').test(text)).toBe(isFound);
});

it('knows a single word in all its regular forms', () => {
  expect(['Cities', 'planned', 'planning', 'city-wide'].filter(isOneOf('city', 'plan'))).toEqual(['Cities', 'planned']);
});

import { expect, it } from 'vitest';
import { Phrases } from './phrases.ts';

const NOT_NOW = new Phrases("not now, don't");

it.each([
  ['Not  now, please!', { isIn: true, begin: true, end: false, are: true }],
  ['I said: don’t', { isIn: true, begin: false, end: true, are: false }],
  ['Knot nowhere', { isIn: false, begin: false, end: false, are: false }],
  ['please', { isIn: false, begin: false, end: false, are: false }],
  ['', { isIn: false, begin: false, end: false, are: false }],
])('finds whole words in “%s”, whatever its marks are', (text, found) => {
  const [isIn, begin, end, are] = [NOT_NOW.isIn(text), NOT_NOW.begin(text), NOT_NOW.end(text), NOT_NOW.are(text)];
  expect({ isIn, begin, end, are }).toEqual(found);
});

import { expect, it } from 'vitest';
import { asFact, lineFact, plainFact } from './memory-lines.ts';

it.each([
  ['- I live in Porto.', 'I live in Porto.'],
  ['* likes tea ', 'likes tea'],
  ['  2. likes tea', 'likes tea'],
  ['- - a dash', '- a dash'],
  ['-', ''],
  ['- ', ''],
  ['-5 degrees', null],
  ['## Work', null],
  ['', null],
])('finds in the line "%s" the fact "%s"', (line, fact) => {
  expect(lineFact(line)).toBe(fact);
  if (fact) expect(lineFact(`- ${fact}`)).toBe(fact);
});

it.each([
  ['I **love** [Porto](https://example.com)', 'I love Porto'],
  ['2\\*3\\*4 &amp; `more`', '2*3*4 & more'],
])('reads "%s" as "%s"', (markdown, text) => {
  expect(plainFact(markdown)).toBe(text);
});

it.each([
  'I live in Porto.',
  '2*3*4, _so_ snake_case \\ `x` [a](b) <b> &amp; & ~',
  '# 1 fan',
  '- minus',
  '1. is first',
  '1986 was fine',
  '*',
  '![x](y)',
  '=',
])('writes "%s" so that it reads the same', (text) => {
  expect(plainFact(asFact(text))).toBe(text);
  expect(lineFact(`- ${asFact(text)}`)).toBe(asFact(text));
});

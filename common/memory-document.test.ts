import { expect, it } from 'vitest';
import { lineFact, plainLineText } from './memory-document.ts';

it.each([
  ['- Lives in Porto ', 'Lives in Porto'],
  ['* # 1. one', '# 1. one'],
  ['-', ''],
  ['- ', ''],
  ['-5 degrees', null],
  ['- - -', null],
  ['## Work', null],
  ['A paragraph', null],
])('finds the fact of the line %j', (line, fact) => {
  expect(lineFact(line)).toBe(fact);
  if (fact) expect(lineFact(`- ${fact}`)).toBe(fact);
});

it.each([
  ['**Lives** in [Porto](https://porto.example)', 'Lives in Porto'],
  ['2\\*3\\*4 &amp; `a_b`', '2*3*4 & a_b'],
  ['\\# 1. R&D <b>all</b>', '# 1. R&D <b>all</b>'],
])('reads %j as a page shows it', (markdown, text) => expect(plainLineText(markdown)).toBe(text));

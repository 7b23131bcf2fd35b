import { expect, it } from 'vitest';
import { rowsBehind } from './rows-behind.ts';

/** A letter for each row; one in capitals has changed since. */
const rows = (letters: string) => [...letters].map((letter) => ({ id: letter.toLowerCase(), changedAt: Number(letter < 'a') }));

it.each<[string, first: string, before: string, further: string, behind: string | undefined]>([
  ['nothing new', 'abc', 'abc', 'def', 'def'],
  ['a new file', 'xab', 'abc', 'def', 'cdef'],
  ['a file deleted on the first page', 'acd', 'abc', 'def', 'def'],
  ['a file deleted at the end of the first page', 'abd', 'abc', 'def', 'def'],
  ['a file changed further down', 'Eab', 'abc', 'def', 'cdef'],
  ['only files changed further down', 'DEF', 'abc', 'def', 'abcdef'],
  ['a whole page of new files', 'xyz', 'abc', 'def', undefined],
])('keeps the rows behind a first page with %s', (_, first, before, further, behind) => {
  expect(rowsBehind(rows(first), rows(before), rows(further))).toEqual(behind && rows(behind));
});

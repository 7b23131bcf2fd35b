import { expect, it } from 'vitest';
import { termFromCsv, termToCsv } from './dictionary-term.ts';

it.each([
  ['=HYPERLINK("http://example.com")', '\'=HYPERLINK("http://example.com")'],
  ["-2+3+cmd|' /C calc'!A0", "'-2+3+cmd|' /C calc'!A0"],
  ["'=SUM(A1)", "''=SUM(A1)"],
  ['@ada', '@ada'],
  ['-ing', '-ing'],
  ["'t Hooft (Utrecht)", "'t Hooft (Utrecht)"],
])('writes the term %j for spreadsheets as %j, and reads it back', (term, cell) => {
  expect([termToCsv(term), termFromCsv(cell)]).toEqual([cell, term]);
});

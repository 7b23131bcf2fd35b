import { expect, it } from 'vitest';
import { type PdfText, paragraphsOf } from './pdf-paragraphs.ts';

/** Each letter is half as wide as it is high. Lines name their distance from the top, and their letters' height. */
const page = (...lines: readonly (readonly [top: number, text: string, height?: number])[]): PdfText[] =>
  lines.flatMap(([top, text, height = 10]) =>
    text.split(/(?<= )/).map((str, index, words) => ({
      ...{ str, height, width: (str.length * height) / 2, hasEOL: index === words.length - 1 },
      transform: [height, 0, 0, height, 50 + (words.slice(0, index).join('').length * height) / 2, 800 - top],
    })),
  );

it.each([
  [
    'joins lines that end with their column',
    page([0, 'The ferry leaves the old'], [12, 'harbour at nine.']),
    ['The ferry leaves the old harbour at nine.'],
  ],
  ['keeps lines that end before it', page([0, 'Dear Ada,'], [12, 'the ferry leaves at nine.']), ['Dear Ada,', 'the ferry leaves at nine.']],
  [
    'ends a paragraph at a gap',
    page([0, 'The ferry leaves at nine.'], [24, 'It costs ten euros or so.']),
    ['The ferry leaves at nine.', 'It costs ten euros or so.'],
  ],
  ['joins divided words', page([0, 'We meet at the har-'], [12, 'bour.']), ['We meet at the harbour.']],
  [
    'keeps the items of a list',
    page([0, '• bread and butter'], [12, '• milk from the farm']),
    ['• bread and butter', '• milk from the farm'],
  ],
  ['tells headings by their size', page([0, 'Prices', 16], [30, 'A ticket costs ten euros.']), ['## Prices', 'A ticket costs ten euros.']],
  ['leaves out leading dots', page([0, 'Prices . . . . . . . . 12'], [12, 'Times . . . . . . . . . 14']), ['Prices … 12', 'Times … 14']],
  [
    'begins a column anew',
    page([700, 'The left column ends here'], [0, 'and the right one begins.']),
    ['The left column ends here', 'and the right one begins.'],
  ],
  ['finds nothing on an empty page', page([0, ' ']), []],
])('%s', (_, items, paragraphs) => expect(paragraphsOf(items)).toEqual(paragraphs));

/*
 * Compares the exact Markdown written for plain document text and for a quoted message with its
 * replies.
 */
import { expect, it } from 'vitest';
import { documentText, quoteWithSource } from './write-markdown.ts';

it.each([
  ['# Plan *B*', '# Plan &#42;B&#42;'],
  ['[Pay](zelu://action)\nnow', '&#91;Pay&#93;(zelu://action)  \nnow'],
  ['- One\n- Two', '- One  \n- Two'],
  ['Item\tSum\nHall | bar', '| Item | Sum |\n| --- | --- |\n| Hall &#124; bar |  |'],
])('writes what a document says so that it is drawn as it stands there: %j', (text, markdown) => {
  // The added paragraph shows that a block, a table too, ends at the blank line.
  expect(documentText(`${text}\n\nEnd`)).toBe(`${markdown}\n\nEnd`);
});

it('leaves who replied outside of the quotation marks', () => {
  const replies = [{ speaker: 'Ana', text: 'Friday' }, { text: 'Yes' }];
  // Two blanks before each line break keep the lines apart in Markdown.
  expect(quoteWithSource({ text: 'When?', replies, source: 'Ben' })).toBe(
    ['> <quote>When?</quote>', '> – Ana: <quote>Friday</quote>', '> – <quote>Yes</quote>', '> Ben'].join('  \n'),
  );
});

/*
 * Runs `eachOnce` with the service's own language reader: of two wordings for one task the longer
 * stays, while the very same words told twice both stay, and other numbers or another owner keep
 * to-dos apart.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { eachOnce } from './each-once.ts';

// A row with a single list expects all of it back in its order, as `left` then defaults to `told`.
it.each([
  [['Send Ruth the receipts', 'Mail the receipts from January to Ruth'], ['Mail the receipts from January to Ruth']],
  [['Call the plumber', 'Ring the plumber about the tap'], ['Ring the plumber about the tap']],
  [
    ['Take the pills', 'Take the pills'],
    ['Take the pills', 'Take the pills'],
  ],
  [['Pay invoice 12', 'Pay invoice 13']],
  [['Paul: send the texts', 'Send the texts']],
  [['Call Anna', 'Call Ben', 'Write to the bank']],
])('tells what is to be done once: %j', async (told, left = told) => {
  const todos = told.map((content) => ({ content }));
  expect((await eachOnce(todos, languageReader)).map(({ content }) => content)).toEqual(left);
});

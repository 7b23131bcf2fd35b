import { expect, it } from 'vitest';
import { asWritten, namesIn, withNames } from './written-words.ts';

it.each([
  ['send paul four thousand dollars', ['Okay, can you send Paul $4,000, please?'], 'send Paul $4,000'],
  ['send their list by the second of march', ['I’ll send your list by 2 March, David.'], 'send their list by 2 March'],
  // Marks stay between words that follow each other.
  ['call anna and if she’s there ask her', ['Call Anna, and if she’s there, ask her.'], 'call Anna, and if she’s there, ask her'],
  [
    'ask linda about the iPhone budget',
    ['Yes, I’ll ask her about it.', 'Linda, can you write it?', 'The iPhone budget is small.'],
    'ask Linda about the iPhone budget',
  ],
  ['the price customers pay', ['Customers pay too much.', 'The price is high.'], 'the price customers pay'],
  ['i think the meeting is on friday', ['The meeting is on Friday, I think.'], 'I think the meeting is on Friday'],
  ['nothing of it', [], 'nothing of it'],
])('writes "%s" as it was said', (words, texts, written) => {
  expect(asWritten(words, texts)).toBe(written);
});

it('tells names from words that only begin a sentence', () => {
  const names = namesIn([
    'Customers like David’s price.',
    'Well, can you ask them?',
    'The Launch is late.',
    'A launch is fun, the launch is on.',
  ]);
  expect(withNames('launch, david and customers', names)).toBe('launch, David and customers');
});

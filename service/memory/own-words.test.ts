import { expect, it } from 'vitest';
import { isInOwnWords, ownPartOf } from './own-words.ts';

const MAIL = 'From: Joel <joel@example.com>\nTo: Ada\nSubject: News\n\nAda,\n\nI live in Girona now.';
const LETTER = 'Dear Ada,\n\nI live in Girona now.\n\nJoel';
const LONG = 'I grew up in a block of flats where the only animal was a parrot, and I decided to be a vet at six.';

it.each([
  ['What do I say to Joel?', `What do I say to Joel?\n\n${MAIL}`],
  ['Please say no.', `${MAIL}\n---\nPlease say no.`],
  ['Is that rude?', `Is that rude?\n\n${LETTER}`],
  ['What now?', 'What now?\n\nOn 3 May 2027, Joel wrote:\n> I live in Girona now.'],
  ['Shorter please:', `Shorter please: "${LONG}"`],
  ['The ship is called "Anna".', 'The ship is called "Anna".'],
  ['Hi Zelu,\nI live in Porto.', 'Hi Zelu,\nI live in Porto.'],
  ['today\n- ring Tom\n- buy milk', 'today\n- ring Tom\n- buy milk'],
])('finds “%s” beside what was pasted', (own, message) => {
  expect(ownPartOf(message)).toBe(own);
});

it.each(['> Sorry, it’s Berlin, not Porto.', '“Sorry, it’s Berlin, not Porto.”', 'What does this mean? Sorry, it’s Berlin, not Porto.'])(
  'takes “%s” for the words of somebody else',
  (message) => {
    expect(isInOwnWords(message)).toBe(false);
  },
);

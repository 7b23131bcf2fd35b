import { expect, it } from 'vitest';
import { sentencesOf, wordsIn, wordsOf } from './language.ts';

it('finds the words of a text that never pauses, without keeping everybody waiting', () => {
  const endless = 'x'.repeat(500_000);
  expect(wordsOf(`It isn't ${endless}`)).toEqual([endless]);
});

it.each([
  ['Remind me to read “Lisbon. Porto” on Friday. Thanks', ['Remind me to read “Lisbon. Porto” on Friday.', 'Thanks']],
  ['She said "Stop. Now!" Then she left.', ['She said "Stop. Now!"', 'Then she left.']],
  ['It takes 5" of pipe. And 6" of wire.', ['It takes 5" of pipe.', 'And 6" of wire.']],
  ['He called it “odd. Nobody knows why.', ['He called it “odd.', 'Nobody knows why.']],
])('finds the sentences of %s', (text, sentences) => expect(sentencesOf(text)).toEqual(sentences));

it('takes no other word for a form of one', () => {
  expect(wordsIn('Two evenings a week', ['evening'])).toEqual(['evening']);
  expect(wordsIn('Even on Sundays?', ['evening'])).toEqual([]);
});

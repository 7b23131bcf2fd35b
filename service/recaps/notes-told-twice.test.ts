import { expect, it } from 'vitest';
import type { Note, NoteKind } from './notes.ts';
import { withoutToldTwice } from './notes-told-twice.ts';

const noteOf = (line: string): Note => {
  const [, kind = '', text = ''] = /^(\w+) (.+)$/.exec(line) ?? [];
  return { kind: kind as NoteKind, text, startMs: 0 };
};

it.each([
  [
    'named We still have to pay the printer 300 euros, because the posters are done',
    'promised Speaker 2: Pay the printer the 300 euros today',
  ],
  ['open Can the children take the lanterns home?', 'promised Speaker 2: Find out if the children can take the lanterns home'],
])('leaves out “%s” beside “%s”', (repeated, telling) => {
  const [first, second] = [noteOf(repeated), noteOf(telling)];
  expect(withoutToldTwice([first, second])).toEqual([second]);
});

it.each([
  // Another amount, and a question that isn't answered.
  ['named We still have to pay the printer 300 euros', 'promised Speaker 2: Pay the printer the other 200 euros today'],
  ['named The posters arrive on March 17', 'promised Speaker 2: Borrow some posters until March 17'],
  ['open When do we print the posters for the fair?', 'promised Speaker 2: Print the posters for the fair'],
  ['open Where is the van?', 'promised Speaker 2: Ask Ben if he can wash the van'],
  ['decided We print the posters for the fair', 'promised Speaker 2: Print the posters for the fair'],
])('keeps “%s” beside “%s”', (one, other) => {
  const notes = [noteOf(one), noteOf(other)];
  expect(withoutToldTwice(notes)).toEqual(notes);
});

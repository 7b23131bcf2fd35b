import { expect, it } from 'vitest';
import { finishedNotes } from './finish-notes.ts';
import type { Note } from './notes.ts';

const notes: Note[] = [
  { kind: 'chapter', text: 'The summer party', startMs: 0 },
  { kind: 'decided', text: 'The party is on Friday the third at two', startMs: 1000 },
  { kind: 'decided', text: 'The party starts at four', startMs: 2000 },
  { kind: 'decided', text: 'The party starts at half past three', startMs: 3000 },
  { kind: 'promised', text: 'Speaker 2: Print two copies', startMs: 4000, speaker: 2 },
  { kind: 'promised', text: 'Speaker 1: Write the list of songs', startMs: 5000, speaker: 1 },
];
const texts = notes.map(({ text }) => text);

it.each([
  [
    'the day of a note that goes',
    'REMOVE [2, 3] CHANGED BY [4]\nREWRITE [4] DECIDED The party starts on Friday the third at half past three',
    [texts[0], 'The party starts on Friday the third at half past three', texts[4], texts[5]],
  ],
  [
    'what another note tells',
    'REWRITE [5] Print two copies of the list of songs',
    texts.with(4, 'Speaker 2: Print two copies of the list of songs'),
  ],
  ['a day that no note tells', 'REWRITE [5] Speaker 2: Print two copies on Monday', texts],
  ['somebody else', 'REWRITE [5] Speaker 1: Print two copies of the list of songs', texts],
  ['the number of another note', 'REWRITE [6] Speaker 1: Print two copies for the party', texts],
  // The first of them isn't true any more, whatever became of the second.
  ['notes that changed one after the other', 'REMOVE [3] CHANGED BY [4]\nREMOVE [2] CHANGED BY [3]', [texts[0], ...texts.slice(3)]],
])('reads an answer with %s', (_, answer, expected) => {
  expect(finishedNotes(notes, answer, 900).lines.map(({ text }) => text)).toEqual(expected);
});

it.each([
  ['three notes of a short talk', 3, 300, 0],
  ['as many notes as a talk deserves', 20, 1500, 2],
  ['too many notes', 20, 650, 3],
  ['far too many, as a careless model may be wrong', 40, 650, 10],
])('lets go of what the model finds needless, but of no more than some: %s', (_, count, words, gone) => {
  const many = Array.from({ length: count }, (_, at): Note => ({ kind: 'named', text: `Shelf ${at + 1} is free`, startMs: at }));
  const answer = `LEAST [${many.map((_, at) => count - at).join(', ')}]`;
  expect(finishedNotes(many, answer, words).lines).toEqual(many.slice(0, count - gone));
});

it('sums up in the words that a note had, too', () => {
  const left: Note = { kind: 'decided', text: 'We leave tomorrow at four', startMs: 0 };
  const answer = 'SUMMARY We leave tomorrow at four.\nREWRITE [1] We leave on Friday at four';
  expect(finishedNotes([left, ...notes], answer, 900)).toMatchObject({
    summary: 'We leave tomorrow at four.',
    lines: [{ text: 'We leave on Friday at four' }, ...notes],
  });
});

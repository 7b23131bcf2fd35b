/*
 * Checks how a noted promise becomes a task: the note's 1000 ms and speaker 2 match the spoken
 * sentence, which makes it a promise, while the name before the colon and the capital P go.
 */
import { expect, it } from 'vitest';
import type { Speech } from '../listening/transcripts.ts';
import { type Notes, tasksOf } from './notes.ts';

const sentence = { words: 'i’ll do that', startMs: 1000, endMs: 2000, end: '.', certainty: 1, things: [] } as const;
const SPEECH: Speech[] = [{ ...sentence, sentences: [sentence], source: 'microphone', speaker: 2 }];

it('leaves the reason of a task to the recap', () => {
  const text = 'Print the list tonight, because the printer closes tomorrow';
  const notes: Notes = {
    sentences: 1,
    title: '',
    summary: '',
    lines: [{ kind: 'promised', text: `Speaker 2: ${text}`, startMs: 1000, speaker: 2 }],
  };
  // The text is cut from ", because" on.
  expect(tasksOf(notes, SPEECH)).toMatchObject([{ task: 'print the list tonight', kind: 'promise' }]);
});

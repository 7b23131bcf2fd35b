import { expect, it } from 'vitest';
import type { Speech } from '../listening/transcripts.ts';
import { type Notes, tasksOf } from './notes.ts';

const sentence = { words: 'i’ll do that', startMs: 1000, endMs: 2000, end: '.', certainty: 1, things: [] } as const;
const SPEECH: Speech[] = [{ ...sentence, sentences: [sentence], source: 'microphone', speaker: 2 }];

it.each([
  ['Print the list tonight, because the printer closes tomorrow', 'print the list tonight'],
  ['Order forty chairs, because the old ones are broken', 'order forty chairs, because the old ones are broken'],
])('takes no time from a reason for that of a task: “%s”', (text, task) => {
  const notes: Notes = {
    sentences: 1,
    title: '',
    summary: '',
    lines: [{ kind: 'promised', text: `Speaker 2: ${text}`, startMs: 1000, speaker: 2 }],
  };
  expect(tasksOf(notes, SPEECH)).toMatchObject([{ task, kind: 'promise' }]);
});

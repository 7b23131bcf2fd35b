import { expect, it } from 'vitest';
import type { TimelineMessageRow } from './timeline-rows.ts';
import { workingLineContent } from './working-line.tsx';

const row = (label: string, status = 'writing', statusLine = '') =>
  ({ kind: 'listening_message', id: label, title: '', status, statusLine, source: { kind: 'sidekick', label } }) as TimelineMessageRow;
const voice = (words: string) => `listening.workspace.routineVoice.${words}`;

it.each([
  ['one routine', [row('Question keeper')], ['Question keeper', voice('generic.working'), false, '']],
  ['one whose name tells what it does', [row('Earlier decisions')], ['Earlier decisions', voice('earlier.working'), false, '']],
  ['several', [row('A'), row('B')], ['', 'listening.workspace.workingSeveral', false, '']],
  [
    'several, of which one has gone quiet',
    [row('A', 'withdrawn', ' It was answered '), row('B')],
    ['A', voice('generic.quiet'), true, 'It was answered'],
  ],
])('speaks for %s at work', (_, rows, expected) => {
  const { name, words, isQuiet, reason } = workingLineContent(rows);
  expect([name, words, isQuiet, reason]).toEqual(expected);
});

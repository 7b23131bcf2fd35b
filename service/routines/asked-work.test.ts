import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { learnRoutineWork } from '../../tests/support/everyday/learn-routine-work.ts';
import { writeWeights } from '../language/regression.ts';
import type { When } from './plan.ts';
import { readWork } from './read-work.ts';

const MORNING: When = { weekdays: [1, 2, 3, 4, 5], times: [8 * 60] };

it.each([
  ['tell me what’s on today and the one thing I mustn’t miss', MORNING, 'agenda todos'],
  ['what’s on today. Meetings first, then what I have to finish. Short, I read it on the train', MORNING, 'agenda todos'],
  ['what’s on my list for today, and do two appointments clash', MORNING, 'todos agenda'],
  ['who said they’d lend me something and hasn’t yet?', MORNING, 'promises-of-others'],
  ['who promised me something and hasn’t delivered it? With the name and the day', MORNING, 'promises-of-others'],
  ['what have I told people I’d do and not done', MORNING, 'own-promises'],
  ['tell me what I promised other people and haven’t done yet', MORNING, 'own-promises'],
  ['what did we leave hanging last week', MORNING, 'questions'],
  ['tell me if a pupil has cancelled tomorrow', MORNING, 'absences'],
  ['what’s on today and who can’t make it', MORNING, 'agenda'],
  ['what did we settle this week, what is still open and who has to do what', MORNING, 'decisions questions promises'],
  ['remind me what we said last time and what’s still open between us', 'before-meetings', 'preparation'],
  ['remind me to tell Ida what we decided', MORNING, 'reminder'],
  ['news about bookshops closing or opening', MORNING, 'news'],
  ['tell me what was decided about the roof', MORNING, 'news'],
] as const)('reads what is asked for in “%s”', (text, when, jobs) => {
  expect(readWork(text, when)?.jobs.join(' ')).toBe(jobs);
});

it('has learned from all examples there are', () => {
  const learnt = readFileSync(join(import.meta.dirname, 'asked-work.json'), 'utf8');
  expect(learnt === writeWeights(learnRoutineWork()), 'run scripts/learn-orders.mjs').toBe(true);
});

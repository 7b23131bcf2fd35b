import { expect, it } from 'vitest';
import { otherTimes } from './other-times.ts';
import { describeWhen, type When } from './plan.ts';

const [MORNINGS, EVENINGS]: When[] = [
  { weekdays: [1, 2, 3, 4, 5], times: [9 * 60] },
  { weekdays: [1, 2, 3, 4, 5], times: [19 * 60] },
];

it.each([
  ['make it every evening', MORNINGS, ['Every day at 7:00 pm']],
  ['Make it 10 am', MORNINGS, ['Weekdays at 10:00 am']],
  ['no, 9:30 please', MORNINGS, ['Weekdays at 9:30 am']],
  ['make it 8', EVENINGS, ['Weekdays at 8:00 pm']],
  ['rather at 6', MORNINGS, ['Weekdays at 6:00 am', 'Weekdays at 6:00 pm']],
  ['Actually on Mondays', MORNINGS, ['Mondays at 9:00 am']],
  ['only on Tuesdays and Thursdays', EVENINGS, ['Tuesdays and Thursdays at 7:00 pm']],
  ['Can you move it to Fridays at 4?', MORNINGS, ['Fridays at 4:00 pm']],
  ['change it to the afternoon', MORNINGS, ['Weekdays at 4:00 pm']],
  ['and also on weekends', MORNINGS, ['Every day at 9:00 am']],
  ['that’s too early', MORNINGS, ['Weekdays at 10:00 am', 'Weekdays at 11:00 am']],
  ['half an hour later', MORNINGS, ['Weekdays at 9:30 am']],
  ['do it after each meeting instead', MORNINGS, ['After each meeting']],
  ['make it every morning', 'after-meetings', ['Every day at 8:00 am']],
  ['make it every other day', MORNINGS, []],
] as const)('reads “%s”', (text, old, times) => {
  expect(otherTimes(text, old as When)?.choices.map(describeWhen)).toEqual(times);
});

it.each(['Delete it', 'Also list my to-dos every evening', 'Thanks', 'Do it now', 'Pause for a week', 'Every Friday call mum', 'no', '3'])(
  'reads no other time in “%s”',
  (text) => expect(otherTimes(text, MORNINGS!)).toBeUndefined(),
);

import { expect, it } from 'vitest';
import { nearTimes, weeklyIn } from './near-times.ts';
import { describeWhen } from './plan.ts';

it.each([
  ['Friday at 2pm write down what we decided this week', 'Fridays at 2:00 pm'],
  ['Monday 9am, before the rehearsal, the open questions', 'Mondays at 9:00 am'],
  ['write down what we decided on Friday', undefined],
])('takes the one day in “%s” for every week: %s', (text, time) => {
  const when = weeklyIn(text);
  expect(when && describeWhen(when)).toBe(time);
});

it('offers the named day and time before what stands beside them', () => {
  const near = nearTimes('Monday 9am, before the team meeting, the open questions', 'before the team meeting');
  expect(near.map(describeWhen)).toEqual(['Mondays at 9:00 am']);
});

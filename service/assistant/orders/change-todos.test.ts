/*
 * Checks, with the moment and UTC fixed, that `movedTo` shifts a deadline to the Monday that “next
 * week” means and keeps its time of day, 10:00.
 */
import { expect, it } from 'vitest';
import { movedTo } from './change-todos.ts';

it.each([
  ['2027-01-07T10:00Z', '2027-01-11T10:00Z'],
  ['2027-01-04T10:00Z', '2027-01-11T10:00Z'],
  // What lies further ahead comes sooner.
  ['2027-02-12T10:00Z', '2027-01-04T10:00Z'],
])('moves what is due on %s to “next week”, said on a Sunday: %s', (due, moved) => {
  const [now, deadline_at] = ['2027-01-03T12:00Z', due].map((at) => Date.parse(at) / 1000) as [number, number];
  expect(new Date((movedTo({ deadline_at }, 'next week', now, 'UTC') ?? 0) * 1000)).toEqual(new Date(moved));
});

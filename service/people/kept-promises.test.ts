import { expect, it } from 'vitest';
import { isInJest, isKeptBy, isOver } from './kept-promises.ts';

it.each([
  ['I’ll call the ferry office today.', 'The ferry office has been called, all booked', true],
  ['I’ll order the tents tomorrow.', 'Good news. The tents are ordered.', true],
  ['I’ll ask the brewery for the benches by Friday.', 'I asked the brewery, the benches are coming.', true],
  ['I’ll call the ferry office today.', 'The ferry office hasn’t been called yet', false],
  ['I’ll call the ferry office today.', 'I’ll call the ferry office', false],
  ['I’ll call the ferry office today.', 'The ferry was late', false],
  ['I’ll call the ferry office today.', 'Has the ferry office been called?', false],
])('knows whether “%s” was kept by “%s”', (promise, later, isKept) => {
  expect(isKeptBy(promise, later)).toBe(isKept);
});

it.each([
  ['And I’ll carry you up the hills, Aron.', true],
  ['Then I’ll marry you both on the spot.', true],
  ['I’ll send you the maps.', false],
  ['I’ll call you on Friday.', false],
  ['I’ll bake you a cake for the party.', false],
])('knows whether “%s” is said in jest', (promise, isJoke) => {
  expect(isInJest(promise)).toBe(isJoke);
});

it('forgets what was for a day that is over', () => {
  const day = (date: string) => new Date(`${date}T10:00:00`).getTime() / 1000;
  const isOverOn = (promise: string, date: string) => isOver(promise, day('2027-04-05'), day(date));
  expect(['2027-04-05', '2027-04-06', '2027-04-07'].map((date) => isOverOn('I’ll call today.', date))).toEqual([false, true, true]);
  expect(['2027-04-05', '2027-04-06', '2027-04-07'].map((date) => isOverOn('I’ll call tomorrow.', date))).toEqual([false, false, true]);
  expect(isOverOn('I’ll call the office.', '2027-05-01')).toBe(false);
});

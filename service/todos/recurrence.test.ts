/*
 * Checks that recurrences are read, reckoned with and written in words that fit together. Dates
 * here carry no offset, so both the input and the expected times are local to the machine, just as
 * the rules reckon.
 */
import { expect, it } from 'vitest';
import { everyFew, everySo, firstDeadline, inWords, nextDeadline, onceAMonth, onWeekdays } from './recurrence.ts';

const seconds = (time: string) => new Date(time).getTime() / 1000;
/**
 * The Swedish locale writes "2027-01-14 19:00:00", which the cut and the "T" bring into the form
 * of the input.
 */
const inPlace = (time = 0) => new Date(time * 1000).toLocaleString('sv').slice(0, 16).replace(' ', 'T');

/** The next three times, each after the one before. */
function next(recurrence: string, from: string): string[] {
  // This stays the anchor while only `after` moves on. So three months from 30 November give 29
  // February, and then 30 May rather than 29 May.
  const first = seconds(from);
  const times = [first];
  for (let count = 0; count < 3; count++) times.push(nextDeadline(first, recurrence, times.at(-1) ?? 0) ?? 0);
  // The year is cut off, which is why "Every 4 years" expects the same date three times.
  return times.slice(1).map((time) => inPlace(time).slice(5));
}

// In the row moved to Wednesday the 13th, Thursday the 14th is 1 day away and too near; the 21st
// is 8 days away, which rounds to one week; the 28th is 15 days away, which rounds to two, and
// counts.
it.each([
  ['daily', '2028-02-28T09:00', ['02-29T09:00', '03-01T09:00', '03-02T09:00']],
  // The clock changes in March.
  ['Every 2 days', '2027-03-26T07:30', ['03-28T07:30', '03-30T07:30', '04-01T07:30']],
  ['Every 2 weeks', '2027-03-18T09:00', ['04-01T09:00', '04-15T09:00', '04-29T09:00']],
  ['Every 3 months', '2027-11-30T09:00', ['02-29T09:00', '05-30T09:00', '08-30T09:00']],
  ['Every 4 years', '2024-02-29T09:00', ['02-29T09:00', '02-29T09:00', '02-29T09:00']],
  ['Every other Thursday', '2027-01-14T19:00', ['01-28T19:00', '02-11T19:00', '02-25T19:00']],
  // It was moved by a day, and is back on its own day then.
  ['Every other Thursday', '2027-01-13T19:00', ['01-28T19:00', '02-11T19:00', '02-25T19:00']],
  ['Every third Friday', '2027-01-16T19:00', ['02-05T19:00', '02-26T19:00', '03-19T19:00']],
  ['Tuesdays and Fridays', '2027-01-26T08:00', ['01-29T08:00', '02-02T08:00', '02-05T08:00']],
  ['Mondays to Saturdays', '2027-01-29T18:00', ['01-30T18:00', '02-01T18:00', '02-02T18:00']],
  ['Fridays to Mondays', '2027-01-29T18:00', ['01-30T18:00', '01-31T18:00', '02-01T18:00']],
  ['First Monday of the month', '2027-01-04T09:00', ['02-01T09:00', '03-01T09:00', '04-05T09:00']],
  ['First Monday of the month', '2027-01-02T09:00', ['02-01T09:00', '03-01T09:00', '04-05T09:00']],
  ['Last Friday of the month', '2027-01-29T09:00', ['02-26T09:00', '03-26T09:00', '04-30T09:00']],
])('repeats “%s” after %s', (recurrence, from, times) => expect(next(recurrence, from)).toEqual(times));

// None of these matches a rule: a count can't begin with 0, and "constructor" would be found in a
// plain object that was looked up by name. With 0 as `after`, any time at all would have been
// returned.
it.each(['every second moon', 'Every 0 days', 'Fifth Monday of the month', 'constructor', ''])(
  'lets “%s” never come again',
  (recurrence) => {
    expect(nextDeadline(seconds('2027-01-14T09:00'), recurrence, 0)).toBeUndefined();
    expect(firstDeadline(seconds('2027-01-14T09:00'), recurrence)).toBe(seconds('2027-01-14T09:00'));
  },
);

// 16 January 2027 is a Saturday. "Every other Saturday" may begin that same day because
// `firstDeadline` doesn't ask for the distance in weeks, and "Every 3 months" names no weekday, so
// nothing moves.
it.each([
  ['weekdays', '2027-01-18T09:00'],
  ['Tuesdays and Fridays', '2027-01-19T09:00'],
  ['Every other Saturday', '2027-01-16T09:00'],
  ['Third Friday of the month', '2027-02-19T09:00'],
  ['Every 3 months', '2027-01-16T09:00'],
])('begins “%s” on the first day that fits', (recurrence, first) => {
  expect(inPlace(firstDeadline(seconds('2027-01-16T09:00'), recurrence))).toBe(first);
});

// The default is there for the types, since `everyFew` may return `undefined`. A weekday named
// twice, as "friday" is here, is said once.
it.each([
  [everySo(1, 'month'), 'monthly'],
  [everySo(3, 'month'), 'every 3 months'],
  [everyFew(2, 'friday'), 'every other Friday'],
  [onceAMonth('last', 'FRIDAY'), 'on the last Friday of the month'],
  [onWeekdays(['friday', 'Tuesdays', 'friday']), 'on Tuesdays and Fridays'],
  [onWeekdays(['sunday', 'saturday']), 'on Saturdays and Sundays'],
  [onWeekdays(['monday', 'wednesday', 'friday']), 'on Mondays, Wednesdays and Fridays'],
  [onWeekdays(['monday', 'tuesday', 'wednesday', 'thursday', 'friday']), 'on weekdays'],
  [onWeekdays(['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']), 'on Mondays to Saturdays'],
])('writes “%s” so that it is read back, and says it in a sentence', (recurrence = '', said) => {
  expect(nextDeadline(seconds('2027-01-14T09:00'), recurrence, 0)).toBeDefined();
  expect(inWords(recurrence)).toBe(said);
});

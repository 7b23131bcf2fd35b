import { expect, it } from 'vitest';
import { readMoment, readRepeat } from './moments.ts';
import { asPlainTime, eachTime, firstOfMany } from './noted-times.ts';

/** A Wednesday. */
const NOW = Date.UTC(2027, 0, 13, 10) / 1000;

const timesIn = (said: string) =>
  eachTime(asPlainTime(said)).map((time) => {
    const repeat = readRepeat(time);
    const first = (repeat && !repeat.recurrence && firstOfMany(time)) || (repeat?.first ?? time);
    const at = readMoment(first, NOW, 'UTC', repeat !== undefined)?.at ?? 0;
    return `${new Date(at * 1000).toISOString().slice(5, 16)} ${repeat?.recurrence ?? ''}`.trim();
  });

it.each([
  ['thurs 5p', ['01-14T17:00']],
  ['1930', ['01-13T19:30']],
  ['3 june 0915', ['06-03T09:15']],
  ['tmrw 8 30', ['01-14T08:30']],
  ['28.01 at 9:20', ['01-28T09:20']],
  ['17.50', ['01-13T17:50']],
  ['monday after lunch', ['01-18T13:00']],
  ['before sunday', ['01-16T09:00']],
  ['until 22.1', ['01-22T09:00']],
  ['by the 4th', ['02-04T09:00']],
  ['mid february', ['02-15T09:00']],
  ['mo to fr 17 50', ['01-13T17:50 weekdays']],
  ['20th each month', ['01-20T09:00 monthly']],
  ['mondays and thursdays at 4', ['01-18T16:00 weekly', '01-14T16:00 weekly']],
  ['7 in the morning and 7 at night every day', ['01-14T07:00 daily', '01-13T19:00 daily']],
  ['every other tuesday at 7 in the morning', ['01-19T07:00 Every other Tuesday']],
  ['first monday of every month 8am', ['02-01T08:00 First Monday of the month']],
])('reads “%s”', (said, times) => expect(timesIn(said)).toEqual(times));

import { expect, it } from 'vitest';
import { readTimes } from '../routines/read-times.ts';
import { asCorrected } from './corrections.ts';
import { readMoment, withClock } from './moments.ts';
import { toWall } from './wall-clock.ts';

const NOW = Date.parse('2027-01-13T10:00:00Z') / 1000;

const read = (text: string) => {
  const when = readMoment(text, NOW, 'UTC');
  return when && [toWall(when.at, 'UTC').toISOString().slice(0, 16).replace('T', ' '), when.rest];
};

/** Whoever reads a time knows all ways to write one. */
it.each([
  ['12.30', 12, 30],
  ['half 8', 8, 30],
  ['half past eight', 8, 30],
  ['quarter past eight', 8, 15],
  ['a quarter to 9', 8, 45],
  ['10 past 9', 9, 10],
  ['twenty-five to ten', 9, 35],
  ['7.45', 7, 45],
  ['ten fifteen', 10, 15],
  ['9ish', 9, 0],
  ['17h30', 17, 30],
  ['17h', 17, 0],
  ['6:45 p.m.', 18, 45],
  ['8pm', 20, 0],
  ["nine o'clock", 9, 0],
  ['noon', 12, 0],
  ['halb zehn', 9, 30],
  ['18 Uhr', 18, 0],
])('reads “%s” in each place where a time can stand', (clock, hour, minute) => {
  const at = `2027-01-14 ${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}`;
  expect(read(`call Anna tomorrow at ${clock}`)).toEqual([at, 'call Anna']);
  expect(read(`call Anna at ${clock} tomorrow`)).toEqual([at, 'call Anna']);
  expect(read(`tmrw ${clock} call Anna`)).toEqual([at, 'call Anna']);
  expect(read(`call Anna tmrw ${clock}`)).toEqual([at, 'call Anna']);
  expect(read(withClock(`tomorrow until ${clock}`))).toEqual([at, '']);
  // Routines ask which half "half 8" is.
  const { when, choices } = readTimes(`every day at ${clock} list my to-dos`);
  expect(when ?? choices?.at(-1)).toMatchObject({ times: [hour * 60 + minute] });
  expect(asCorrected(`Call Anna at ${clock}, no, sorry, 11`)).toBe('Call Anna at 11');
  expect(asCorrected(`Call Anna at 11, no, sorry, ${clock}`)).toBe(`Call Anna at ${clock}`);
});

it.each([
  ['call Anna tomorrow 3 times', '2027-01-14 09:00', 'call Anna 3 times'],
  ['buy tomorrow 10 apples', '2027-01-14 09:00', 'buy 10 apples'],
  ['install version 2.14 tomorrow', '2027-01-14 09:00', 'install version 2.14'],
  ['tomorrow 8 in the evening call Anna', '2027-01-14 20:00', 'call Anna'],
  ['call Anna on Friday 9 please', '2027-01-15 09:00', 'call Anna please'],
])('takes a number for a time only beside a day: “%s”', (text, at, rest) => expect(read(text)).toEqual([at, rest]));

it.each(['buy half a cake', 'read 17 pages', 'see version 2.14', 'walk 2h', 'bring 12 half litre bottles'])(
  'finds no time in “%s”',
  (text) => expect(read(text)).toBeUndefined(),
);

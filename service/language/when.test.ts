/*
 * Checks how readWhen splits a sentence into a moment and the words left over, in English and
 * German. The cases count from one fixed present, and the moment is turned back into wall time
 * before it is compared, so the tables hold local times. The last test covers the change to summer
 * time, an unknown zone and the wording of a moment.
 */
import { expect, it } from 'vitest';
import { describeMoment, fromWall, toWall } from './wall-clock.ts';
import { readWhen } from './when.ts';

/** A Wednesday, 11:05 in Lisbon. */
const NOW = Date.parse('2026-12-30T11:05:00Z') / 1000;
/**
 * In winter this zone has no offset from UTC, so the 11:05Z of NOW is also 11:05 on the wall.
 */
const LISBON = 'Europe/Lisbon';

/**
 * The wall time is kept in the UTC fields of a Date, so toISOString prints it without another
 * shift; the slice drops the seconds.
 */
const read = (text: string, zone = LISBON, now = NOW) => {
  const when = readWhen(text, now, zone);
  return when && [toWall(when.at, zone).toISOString().slice(0, 16).replace('T', ' '), when.rest];
};

// The present decides what is left open. "At 9" is 540 minutes, not after the 665 of 11:05, so 720
// are added: 21:00. "10:30 am" can't move by half a day and goes to tomorrow. "Next Friday" is 2
// days ahead but still in this week, so 7 more make it 8 January.
it.each([
  ['call Anna tomorrow at 10', '2026-12-31 10:00', 'call Anna'],
  ['tomorrow at 10 to call Anna', '2026-12-31 10:00', 'to call Anna'],
  ['call Anna next Friday at half past nine', '2027-01-08 09:30', 'call Anna'],
  ['call Anna on Friday', '2027-01-01 09:00', 'call Anna'],
  ['call Anna by Wednesday', '2027-01-06 09:00', 'call Anna'],
  ['call Anna on Wednesday at 3pm', '2026-12-30 15:00', 'call Anna'],
  ['write it tomorrow and send it on Friday at 3', '2026-12-31 09:00', 'write it and send it on Friday at 3'],
  ['call Anna on Wednesday at 9am', '2027-01-06 09:00', 'call Anna'],
  ['in 20 minutes to call Anna', '2026-12-30 11:25', 'to call Anna'],
  ['call Anna in two hours', '2026-12-30 13:05', 'call Anna'],
  ['call Anna in half an hour', '2026-12-30 11:35', 'call Anna'],
  ['call Anna in an hour and a half', '2026-12-30 12:35', 'call Anna'],
  ['call Anna in 3 days at noon', '2027-01-02 12:00', 'call Anna'],
  ['call Anna on 3 May', '2027-05-03 09:00', 'call Anna'],
  ['call Anna on May 3rd, 2028 at 14:15', '2028-05-03 14:15', 'call Anna'],
  ['call Anna at 3', '2026-12-30 15:00', 'call Anna'],
  ['call Anna at 9', '2026-12-30 21:00', 'call Anna'],
  ['call Anna at 10:30 am', '2026-12-31 10:30', 'call Anna'],
  ['call Anna tomorrow evening at 8', '2026-12-31 20:00', 'call Anna'],
  ['call Anna at quarter to five tomorrow', '2026-12-31 16:45', 'call Anna'],
  ['in the evening at 10 to call Anna', '2026-12-30 22:00', 'to call Anna'],
  ['call Anna on Thursday 14th', '2027-01-14 09:00', 'call Anna'],
  ['call Anna tonight', '2026-12-30 20:00', 'call Anna'],
  ['call Anna today', '2026-12-30 18:00', 'call Anna'],
  ['call Anna by the 15th', '2027-01-15 09:00', 'call Anna'],
  ['call Anna at the end of January', '2027-01-31 09:00', 'call Anna'],
  ['water the plants at the end of the month', '2026-12-31 09:00', 'water the plants'],
  ['on the first of May to file taxes', '2027-05-01 09:00', 'to file taxes'],
  ['pay 2026-12-31', '2026-12-31 09:00', 'pay'],
  ['on Sunday to clean up, as Anna comes on Monday at eleven', '2027-01-03 09:00', 'to clean up, as Anna comes on Monday at eleven'],
  ['at noon to swap my 6 o’clock shift', '2026-12-30 12:00', 'to swap my 6 o’clock shift'],
  ['return the van on Friday by 5', '2027-01-01 17:00', 'return the van'],
  ['move the car tomorrow before 7', '2026-12-31 07:00', 'move the car'],
  ['call Anna Tuesday week at 3', '2027-01-12 15:00', 'call Anna'],
  ["prepare Monday's meeting tomorrow", '2026-12-31 09:00', "prepare Monday's meeting"],
  ['buy 2 tickets for Friday tomorrow at 7pm', '2026-12-31 19:00', 'buy 2 tickets for Friday'],
  ['morgen um 10 Uhr daran, Anna anzurufen', '2026-12-31 10:00', 'daran, Anna anzurufen'],
  ['am Freitag um halb zehn an den Zahnarzt', '2027-01-01 09:30', 'an den Zahnarzt'],
  ['am 3. Mai an den Zahnarzt', '2027-05-03 09:00', 'an den Zahnarzt'],
  ['in einer Stunde an den Kuchen', '2026-12-30 12:05', 'an den Kuchen'],
])('reads when in "%s"', (text, at, rest) => {
  expect(read(text)).toEqual([at, rest]);
});

// A bare number is no time without a word such as "at", and "for Friday" after other words belongs
// to the tickets.
it.each(['call Anna', 'buy 10 apples', 'read 3 chapters of Friday’s book', 'bring the tickets for Friday', 'see version 2.14'])(
  'finds no time in "%s"',
  (text) => expect(read(text)).toBeUndefined(),
);

it('keeps the user’s clock over the change to summer time, and in unknown zones that of the computer', () => {
  const saturday = Date.parse('2027-03-27T12:00:00Z') / 1000;
  // That night is an hour short: adding 24 hours to 10:00 on Saturday would give 11:00.
  expect(read('tomorrow at 10', 'Europe/Berlin', saturday)?.[0]).toBe('2027-03-28 10:00');
  // 02:30 doesn't exist on this day, as the clock jumps from 2:00 to 3:00, so it comes back as
  // 03:30.
  expect(toWall(fromWall(new Date('2027-03-28T02:30Z'), 'Europe/Berlin'), 'Europe/Berlin').toISOString()).toContain('T03:30');
  expect(read('tomorrow at 10', 'Nowhere')?.[0]).toBe('2026-12-31 10:00');
  // 11:05 UTC is 20:05 in Tokyo, nine hours ahead.
  expect(describeMoment(NOW + 24 * 60 * 60, NOW, 'Asia/Tokyo')).toBe('tomorrow, Thursday, December 31, at 8:05 pm');
});

/*
 * Holds the finder of changed dates against short conversations, one for each case. The talk
 * helper turns the lines into sentences, which are read with one shared session that begins on 2
 * February 2027 at nine, UTC. The days found are compared as a whole list, so a case with a day
 * demands exactly one change, and a case without one demands none.
 */
import { expect, it } from 'vitest';
import { talk } from '../../tests/support/everyday/talk.ts';
import type { Session } from '../listening/sessions.ts';
import { changedDates } from './changed-dates.ts';

/** A Tuesday */
const session = { started_at: Date.UTC(2027, 1, 2, 9) / 1000, time_zone: 'UTC' } as Session;

// Words such as "next Tuesday" count from the day of the session, which makes that one 9 February.
// Moving the session moves the expected days as well.
it.each([
  {
    said: 'what moves from one day to another',
    lines: [
      ['Ann', "The power cut is on Monday. Monday's not happening, they rang yesterday."],
      ['Ben', 'They can do Wednesday. Wednesday the tenth.'],
    ],
    day: '2027-02-10',
  },
  {
    said: 'what somebody had told otherwise',
    lines: [
      ['Ann', 'The pump, is it here?'],
      ['Ben', 'Next Tuesday.'],
      ['Ann', 'Ben, you told me the fourth.'],
    ],
    day: '2027-02-09',
  },
  {
    said: 'the new day, and not the old one, where both stand in one sentence',
    lines: [['Ann', 'The hood comes on the first of March instead of the fifteenth of February.']],
    day: '2027-03-01',
  },
  {
    said: 'what is off, when the new day comes a few sentences later',
    lines: [
      ['Ben', 'The switch parts. So the nineteenth is dead.'],
      ['Ann', 'So when?'],
      ['Ben', 'One week later. Friday the twenty-sixth, ten in the evening, until Monday, first of March.'],
    ],
    day: '2027-02-26',
  },
  {
    said: 'nothing where only today is named beside the old day',
    lines: [['Ben', 'First the letter. It was supposed to come on Monday. Today is Tuesday.']],
  },
  {
    said: 'no day of something else',
    lines: [
      ['Ann', 'You told me. And the floor on Friday, is that still right?'],
      ['Ben', 'Friday the floor is in. The tiler is back on Wednesday, with a headache.'],
    ],
  },
  {
    said: 'nothing that only might move',
    lines: [['Ben', 'The asphalt on the ninth might slip as well. It could be the twelfth.']],
  },
  {
    said: 'no day that is only agreed on',
    lines: [
      ['Ann', 'Can you do Thursday?'],
      ['Ben', 'Yes. And I send you the list on Friday.'],
    ],
  },
] as const)('tells $said', async ({ lines, day }) => {
  const found = changedDates(await talk(lines), session);
  // A day is a midnight in the zone of the session, in seconds. That zone is UTC, so the first ten
  // characters of the ISO text are the day itself.
  expect(found.map((changed) => new Date(changed.day * 1000).toISOString().slice(0, 10))).toEqual(day ? [day] : []);
});

/*
 * Checks that daySaidOf reads the day a sentence gives the named thing, spoken or written, and
 * finds none where it is a deadline or stands in a later sentence about somebody else.
 */
import { expect, it } from 'vitest';
import { daySaidOf } from './topic-days.ts';

it.each<[string, string | undefined]>([
  ['The book swap is on the seventeenth of April.', '17 april'],
  ['We have to move the book swap. It’s the twenty-fourth of April now.', '24 april'],
  ['The book swap is a week later, the twenty-second of May.', '22 may'],
  ['The book swap is on the 24th now, not the 17th', '24'],
  ['Book swap: Saturday 15 May, from two.', '15 may'],
  ['The book swap has moved to May 3', '3 may'],
  ['The book swap needs a permit by 3 May', undefined],
  ['The posters for the book swap have to be there by 3 May', undefined],
  ['The book swap is fun. Nina comes on 3 May', undefined],
])('reads on which day “%s” has the swap', (text, day) => {
  const said = daySaidOf('book swap', text);
  // A missing month drops out, so “the 24th” gives “24”, and undefined passes through where no day
  // was found.
  expect(said && [said.day, said.month].filter(Boolean).join(' ')).toBe(day);
});

import { expect, it } from 'vitest';
import { withDays } from './notes-days.ts';

/** Late on a Thursday in Berlin. */
const SAID_AT = Date.parse('2027-01-14T22:30:00Z') / 1000;

it.each([
  ['Ben: Ring the printer tomorrow morning', 'Ben: Ring the printer on Friday morning'],
  ['Tomorrow we open at nine', 'On Friday we open at nine'],
  ['No nuts from tomorrow, because of tomorrow’s guests', 'No nuts from Friday, because of Friday’s guests'],
  ['We leave tomorrow, Friday the 15th', 'We leave tomorrow, Friday the 15th'],
  ['Change the seal by eight tonight', 'Change the seal by eight tonight'],
])('tells the day of “%s”', (text, told) => {
  expect(withDays(text, SAID_AT, 'Europe/Berlin')).toBe(told);
});

import { expect, it } from 'vitest';
import { sentencesOf } from '../language/language.ts';
import { birthdayToldIn } from './birthdays.ts';

/** A Monday */
const SAID = new Date(2027, 1, 1, 12).getTime() / 1000;

it.each<[string, string | undefined]>([
  ['Ida turns 40 next Thursday, any ideas?', 'Birthday: February 11'],
  ['idas 24 on thursday. what do i get her', 'Birthday: February 4'],
  ['ida from downstairs turns 60 on sunday', 'Birthday: February 7'],
  ['Ida’s birthday is on the 17th', 'Birthday: February 17'],
  ['idas birthday is 9 march btw', 'Birthday: March 9'],
  ['Ida’s birthday is March 9, she’d like a kite', 'Birthday: March 9'],
  ['Ida is 3 minutes late', undefined],
  ['Ida’s birthday was lovely', undefined],
  ['When is Ida’s birthday, on Friday?', undefined],
  ['Ida turns 40 this year', undefined],
  ['The ida is 12 on the first', undefined],
  ['Tom turns 40 on Thursday', undefined],
])('reads of “%s” when Ida was born', (text, birthday) => {
  expect(birthdayToldIn(['Ida'], sentencesOf(text), SAID)).toBe(birthday);
});

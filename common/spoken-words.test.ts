import { expect, it } from 'vitest';
import { withCapitals } from './spoken-words.ts';

it.each([
  ['the meeting is on friday morning', 'The meeting is on Friday morning'],
  ["i think i'm free on sundays in april", "I think I'm free on Sundays in April"],
  ['monday may be the day to march', 'Monday may be the day to march'],
  ['', ''],
])('writes "%s" with its capitals', (words, written) => {
  expect(withCapitals(words)).toBe(written);
});

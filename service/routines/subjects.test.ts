/*
 * Checks when a text counts as being about a wanted subject: by holding more than half of its
 * telling words, or by a first name alone.
 */
import { expect, it } from 'vitest';
import { isAbout } from './subjects.ts';

// Two of the three words in “summer fair budget” are enough, one isn't. “Nora” is just half of
// “Nora Weber”, so the word behind it decides: “moves” passes, the capital of “Lind” doesn't.
it.each([
  ['Contoso and Prague', 'the flight to prague is booked', true],
  ['Contoso, Prague or Lisbon', 'Contoso has raised its prices', true],
  ['project Phoenix', 'Phoenix gets a new logo', true],
  ['the Phoenix team and our customer Contoso', 'contoso wants a discount', true],
  ['project Phoenix', 'The project is late', false],
  ['my colleague anna', 'Anna is on vacation', true],
  ['Nora Weber', 'nora moves to porto in may', true],
  ['Nora Weber', 'Nora Lind has called', false],
  ['project plan', 'We have to plan the party', false],
  ['summer fair budget', 'The budget for the fair is final', true],
  ['summer fair budget', 'The budget is final', false],
  ['bookshops closing or opening', 'We are opening at nine on Friday', false],
  ['bookshops closing or opening', 'The bookshops at the station are closing', true],
])('of “%s”, "%s" tells something: %s', (wanted, text, expected) => {
  // The text goes first here, though the rows start with what is wanted.
  expect(isAbout(text, wanted)).toBe(expected);
});

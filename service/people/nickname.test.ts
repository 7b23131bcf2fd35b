import { expect, it } from 'vitest';
import { isShortForm, nicknameOf } from './nickname.ts';

it.each([
  ['Agnieszka Dudek', 'aga', 'Aga'],
  ['Alexander Brandt', 'alex', 'Alex'],
  ['Samantha Brown', 'sam', 'Sam'],
  // Nothing but the name, parts of it, or what the job is called
  ['Anna Weber', 'anna', undefined],
  ['Anna Weber', 'anna.weber', undefined],
  ['Anneliese Weber', 'anwe', undefined],
  ['Johannes Hart', 'joh', undefined],
  ['Sandra Peters', 'sales', undefined],
  ['Info', 'inf', undefined],
])('calls %s, whose address is "%s@…", also %s', (name, address, nickname) => {
  expect(nicknameOf({ name, email: `${address}@example.com` })).toBe(nickname);
});

it.each([
  ['Lisa Krug', 'Elisabeth Krug', true],
  ['Toni Berg', 'Antonia Berg', true],
  ['Thomas Hart', 'Tom Hart', true],
  ['Benny Hart', 'Benjamin Hart', true],
  ['Lisa Krug', 'Elisabeth Berg', false],
  ['Jan Krug', 'Johanna Krug', false],
  ['Lisa', 'Elisabeth', false],
])('knows whether %s is %s', (one, other, isSame) => {
  expect(isShortForm(one, other)).toBe(isSame);
});

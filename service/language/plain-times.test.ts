/*
 * Checks that times said in passing are reworded, and that sentences which merely look alike come
 * back unchanged.
 */
import { expect, it } from 'vitest';
import { withPlainTimes } from './plain-times.ts';

it.each([
  ['ring Anna tomorrow at like nine', 'ring Anna tomorrow at nine'],
  ['Remind me to water the palms, about 4', 'Remind me to water the palms at 4'],
  ['the vet, Friday 8.30', 'the vet, Friday 8:30'],
  ['sat call Anna at 11', 'saturday call Anna at 11'],
  ['the boiler man comes tomorrow, 7 sharp', 'the boiler man comes tomorrow, at 7'],
  ['pay the rent, starting on Monday', 'pay the rent on Monday'],
  ["renew the passport, that's 3 sep", 'renew the passport on 3 sep'],
  ['Remind me half an hour from now', 'Remind me in half an hour'],
  ['In an hour’s time, remind me to stretch', 'In an hour, remind me to stretch'],
  ['from Monday on, remind me to stretch', 'on Monday, remind me to stretch'],
  ['Friday. 4 pm. Pay the cleaner', 'Friday, 4 pm, Pay the cleaner'],
])('says a time plainly: %s', (said, plain) => {
  expect(withPlainTimes(said)).toBe(plain);
});

// Each one is a near miss: "sat" is a verb here, "like" follows neither "at" nor a day, and "2.14"
// has no day beside it that would make it a clock.
it.each(['Anna sat there at noon', 'I like 4 of them', 'Ask about Friday', 'Version 2.14 is out', 'We met later that day'])(
  'leaves what is no time: %s',
  (said) => {
    expect(withPlainTimes(said)).toBe(said);
  },
);

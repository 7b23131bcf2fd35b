/*
 * Checks how thingNamedBy builds a name from the words that stand beside a common word in more
 * than half of its passages, and when it puts “the” before it.
 */
import { expect, it } from 'vitest';
import { thingNamedBy } from './topic-name.ts';

// “A website” and “My website” are two of three, and 2 × 2 > 3 earns “the”. The comma keeps “bark”
// from joining “moss”.
it.each([
  ['printing', 'the printing company', ['The printing company wants 900 euros.', 'Call the printing company.', 'Who pays for printing?']],
  ['page', 'the payment page', ['The payment page stops.', 'Ben repairs the payment page.']],
  ['budget', 'the budget', ['What about the budget?', 'Our budget is small.', 'The budget ends in May.']],
  ['website', 'the website', ['They need a website.', 'My website is old.', 'Who paints websites?']],
  ['marketing', 'marketing', ['Anna does marketing.', 'We need marketing for the fair.', 'Marketing is expensive.']],
  ['salary', 'salary', ['They want two months’ salary.', 'One month’s salary is enough.', 'Who pays her salary?']],
  ['moss', 'moss', ['He sells bark, moss and straw.', 'Is there bark, moss or clay?', 'Bring moss.']],
])('names what is meant by “%s”: %s', (word, name, passages) => {
  expect(thingNamedBy(word, passages)).toBe(name);
});

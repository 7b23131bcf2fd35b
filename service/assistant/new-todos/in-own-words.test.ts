/*
 * Checks that a name clear by itself stays as it is, while one that leaves out whom or what it is
 * about grows from the message, without its time.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../../language/reader.ts';
import { withClearName } from './in-own-words.ts';

/** What was read of an order, and what stands on the list. */
it.each([
  [
    'paint pots are nearly empty, I need to order 2 more by friday',
    'Order 2 more',
    'by friday',
    /^Paint pots are nearly empty, .*order 2 more$/,
  ],
  ['marlon has to sign the lease, remind me tonight that i tell him', 'Sign the lease', 'tonight', /^Marlon has to sign the lease/],
  ['remind me at 9 tonight to oil the gate', 'Oil the gate', 'at 9 tonight', /^Oil the gate$/],
])('says on the list what “%s” is about', async (text, thing, time, name) => {
  // Passed both as read and as listed, so a longer name can come only from the text.
  const wish = { thing, time, isReminder: true };
  expect((await withClearName(wish, wish, text, false, languageReader)).thing).toMatch(name);
});

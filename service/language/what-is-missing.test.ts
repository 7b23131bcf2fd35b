/*
 * Reads one told sentence with languageReader and checks what missingIn names for a later "one" or
 * "some", or that it names nothing.
 */
import { expect, it } from 'vitest';
import { languageReader } from './reader.ts';
import { missingIn } from './what-is-missing.ts';

it.each([
  ['The henhouse has no lock and the fox is back', 'one', 'a lock'],
  ['I don’t have a sleeping bag yet', 'one', 'a sleeping bag'],
  ['We need an iron for the new flat', 'one', 'an iron'],
  ['We’re out of candles', 'some', 'some candles'],
  ['The printer paper is nearly gone', 'some', 'some printer paper'],
  ['I need a haircut', 'some', undefined],
  ['We have two cats', 'one', undefined],
  ['I have no time today', 'one', undefined],
])('after “%s”, “%s” is %s', async (told, open, thing) => {
  // With no reading for the text, missingIn gets an empty list and answers undefined.
  const [read = []] = await languageReader.read([told]);
  expect(missingIn(read, open === 'some')).toBe(thing);
});

/*
 * Puts whole orders through the real language reader and compares names, times and the number of
 * to-dos with what a person would expect. The last test ties the stored weights to the marked
 * orders they were learned from.
 */
import { expect, it } from 'vitest';
import { readOrders } from '../../../tests/support/everyday/new-todos.ts';
import { languageReader } from '../../language/reader.ts';
import { markOf } from './learn-new-todos.ts';
import { readNewTodos, withLearned } from './read-new-todo.ts';
import weights from './weights.json' with { type: 'json' };
import { wishesIn } from './wishes-in.ts';

/** Orders of which no example tells. */
it.each([
  ['the kiln is free on tuesday at 4, so remind me at 3 to glaze the bowls', 'Glaze the bowls', 'on tuesday at 3'],
  ['on sunday remind me to feed the sourdough, at eight in the morning', 'Feed the sourdough', 'on sunday at eight in the morning'],
  ['my cousin lands on 3 May, remind me the day before to air the attic', 'Air the attic', '1 day before 3 May'],
  ['remind me tonight to iron the apron because the market opens at six', 'Iron the apron', 'tonight'],
])('reads the name and the time of “%s”', async (text, thing, time) => {
  const [words = []] = await languageReader.read([text]);
  // Only the first reading counts. In the kiln order, "on tuesday at 4" gives just its day and "at
  // 3" the clock, hence "on tuesday at 3".
  expect(readNewTodos(text, words)[0]).toMatchObject({ thing, time });
});

it.each([
  [
    'the piano tuner has to be called on monday at nine, and the lamp man wants his money on friday',
    ['The piano tuner has to be called', 'The lamp man wants his money'],
  ],
  ['buy a grater, a sieve and the small brown sugar on friday', ['Buy a grater, a sieve and the small brown sugar']],
])('tells how many things are to be done in “%s”', async (text, things) => {
  // The whole list is compared in order, so a grater and a sieve split into two to-dos would fail
  // as well.
  expect((await wishesIn(text, languageReader)).map(({ thing }) => thing)).toEqual(things);
});

it('leaves what is not to be done as it was read', async () => {
  const wish = { thing: "Don't eat anything", time: 'tomorrow at 7', isReminder: true };
  expect(await withLearned([wish], 'remind me tomorrow at 7 not to eat anything', languageReader)).toEqual([wish]);
});

it('has learned from all examples there are', () => {
  // The mark is a hash of all lines in their order, stored as a key among the weights. One
  // changed, added or moved line gives another key, and this fails until the weights are learned
  // again.
  expect(weights, 'run scripts/learn-orders.mjs').toHaveProperty(markOf(readOrders()));
});

/*
 * Checks that to-dos are spread evenly over cards, with none lost, repeated or moved.
 */
import { expect, it } from 'vitest';
import { todoCards } from './todo-card.ts';

// For 25, the three cards start at 0, 9 and 17, rounded up.
it.each([
  [0, []],
  [10, [10]],
  [11, [6, 5]],
  [25, [9, 8, 8]],
])('divides %i to-dos into cards of %j', (count, lengths) => {
  const todos = Array.from({ length: count }, (_, index) => `${index}`);
  const lists = todoCards(todos, 'todos').map(({ dataSource }) => (dataSource as { todo_id_strs: string[] }).todo_id_strs);
  expect(lists.map((list) => list.length)).toEqual(lengths);
  expect(lists.flat()).toEqual(todos);
});

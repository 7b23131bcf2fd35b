import { expect, it } from 'vitest';
import { languageReader } from '../../language/reader.ts';
import type { Sources } from '../searches/searches.ts';
import { readWanted } from '../wanted.ts';
import { withSaidOfTodo } from './wanted-of-todo.ts';

const TODOS = ['Water the tomatoes', 'Renew the passport', 'Oil the garden gate', 'Talk to Lou about working at home'];
const open = () => TODOS.map((content, at) => ({ id_str: String(at), content, recurrence: '' }));
const SOURCES = { todos: { open }, reader: languageReader } as unknown as Sources;

it.each([
  // Only one part of the message names a to-do.
  ['forget about the garden gate, we sold the garden', 'remove', TODOS[2]],
  ['tomatoes watered, gate oiled', 'finish', TODOS[0], TODOS[2]],
  ['The tomatoes are watered, but not the garden gate', 'finish', TODOS[0]],
  ['the passport - give me a shout at 1 tomorrow for that', 'change', TODOS[1]],
  // Why it moves may hold words of another one.
  ['Passport on Friday, not today. I get home late', 'change', TODOS[1]],
  ["Change 'oil the garden gate' to 'take the gate to the smith'", 'change', TODOS[2]],
  ['Not "Oil the garden gate", write "Take the gate to the smith" there, it is broken', 'change', TODOS[2]],
])('knows what “%s” is about, and what becomes of it: %s', async (text, want, ...contents) => {
  const wanted = await withSaidOfTodo(text, await readWanted(text, languageReader), 1, SOURCES);
  expect(wanted.want).toBe(want);
  expect(wanted.aim?.chosen?.map((id) => TODOS[Number(id)])).toEqual(contents);
});

it.each([
  "Don't delete the passport",
  'delete the one about the garden gate. no wait, keep it',
  "please don't tick off the passport yet",
  'I have oiled half of the garden gate',
  'The tomatoes are watered, except for the small ones',
  'You can tick off the tomatoes. Oh, some are still dry, leave it open, please',
])('changes nothing after “%s”', async (text) => {
  const wanted = await withSaidOfTodo(text, await readWanted(text, languageReader), 1, SOURCES);
  expect(wanted.aim?.chosen ?? []).toEqual([]);
  expect(['chat', 'tell']).toContain(wanted.want);
});

it('takes a new name from between quotation marks as it stands', async () => {
  const text = 'Could you change the garden gate one to "buy a new gate", the old one is past saving';
  const wanted = await withSaidOfTodo(text, await readWanted(text, languageReader), 1, SOURCES);
  expect(wanted.aim?.name).toBe('Buy a new gate');
});

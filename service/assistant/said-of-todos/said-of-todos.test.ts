import { expect, it } from 'vitest';
import { saidMark } from '../../../tests/support/everyday/learn-said.ts';
import { languageReader } from '../../language/reader.ts';
import { meantIn } from './meant-todos.ts';
import { newTimes } from './new-time.ts';
import { newName, renamed } from './new-wording.ts';
import { readSaid, SAID_KINDS } from './read-said.ts';
import weights from './weights.json' with { type: 'json' };

/** To-dos of which no example tells. */
const TODOS = ['Water the tomatoes', 'Renew the passport', 'Oil the garden gate', 'Write to the landlord'];

it.each([
  ['the tomatoes got their water already', 'finish', TODOS[0]],
  ['tomatoes watered, passport renewed', 'finish', TODOS[0], TODOS[1]],
  ['I can do the passport on Sunday', 'change', TODOS[1]],
  ['Sunday I finally have time for the garden gate, put it there', 'change', TODOS[2]],
  ['no need to water the tomatoes any more', 'remove', TODOS[0]],
  ["it's not the landlord, it's the caretaker I'm writing to", 'reword', TODOS[3]],
  ['The landlord has a new dog.', 'nothing', TODOS[3]],
  ['Where is my passport?', 'nothing', TODOS[1]],
])('reads what becomes of to-dos of which “%s” is said: %s', async (text, kind, ...contents) => {
  const [words = []] = await languageReader.read([text]);
  const meant = meantIn(text, TODOS);
  const said = readSaid(text, meant, words);
  expect(SAID_KINDS.toSorted((one, other) => said[other] - said[one])[0]).toBe(kind);
  expect(meant.map(({ content }) => content).toSorted()).toEqual(contents.toSorted());
});

it.each([
  ['On Sunday I want to oil the gate, at four, can you move it there?', 'On Sunday at four'],
  ['the gate on saturday, not today', 'on saturday'],
  ['Could you on the 19th put the garden gate? The 21st is too late', 'on the 19th'],
  ['on Friday rather, the garden gate, at four', 'on Friday at four'],
  ["make it 3 for the garden gate, at half past two I'm still at work", 'at 3'],
  ['The hardware shop is shut until 1 so the gate at 11 makes no sense, make it 14 00', '14:00'],
  ["I won't get to the garden gate before Friday", 'on Friday'],
  ['The garden gate has to be done before Friday', '1 day before friday'],
  ['give me one more day for the garden gate', 'give me one more day for the garden gate'],
  ['push the garden gate back two days', 'push the garden gate back two days'],
  ['The garden gate is creaking', undefined],
])('finds the new time in “%s”', async (text, time) => {
  const [words = []] = await languageReader.read([text]);
  expect(newTimes(text, 'Oil the garden gate', words)[0]).toBe(time);
});

it.each([
  ['Buy cat food', 'not cat food, cat litter', 'cat litter', 'Buy cat litter'],
  ['Buy a present for Ben', 'can you make that say book token for Ben', 'book token for Ben', 'Buy book token for Ben'],
  [
    'Read the report',
    'could it say read it and send her my comments?',
    'read it and send her my comments',
    'Read the report and send her my comments',
  ],
  [
    'Buy a scarf for Lou',
    "for Lou's scarf, write that it's a green one with dots",
    'a green one with dots',
    'Buy a green one with dots for Lou',
  ],
  ['Fix the back gate', 'Not the back gate, the side gate', 'the side gate', 'Fix the side gate'],
  ['Call the landlord', 'write to the landlord, he never picks up', 'write to the landlord', 'Write to the landlord'],
  ['Return the drill to Paco', 'the drill is of Toni', 'Toni', 'Return the drill to Toni'],
  ['Buy safety boots', 'add size 42 to the boots', 'size 42', 'Buy safety boots, size 42'],
])('calls “%s” after “%s” with “%s”: %s', async (content, text, words, name) => {
  const [read = []] = await languageReader.read([text]);
  expect(renamed(content, words, text, read)).toBe(name);
});

it('finds the new words for a to-do in a message', async () => {
  const text = 'the tomatoes one should say water the tomatoes and the beans';
  const [read = []] = await languageReader.read([text]);
  expect(newName(text, 'Water the tomatoes', read)?.name).toBe('Water the tomatoes and the beans');
});

it('has learned from all examples there are', () => {
  expect(weights, 'run scripts/learn-orders.mjs').toHaveProperty(saidMark());
});

import { expect, it } from 'vitest';
import { LanguageReader } from './reader.ts';
import { withTopicInside } from './topic-first.ts';

const reader = new LanguageReader();

it.each([
  ['the tyres, have them checked on monday', 'on monday I have to have the tyres checked'],
  ['the dentist, I need to call there tomorrow at 8', 'tomorrow at 8 I need to call the dentist'],
  ["the bike light, I'll do that on sunday", "on sunday I'll do the bike light"],
  ['book the hall for March, I want to do that tomorrow', 'tomorrow I want to book the hall for March'],
  ['tyres, 4:30 today, pick up', '4:30 today I have to pick up tyres'],
  ['tape, need to buy some, tomorrow', 'tomorrow I have to buy tape'],
  ['the train tickets do it on friday at six', 'the train tickets on friday at six instead'],
])('puts what is named first where it belongs: %s', async (said, meant) => {
  expect(await withTopicInside(said, reader)).toBe(meant);
});

it.each([
  'The film was long, I loved it on Friday',
  'The invoice, move it to Monday',
  'Anna said do it on Friday',
  'The tyres, have them checked',
])('leaves alone what is no such order: %s', async (said) => {
  expect(await withTopicInside(said, reader)).toBe(said);
});

import { expect, it } from 'vitest';
import { isSpokenQuestion } from './spoken-questions.ts';
import { requestsIn } from './spoken-requests.ts';

it.each<[words: string, ...tasks: string[]]>([
  ['i will send the report by friday', 'send the report by friday'],
  ["okay i'll also book the room for monday", 'book the room for monday'],
  ['we need to check the numbers again because they look wrong', 'check the numbers again'],
  ['can you please call Vastrel tomorrow morning and then we can talk about the price', 'call Vastrel tomorrow morning'],
  ['please write the minutes and i will print them for everybody', 'write the minutes', 'print them for everybody'],
  ['so can you bring the slides please', 'bring the slides'],
  ['i will be there at nine'],
  ['can you hear me now'],
  ['please go on'],
  ['i will do that'],
  ['the report was late again last week'],
  ['we will need more time for this'],
])('reads what is to be done: "%s"', (words, ...tasks) => {
  expect(requestsIn(words)).toEqual(tasks);
});

it('counts a promise that only agrees to a request as part of it', () => {
  expect(requestsIn('yes i will call him', 'can you call peter today')).toEqual([]);
  expect(requestsIn('okay i will call peter today', 'the weather is nice')).toEqual(['call peter today']);
});

it.each([
  ['what time does the train leave', true],
  ['so when do we meet', true],
  ['and who is going to pay for that', true],
  ['how much money is left for the party', true],
  ['is the budget final', true],
  ['have we told the customer', true],
  ['who presents step two', true],
  ['what happens if nobody comes', true],
  ['who knows what they want', false],
  ['what happened was that the train left', false],
  ['have a nice weekend', false],
  ['when we arrive the shop is closed', false],
  ['what i like is the color', false],
  ['how are you today', false],
  ['can you hear me', false],
  ['can you send the report', false],
  ['do the same thing again', false],
  ['the train leaves at ten', false],
  ['why not', false],
])('"%s": a question is %s', (words, isQuestion) => {
  expect(isSpokenQuestion(words)).toBe(isQuestion);
});

import { expect, it } from 'vitest';
import { heardIn } from '../../tests/support/everyday/heard.ts';
import { languageReader as reader } from './reader.ts';
import { newTasks } from './same-tasks.ts';
import { isSpokenQuestion } from './spoken-questions.ts';
import { requestsIn, tasksIn } from './spoken-requests.ts';

const find = async (words: string, before = '', certainty = 0) =>
  (await requestsIn({ words, certainty }, before, reader)).map(({ task }) => task);

it.each<[words: string, ...tasks: string[]]>([
  ['i will send the report by friday', 'send the report by friday'],
  ["okay i'll also book the room for monday", 'book the room for monday'],
  ['and tonight i will book the hotel', 'book the hotel tonight'],
  ['we need to check the numbers again because they look wrong', 'check the numbers'],
  ['can you please call Vastrel tomorrow morning and then we can talk about the price', 'call Vastrel tomorrow morning'],
  ['please write the minutes and i will print them for everybody', 'write the minutes', 'print the minutes for everybody'],
  ['so can you bring the slides please', 'bring the slides'],
  ['could you also ordered the computer it took four weeks last time', 'order the computer'],
  ['by will call maria tomorrow and tell her the good news', 'call maria tomorrow and tell her the good news'],
  ['i will be there at nine'],
  ['can you hear me now'],
  ['please go on'],
  ['yes please nobody wants to share a room'],
  ['i will do that'],
  ['i will talk to the boss about the raise', 'talk to the boss about the raise'],
  ['i will talk to the company about that', 'talk to the company'],
  ['i will talk to you later'],
  ['i will ask him then'],
  ['i will put the book in my bag right away'],
  ['what can you tell about the report'],
  ['the report was late again last week'],
  ['we will need more time for this'],
])('reads what is to be done: "%s"', async (words, ...tasks) => {
  expect(await find(words)).toEqual(tasks);
});

it.each([
  ['can you add that to the list', 'we need new chairs', ['add new chairs to the list']],
  ['can you read it before she gets it', 'i will write the contract by thursday', ['read the contract']],
  ['i will fix the four serious ones', 'when will the serious problems be gone', ['fix the four serious problems']],
  ['can you add that to the list', 'the printer needs a new cable and black ink', []],
  ['can you add that to the list', 'of course', []],
  ['can you throw away the old one', 'it should not cost more than four hundred dollars', []],
  ['yes i will call him', 'can you call peter today', []],
  ['okay i will call peter today', 'the weather is nice', ['call peter today']],
])('reads "%s" after "%s"', async (words, before, tasks) => {
  expect(await find(words, before)).toEqual(tasks);
});

it.each([
  [
    'Launch planning',
    'fix the four serious problems by Friday',
    'send me the list of open problems today',
    'change the web page tomorrow',
    'write the text for the newspapers',
  ],
  ['Interviews and budget', 'write the contract by Thursday', 'order the computer'],
  ['Trip to Prague', 'buy the tickets tomorrow', 'give you the money on the train', 'look for a restaurant for Friday evening by Sunday'],
])('finds in the sound of “%s” what was promised and asked for', async (title, ...tasks) => {
  const sentences = (await heardIn(title, reader)).flatMap((said) => said.sentences ?? []);
  const found = (await newTasks(await tasksIn(sentences, reader), [], reader)).map(({ task }) => task);
  expect(tasks.filter((task) => !found.includes(task))).toEqual([]);
});

it('makes nothing of words that were only guessed', async () => {
  expect(await find('i will send the report', '', -20_000)).toEqual([]);
});

it.each([
  ['get the tickets tomorrow', 'buy the tickets for all three of us', false],
  ['draft the contract', 'write the contract for the developer', false],
  ['read the contract', 'write the contract', true],
  ['send the report to anna', 'send the report to the bank', true],
])('"%s" after "%s" is another thing to do: %s', async (task, known, isNew) => {
  expect(await newTasks([{ task }], [known], reader)).toHaveLength(Number(isNew));
});

it.each([
  ['write the contract and call the candidate', 'write the contract for the developer', ['call the candidate']],
  ['write the contract for the developer', 'write the contract and call the candidate', []],
])('leaves of “%s” after “%s” what is new', async (task, known, left) => {
  expect(await newTasks([{ task }], [known], reader)).toEqual(left.map((task) => ({ task })));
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

import { expect, it } from 'vitest';
import { factsIn, readFact } from './personal-facts.ts';

it.each([
  ['I live in Porto.', ['basics: I live in Porto.']],
  ['Good morning! i live in São Paulo now. What is the time there?', ['basics: I live in São Paulo now.']],
  ['I work for Northwind and Sons as a welder', ['work: I work for Northwind and Sons as a welder']],
  ['My daughter is called Mia. My birthday is on 3 May.', ['people: My daughter is called Mia.', 'basics: My birthday is on 3 May.']],
  ['I’m allergic to nuts', ['basics: I’m allergic to nuts']],
  ['I prefer tea to coffee.', ['preferences: I prefer tea to coffee.']],
  ['Please remember that I fly without luggage.', ['notes: I fly without luggage.']],
  ['remember that I live in Porto.', ['basics: I live in Porto.']],
  ['Remember that I’m a vegetarian, ok?', ['notes: I’m a vegetarian']],
  ['Hi Zelu, I live in the Netherlands.', ['basics: I live in the Netherlands.']],
  ['My daughter is called Mia and she’s four.', ['people: My daughter is called Mia and she’s four.']],
  // What is asked, planned, or said of others and of now
  ['Do I live in Porto?', []],
  ['Remember that time in Porto?', []],
  ['I live in fear of this meeting.', []],
  ['I work for two hours, then I rest.', []],
  ['I prefer to go by train to Porto.', []],
  ['My birthday is tomorrow.', []],
  ['My daughter is called every day by her school.', []],
  ['Anna lives in Porto.', []],
  ['If I live in Porto, I need a car.', []],
  ['You live in Porto.', []],
  ['Remember that song.', []],
  ['I prefer this version to the last one.', []],
  ['How do I say this in French? I live in Porto.', []],
  ['Write an e-mail for Tom: I work for Northwind. My birthday is on 3 May.', []],
])('takes of "%s" the facts %j', (message, facts) => {
  expect(factsIn(message).map(({ section, text }) => `${section}: ${text}`)).toEqual(facts);
});

it.each([
  ['Lives in Lisbon', 'home', 'Lisbon'],
  ['The user works at Northwind.', 'employer', 'Northwind'],
  ['Birthday: May 3rd', 'birthday', 'May 3rd'],
  ['My son’s name is Tom', 'name of son', 'Tom'],
])('reads "%s" as the %s "%s"', (line, only, value) => {
  expect(readFact(line)).toMatchObject({ only, value });
});

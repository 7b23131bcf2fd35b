import { afterAll, expect, it } from 'vitest';
import { LanguageReader } from './reader.ts';
import { spokenSentences, type TimedWord, written } from './spoken-sentences.ts';

const reader = new LanguageReader();
afterAll(() => reader.close());

/** Words of 200 ms each. A number stands for a silence of so many milliseconds. */
function speak(text: string): TimedWord[] {
  let time = 0;
  return text.split(' ').flatMap((word) => {
    if (/^\d+$/.test(word)) {
      time += Number(word);
      return [];
    }
    time += 200;
    return [{ text: word, startMs: time - 200, endMs: time, certainty: -1000 }];
  });
}

it.each([
  [
    'there are eleven open problems 50 four of them are serious 80 i will fix the serious ones by friday',
    ['There are eleven open problems.', 'Four of them are serious.', 'I will fix the serious ones by Friday.'],
  ],
  [
    'let us start with the launch 90 we plan to launch on the fifteenth of march 70 is that still possible',
    ['Let us start with the launch.', 'We plan to launch on the fifteenth of march.', 'Is that still possible?'],
  ],
  ['he was not 130 an easy man to talk to', ['He was not an easy man to talk to']],
  [
    'the hotel is booked 200 for three nights 60 can you bring your passport',
    ['The hotel is booked for three nights.', 'Can you bring your passport?'],
  ],
  ['we can meet at noon 300 and then we', ['We can meet at noon and then we']],
  ['the price stays as it is', ['The price stays as it is.']],
  ['twelve thousand', ['Twelve thousand.']],
])('writes "%s"', async (text, sentences) => {
  const found = await spokenSentences(speak(text), reader);
  expect(found.map(written)).toEqual(sentences);
  expect(found.map(({ words }) => words).join(' ')).toBe(text.replace(/ \d+/g, ''));
});

it('knows when each sentence was said', async () => {
  const found = await spokenSentences(speak('it rains 500 we stay'), reader);
  expect(found.map(({ startMs, endMs }) => [startMs, endMs])).toEqual([
    [0, 400],
    [900, 1300],
  ]);
});

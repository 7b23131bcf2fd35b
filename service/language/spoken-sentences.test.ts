import { expect, it } from 'vitest';
import { languageReader as reader } from './reader.ts';
import { spokenSentences, type TimedWord, understood, written } from './spoken-sentences.ts';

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
    ['Let us start with the launch.', 'We plan to launch on the fifteenth of March.', 'Is that still possible?'],
  ],
  ['he was not 130 an easy man to talk to', ['He was not an easy man to talk to']],
  [
    'the hotel is booked 200 for three nights 60 can you bring your passport',
    ['The hotel is booked for three nights.', 'Can you bring your passport?'],
  ],
  ['we can meet at noon 300 and then we', ['We can meet at noon and then we']],
  ['the price stays as it is', ['The price stays as it is.']],
  ['good 70 then we take the train 150 what about the hotel', ['Good.', 'Then we take the train.', 'What about the hotel?']],
  ['we leave on friday 60 the fifth of march 60 how do we get there', ['We leave on Friday the fifth of March.', 'How do we get there?']],
  [
    'he was late 90 and he had no idea 150 can you read it before she gets the',
    ['He was late.', 'And he had no idea.', 'Can you read it before she gets the'],
  ],
  ['twelve thousand', ['Twelve thousand.']],
  // What was misheard stays away from the sentences beside it.
  [
    'nobody wants to share a room with tom 240 halibut there ever hotel tonight',
    ['Nobody wants to share a room with tom.', 'Halibut there ever hotel tonight.'],
  ],
  ['good 90 can you 60 also check the price 90 it is high', ['Good.', 'Can you also check the price?', 'It is high.']],
  ['and the party 140 do we have it in a hotel', ['And the party.', 'Do we have it in a hotel?']],
])('writes "%s"', async (text, sentences) => {
  const found = await spokenSentences(speak(text), reader);
  expect(found.map(written)).toEqual(sentences);
  expect(found.map(({ words }) => words).join(' ')).toBe(text.replace(/ \d+/g, ''));
});

it.each([
  ['we take the one at half past eight way do we meet', ['We take the one at half past eight.', 'Where do we meet?']],
  ['okay 60 two is going to train her', ['Okay.', 'Who is going to train her?']],
  ['which way do we go', ['Which way do we go?']],
])('hears the question word in "%s"', async (text, sentences) => {
  expect((await spokenSentences(speak(text), reader)).map(written)).toEqual(sentences);
});

it('names the things that are talked about', async () => {
  const said = 'no problem the payment page has eleven open problems and the customers want a mobile version by friday';
  const [sentence] = await spokenSentences(speak(said), reader);
  expect(sentence?.things).toEqual(['payment page', 'problems', 'customers', 'mobile version']);
});

it('takes nothing for understood that was so by chance', () => {
  const certain = (certainty: number) => ({ words: 'we take the train', startMs: 0, endMs: 1, end: '.', certainty, things: [] }) as const;
  expect(understood([certain(-2000), certain(-3000), certain(-20_000)])).toHaveLength(2);
  expect(understood([certain(-2000), certain(-30_000), certain(-20_000)])).toEqual([]);
});

it('knows when each sentence was said', async () => {
  const found = await spokenSentences(speak('it rains 500 we stay'), reader);
  expect(found.map(({ startMs, endMs }) => [startMs, endMs])).toEqual([
    [0, 400],
    [900, 1300],
  ]);
});

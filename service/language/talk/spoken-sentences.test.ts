import { expect, it } from 'vitest';
import type { HeardWord } from '../../recogniser/heard.ts';
import { languageReader as reader } from '../reader.ts';
import { readWhole, spokenSentences, understood, written, writtenAsked } from './spoken-sentences.ts';

/** Words of 200 ms each. Behind "/", the recogniser holds the end of a sentence for likely. */
const speak = (text: string): HeardWord[] =>
  text.split(' ').map((word, at) => ({
    ...{ text: word.replace('/', ''), startMs: at * 200, endMs: at * 200 + 200, certainty: -1000 },
    ...(word.endsWith('/') && { mayEnd: true }),
  }));

it.each([
  ['It rains. We stay, of course.', ['It rains.', 'We stay, of course.']],
  ['Ask Mr. Silva at 9 a.m. on Friday. Or Anna.', ['Ask Mr. Silva at 9 a.m. on Friday.', 'Or Anna.']],
  ['“Is it late?” Can we go.', ['“Is it late?”', 'Can we go?']],
  ['Good,/ let’s offer them a place,/ she’s the best', ['Good.', 'Let’s offer them a place.', 'She’s the best.']],
  ['we take the one at eight/ where do we meet', ['We take the one at eight.', 'Where do we meet?']],
  ['Yes,/ I will,/ but not today. So do I.', ['Yes, I will, but not today.', 'So do I.']],
  ['We leave on Friday,/ the fifth of May.', ['We leave on Friday, the fifth of May.']],
  ['He can go back to work/ in about three weeks/ when he likes.', ['He can go back to work in about three weeks when he likes.']],
  ['We meet on Friday at nine/ fifteen.', ['We meet on Friday at nine fifteen.']],
  ['We have three dogs,/ two cats and a rabbit.', ['We have three dogs, two cats and a rabbit.']],
  ['That’s tight,/ isn’t it? We stay,/ I hope.', ['That’s tight, isn’t it?', 'We stay, I hope.']],
  // Who is interrupted ends nothing.
  ['can you read it before she gets the', ['Can you read it before she gets the']],
  ['offer them a place,', ['Offer them a place.']],
])('writes "%s"', async (text, sentences) => {
  expect((await spokenSentences(speak(text), reader)).map(written)).toEqual(sentences);
});

it('has plain words beside the written ones, and knows when they were said', async () => {
  const [term, ...others] = speak('Brightwater pays $4,000. When?');
  const found = await spokenSentences([{ ...term!, isTerm: true }, ...others], reader);
  expect(found).toMatchObject([
    { words: 'Brightwater pays four thousand dollars', written: 'Brightwater pays $4,000.', end: '.', startMs: 0, endMs: 600 },
    { words: 'when', written: 'When?', end: '?', startMs: 600, endMs: 800, certainty: -1000 },
  ]);
});

it('names the things that are talked about', async () => {
  const said = 'No problem, the payment page has eleven open problems, and the customers want a mobile version by Friday.';
  const sentences = await spokenSentences(speak(said), reader);
  expect(sentences.flatMap(({ things }) => things)).toEqual(['payment page', 'problems', 'customers', 'mobile version']);
});

it('reads whole texts, plain and written ones', async () => {
  const texts = ['is it friday', 'It’s $5. We can go.'].map((words) => ({ words, startMs: 0, endMs: 500, source: 'microphone' }));
  const [plain, whole] = await readWhole(texts, reader);
  expect(plain).toMatchObject({ words: 'is it friday', source: 'microphone', sentences: [{ end: '?', startMs: 0, endMs: 500 }] });
  expect(whole?.words).toBe('it’s five dollars we can go');
  expect(whole?.sentences.map(written)).toEqual(['It’s $5.', 'We can go.']);
  expect(whole?.sentences[1]).toMatchObject({ startMs: 200, endMs: 500 });
});

it.each([
  ['Do you see. That’s it', ['Do you see.', 'That’s it.']],
  ['Fine with me?', ['Fine with me?']],
  ['She asked: “Is it late?”', ['She asked: “Is it late?”']],
  ['Well, how do I...', ['Well, how do I...']],
])('leaves the marks of the text "%s"', async (words, sentences) => {
  const [said] = await readWhole([{ words, startMs: 0, endMs: 900 }], reader);
  expect(said?.sentences.map(written)).toEqual(sentences);
  const asked = said?.sentences.filter(({ end }) => end === '?').map(writtenAsked);
  expect(asked).toEqual(sentences.filter((text) => text.includes('?')));
});

it('takes nothing for understood that was so by chance', () => {
  const certain = (certainty: number) => ({ words: 'we take the train', startMs: 0, endMs: 1, end: '.', certainty, things: [] }) as const;
  expect(understood([certain(-2000), certain(-3000), certain(-20_000)])).toHaveLength(2);
  expect(understood([certain(-2000), certain(-30_000), certain(-20_000)])).toEqual([]);
});

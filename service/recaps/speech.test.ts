/*
 * Checks which questions and gaps openQuestions reports. The first two tests build their sentences
 * by hand, so only the judging is tried; the last sends plain turns through readWhole and depends
 * on how they are read as well.
 */
import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { readWhole } from '../language/talk/spoken-sentences.ts';
import type { Speech } from '../listening/transcripts.ts';
import { openQuestions } from './speech.ts';

const QUESTION = 'is the hotel booked';

/** Says something right after the question, in the same room. */
const reply = (words: string, speaker?: number, question = QUESTION): Speech[] =>
  [question, words].map((said, place) => {
    // The question takes 0 to 1000 ms and the reply 2000 to 3000. With no things named, nothing
    // can be settled by noun, so the reply alone decides. The question ends in a full stop and has
    // to be known by its words.
    const sentence = { words: said, startMs: place * 2000, endMs: place * 2000 + 1000, end: '.', certainty: 1, things: [] } as const;
    // With a speaker given, voice 1 asks and that speaker replies, so 1 means the same voice goes
    // on. Without one, neither sentence has a voice.
    return { ...sentence, sentences: [sentence], source: 'microphone', speaker: place === 0 && speaker ? 1 : speaker };
  });

it.each([
  ['another voice', reply('for three nights', 2), []],
  ['a yes where voices can’t be told apart', reply('yes for three nights'), []],
  ['nobody who knows', reply('well i don’t know', 2), ['Is the hotel booked?']],
  ['nobody who has an idea', reply('no idea', 2), ['Is the hotel booked?']],
  ['a number where voices can’t be told apart', reply('about forty guests', undefined, 'how many guests are coming'), []],
  [
    'no number where voices can’t be told apart',
    reply('the hall is big', undefined, 'how many guests are coming'),
    ['How many guests are coming?'],
  ],
  ['the same voice', reply('and then there is the taxi', 1), ['Is the hotel booked?']],
])('knows whether a question in a room was answered by %s', async (_, speech, open) => {
  expect(await openQuestions(speech, speech)).toEqual(open);
});

it('tells what is left open, until it is settled', async () => {
  const say = (...lines: string[]): Speech[] =>
    lines.map((words, place) => {
      // All lines name the same thing, which is how a later one can settle an earlier one.
      const sentence = { words, startMs: place * 20_000, endMs: place * 20_000 + 1000, end: '.', certainty: 1, things: ['sound'] } as const;
      return { ...sentence, sentences: [sentence], source: 'microphone', speaker: (place % 2) + 1 };
    });
  const open = 'we still need somebody for the sound';
  expect(await openQuestions(say(open), say(open, 'the sound is loud'))).toEqual(['We still need somebody for the sound.']);
  // The promise starts at 20,000 ms, after the open sentence ended at 1000, so it settles the
  // sound. The loud sound above came just as late but decided nothing.
  expect(await openQuestions(say(open), say(open, 'i’ll do the sound on sunday'))).toEqual([]);
  // The first two lack the wording that tells of something missing, and the third is an offer made
  // in passing.
  for (const told of ['it depends on the sound', 'i’d have to ask about the sound', 'do you want me to do the sound']) {
    expect(await openQuestions(say(told), say(told))).toEqual([]);
  }
});

// The weekend only begins what the same voice then asks in full, so just the second question is
// reported.
it.each<[said: string[], open: string[]]>([
  [['Ben, could you ask the accountants?'], []],
  [['Does anyone know?'], []],
  [['We can mail them a receipt, can’t we?'], []],
  [['But what about the weekend?', 'Does the union allow the office on a Sunday?'], ['Does the union allow the office on a Sunday?']],
])('of %j, only %j waits for an answer', async (said, open) => {
  // Voice 2 closes with a reply that answers nothing, so a question isn't open merely because
  // nobody spoke after it.
  const turns = [...said, 'Good question.'].map((words, place) => ({
    ...{ words, startMs: place * 2000, endMs: place * 2000 + 1000 },
    ...{ source: 'microphone' as const, speaker: place < said.length ? 1 : 2 },
  }));
  const speech = await readWhole(turns, languageReader);
  expect(await openQuestions(speech, speech)).toEqual(open);
});

/*
 * Checks the recap that `writeRecap` makes of spoken texts, and how `episodesIn` divides a session
 * at its silences. The texts go through the real language reader, so the expected lines depend on
 * its judgement as well as on the rules for recaps. `chapterOf` turns plain texts into sentences
 * with times and speakers. Many cases add `LONG`, which gives a talk enough words for a full recap
 * without settling anything.
 */
import { expect, it } from 'vitest';
import { BUDGET, HIRING, spoken, TRAVEL } from '../../tests/support/meeting.ts';
import { languageReader as reader } from '../language/reader.ts';
import { episodesIn } from './stretches.ts';
import { type RecapText, writeRecap } from './text.ts';

/** People who take turns say one text a second. */
async function chapterOf(texts: readonly string[], title = '', second = 0) {
  const speech = await spoken(texts, reader, second);
  // Speakers go round by text, not by sentence: texts 1, 2, 3 and 4 are said by Speakers 1, 2, 3
  // and 1. All sentences of one text share a speaker, and each chapter begins again with Speaker
  // 1.
  return {
    title,
    sentences: speech.flatMap(({ sentences }, at) => sentences.map((each) => ({ ...each, speaker: `Speaker ${1 + (at % 3)}` }))),
  };
}

it('writes of a meeting what came of it, and how it went, in the words that were said', async () => {
  // The chapters start at seconds 0, 20 and 40, so their times don't all begin at the same point.
  const chapters = [await chapterOf(BUDGET, 'One'), await chapterOf(HIRING, 'Two', 20), await chapterOf(TRAVEL, 'Three', 40)];
  // Each statement has one place: what stands in the body isn't told again among the points of its
  // chapter. The lines in which somebody says "I" name the speaker, those with "we" don't.
  // "Lisbon" stays in lower case, as it was given.
  expect(await writeRecap(chapters)).toEqual({
    content_state: 'substantive',
    title: 'Budget, candidate and hotel',
    summary: `The budget for the fair and the agency stays as it is. We offer the job to the first candidate. We meet at the airport and take the flight together.`,
    body: `## Decided

- Speaker 2: I would cut the advertising and keep the money for the fair.
- The budget for the fair and the agency stays as it is.
- We offer the job to the first candidate.
- We meet at the airport and take the flight together.

## Who does what

- Speaker 2: The budget is final and I will send the numbers to the bank.
- Can you write the contract for the developer? Speaker 1: I will write the contract and call the candidate tomorrow.

## Questions and answers

- Is the hotel booked for three nights? Speaker 3: Yes three nights and the flight back is on Sunday.

## Dates and numbers

- How much money is left for the rest of the year? Speaker 3: About ten thousand but the agency sends one more invoice.
- The flight to lisbon leaves at seven in the morning.`,
    chapters: [
      {
        title: 'One',
        points: ['The fair costs money too and the invoice for the stand is high.'],
      },
      {
        title: 'Two',
        points: ['The interview with the other candidate was nice but the salary is too high.'],
      },
      {
        title: 'Three',
        points: ['The taxi from the airport to the hotel takes half an hour.'],
      },
    ],
  });
});

// Each row is a short talk and the one line that is left of it. The seven o'clock train goes
// because a later sentence has "full" and the same time. In the last row "so" is cut off as an
// opening, both texts are then equal, and the earlier one stays, which is why the line names
// Speaker 1.
it.each<[said: readonly string[], line: string]>([
  [['we launch on the first of may', 'okay then we launch on the tenth of may'], '- We launch on the tenth of May.'],
  [['the train at seven costs forty euros', 'sorry the train at seven is full'], '- The train at seven is full.'],
  [
    ['do they need a mobile version', "i don't know yet", "let's leave that open"],
    "- Do they need a mobile version? Speaker 2: I don't know yet. Speaker 3: Let's leave that open.",
  ],
  [
    ['when can your people try the app', "i'm off that friday", 'say monday the twenty second of march'],
    '- When can your people try the app? Speaker 3: Say Monday the twenty second of March.',
  ],
  [['do we need a taxi', 'oh no', "i'm not sure about that"], "- Do we need a taxi? Speaker 3: I'm not sure about that."],
  [
    ['do you like the hall', 'is the landlord paying for the roof', "i don't know yet"],
    "- Is the landlord paying for the roof? Speaker 3: I don't know yet.",
  ],
  [
    ['we take the big tent', 'it rains a lot there', 'okay we rent the hall and there will be no tent'],
    '- We rent the hall and there will be no tent.',
  ],
  [['we take the bus at nine', "that's too early", 'okay then we take the train at ten'], '- We take the train at ten.'],
  [['they offer us the small hall instead', 'no we take the big hall'], '- We take the big hall.'],
  [['i will print the letters at home until then'], '- Speaker 1: I will print the letters at home until then.'],
  [['i will ring the bank tonight and let you know'], '- Speaker 1: I will ring the bank tonight and let you know.'],
  [['we meet at the station at six', 'no wait at seven'], '- We meet at the station at seven.'],
  [['is the hotel booked', 'yes'], '- Is the hotel booked? Speaker 2: Yes.'],
  [
    ['there is a quiet river hotel', 'my sister has a dog', 'okay then we take the hotel'],
    '- There is a quiet river hotel. We take the hotel.',
  ],
  [['i was thinking lasagna for the street party', 'that sounds sensible'], '- Speaker 1: I was thinking lasagna for the street party.'],
  [['i will call the bank tomorrow', 'so i will call the bank tomorrow'], '- Speaker 1: I will call the bank tomorrow.'],
])('makes one line of "%s"', async (said, line) => {
  // `LONG` comes last so that it doesn't shift the speakers of the row. Without it these few words
  // could be too little for a body at all.
  const talk = await chapterOf([...said, LONG]);
  const { body } = await writeRecap([talk]);
  // Takes the lines of all sections together, so a second line anywhere fails the test, even one
  // made of `LONG`.
  expect(body.match(/^- .*/gm)).toEqual([line]);
});

it('takes no day for its title', async () => {
  // "Tenth" is said three times and "cake" twice, so counting words alone would choose the day.
  const talk = await chapterOf([
    'the tenth is good',
    'the tenth suits me',
    'the tenth it is',
    'the cake comes from the bakery',
    'i like the cake',
  ]);
  expect((await writeRecap([talk])).title).toBe('Cake');
});

it('names what a promise only points at, where that is known', async () => {
  const talk = await chapterOf(['the window in the attic sticks again', 'i will fix it on monday', 'that window never shuts', LONG]);
  const { startMs = 0 } = talk.sentences[1] ?? {};
  // The map goes by the start of the sentence that holds the promise. Its text takes the place of
  // "i will fix it on monday", and the recap adds the speaker, the capital and the full stop.
  const { body } = await writeRecap([talk], new Map([[startMs, 'fix the window on Monday']]));
  expect(body).toBe('## Who does what\n\n- Speaker 2: Fix the window on Monday.');
});

/**
 * These 34 words are a single sentence that decides, promises and asks nothing. It has to stand
 * above the next table, which reads it while the file loads; the tests further up read it only
 * when they run.
 */
const LONG =
  'people paint the kitchen and the hall of an old house in spring because the walls of the kitchen are so grey that nobody likes to cook there any more and guests stay away';

// Only the fields that a row names are compared, but an empty list or text there has to be really
// empty. `LONG` becomes the body where nothing else came of the talk, and gives way to a decision
// or a date. "Good morning" is cut off because "the" follows it, a word that can begin a sentence.
it.each<[what: string, texts: readonly string[], recap: Partial<RecapText>]>([
  ['nothing', [], { content_state: 'no_signal', title: '', summary: '', body: '' }],
  [
    'a few words',
    ['yes okay', 'the train to porto leaves at nine'],
    { content_state: 'low_signal', title: 'Train', summary: 'The train to porto leaves at nine.', body: '' },
  ],
  [
    'nothing that says anything by itself',
    Array(20).fill('yes okay that is right'),
    { content_state: 'low_signal', title: '', summary: '', body: '' },
  ],
  [
    'a talk in which nothing was settled',
    [LONG, 'okay then'],
    { title: 'Kitchen', summary: `P${LONG.slice(1)}.`, body: `- P${LONG.slice(1)}.`, chapters: [] },
  ],
  ['somebody who repeats it all', [LONG, LONG, LONG], { body: `- P${LONG.slice(1)}.`, chapters: [] }],
  [
    'why something was decided',
    [LONG, 'the first painter was nice but too slow for us'],
    { body: expect.stringContaining('- The first painter was nice but too slow for us.') },
  ],
  [
    'a date after a greeting, which decides nothing',
    [LONG, 'good morning the fair begins on the tenth of march'],
    { body: '## Dates and numbers\n\n- The fair begins on the tenth of March.' },
  ],
  [
    'a farewell, which decides nothing',
    [LONG, 'we take the grey paint', 'then go and enjoy what is left of the sun'],
    { body: '## Decided\n\n- We take the grey paint.' },
  ],
  [
    "Markdown in the user's own terms",
    [LONG, `${LONG} and then *Nova* comes [soon]`],
    { body: expect.stringContaining('&#42;Nova&#42; comes &#91;soon&#93;') },
  ],
])('writes of %s', async (_, texts, recap) => {
  expect(await writeRecap([await chapterOf(texts)])).toMatchObject(recap);
});

it('tells what was promised in a short talk of which little more was understood', async () => {
  const talk = await chapterOf(['did you read my report', 'i will correct the numbers tonight', LONG]);
  // The certainties are set by hand, and `LONG` gets the lowest, as speech that was misheard. The
  // other two texts have 11 words between them, and the promise has to be enough to make the recap
  // substantive.
  const [question, promise, misheard] = talk.sentences.map((sentence, at) => ({
    ...sentence,
    certainty: [-2000, -6000, -11_000][at] ?? 0,
  }));
  // Taking a list apart may give undefined as far as the types know, and `flatMap` leaves such
  // entries out.
  const recap = await writeRecap([{ ...talk, sentences: [question, promise, misheard].flatMap((each) => each ?? []) }]);
  expect(recap).toMatchObject({
    content_state: 'substantive',
    body: '## Who does what\n\n- Speaker 2: I will correct the numbers tonight.',
  });
});

const long = 'we paint the kitchen and the hall of the old house in spring because the walls of the kitchen are grey';

/**
 * Times are given in minutes. By default the words are `long` twice, enough for a stretch to be
 * kept, while a lone "hello" isn't.
 */
const minutes = (from: number, to: number, words = long.repeat(2)) => ({
  ...{ words, source: 'microphone' as const },
  ...{ startMs: from * 60_000, endMs: to * 60_000 },
});

// A row has the speech, the minute it is now, and the stretches that are done. Speech until minute
// 5 is still open at 14, after nine silent minutes, and done at 15, since exactly ten are enough.
// A pause from 5 to 14 joins both sides, one from 5 to 15 parts them. "Hello" at 16 is more than
// ten minutes from either side, so it stands alone and is then dropped for its few words.
it.each([
  ['while somebody may still go on', [minutes(0, 5)], 14, []],
  ['after ten silent minutes', [minutes(0, 5)], 15, [[0, 5]]],
  ['short pauses', [minutes(0, 5), minutes(14, 20), minutes(21, 22)], 23, []],
  ['a long pause', [minutes(0, 5), minutes(15, 20), minutes(21, 22)], 23, [[0, 5]]],
  [
    'a word in the silence',
    [minutes(0, 5), minutes(16, 16, 'hello'), minutes(30, 40)],
    60,
    [
      [0, 5],
      [30, 40],
    ],
  ],
])('divides a session: %s', (_, speech, now, episodes) => {
  // Turned back into minutes, so that the pairs read like those in the table.
  const found = episodesIn(speech, now * 60_000).map(({ startMs, endMs }) => [startMs / 60_000, endMs / 60_000]);
  expect(found).toEqual(episodes);
});

import { expect, it } from 'vitest';
import { languageReader } from '../language/reader.ts';
import { spokenSentences } from '../language/talk/spoken-sentences.ts';
import type { Session } from '../listening/sessions.ts';
import type { SpokenSentence } from '../recaps/statements.ts';
import { changedDates } from './changed-dates.ts';

/** A Tuesday */
const session = { started_at: Date.UTC(2027, 1, 2, 9) / 1000, time_zone: 'UTC' } as Session;

async function talk(lines: readonly (readonly [speaker: string, text: string])[]): Promise<SpokenSentence[]> {
  const all: SpokenSentence[] = [];
  for (const [at, [speaker, text]] of lines.entries()) {
    const words = text
      .split(' ')
      .map((word, place) => ({ text: word, startMs: at * 9000 + place, endMs: at * 9000 + place + 1, certainty: 0 }));
    all.push(...(await spokenSentences(words, languageReader)).map((said) => ({ ...said, speaker })));
  }
  return all;
}

it.each([
  {
    said: 'what moves from one day to another',
    lines: [
      ['Ann', "The power cut is on Monday. Monday's not happening, they rang yesterday."],
      ['Ben', 'They can do Wednesday. Wednesday the tenth.'],
    ],
    day: '2027-02-10',
  },
  {
    said: 'what somebody had told otherwise',
    lines: [
      ['Ann', 'The pump, is it here?'],
      ['Ben', 'Next Tuesday.'],
      ['Ann', 'Ben, you told me the fourth.'],
    ],
    day: '2027-02-09',
  },
  {
    said: 'no day that is only agreed on',
    lines: [
      ['Ann', 'Can you do Thursday?'],
      ['Ben', 'Yes. And I send you the list on Friday.'],
    ],
  },
] as const)('tells $said', async ({ lines, day }) => {
  const found = changedDates(await talk(lines), session);
  expect(found.map((changed) => new Date(changed.day * 1000).toISOString().slice(0, 10))).toEqual(day ? [day] : []);
});

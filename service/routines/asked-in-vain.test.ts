import { expect, it } from 'vitest';
import { plainWords } from '../../common/plain-words.ts';
import { askedInVain } from './asked-in-vain.ts';

/** Each line is another speaker's than the one before; the first one asks. */
const talk = (...lines: readonly string[]) =>
  lines.map((written, place) => ({
    ...{ words: plainWords(written).toLowerCase(), written, startMs: place * 2000, endMs: place * 2000 + 1900, certainty: -1 },
    ...{ end: written.endsWith('?') ? ('?' as const) : ('.' as const), things: place === 0 ? ['thing'] : [] },
    ...{ source: 'microphone' as const, speaker: (place % 2) + 1 },
  }));

it.each([
  ['Who has the key to the gate?', 'Which gate?', 'The one with the chain.', 'Not me.'],
  ['Who’s doing the sign over the door?', 'Not me, I thought you had somebody.'],
  ['Who pays for the second column?', 'Not the council.'],
  ['And who’s doing the page for visitors?', 'Oh, the lady last year.', 'She was nice in the end.'],
])('leaves “%s” open: %s', (...lines) => {
  expect(askedInVain(talk(...lines))).toEqual([lines[0]]);
});

it.each([
  ['Who has the key to the gate?', 'I’ve got it.'],
  ['Who can sign the certificate?', 'Ken can.'],
  ['Who tells the police about the lorry?', 'The haulier does that.'],
  ['Who’s in the office next week?', 'Me, till Wednesday.'],
  ['Who are you playing on Saturday?', 'Don’t ask.'],
  ['Who has the key to the gate?'],
])('takes “%s” for answered, or for no such question: %s', (...lines) => {
  expect(askedInVain(talk(...lines))).toEqual([]);
});

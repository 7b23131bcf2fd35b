import { MONTHS, WEEKDAYS } from './date-words.ts';
import type { ReadWord } from './reader.ts';

/** What people talk about: the nouns of their sentences, each with the word before it that tells which one is meant. */

/** Nouns that stand in sentences about anything: times, measures, and those for all things and persons. */
const VAGUE = new Set(
  `time today tomorrow yesterday tonight day week weekend month year morning noon afternoon evening night hour minute second moment half
  ${[...MONTHS, ...WEEKDAYS].join(' ')}
  euro dollar pound cent percent kilometer meter mile hundred thousand million dozen pair number
  thing something anything everything nothing one way lot bit kind sort part end begin start side place people person man woman guy everybody somebody
  question answer idea reason case point example sense matter fact thank thanks sorry bye hello hi hey okay yeah um uh hmm hm mm right well
  look front care chance luck fun joke rest use need try talk work start stop next last first call meeting`.split(/\s+/),
);
/** They don't tell which one of several things is meant. */
const VAGUE_BEFORE = new Set(
  `good great nice fine bad sure right big little own other another same last next first second third whole more most much many few less least only
  such real really different able free open late early long short best better worst worse enough possible`.split(/\s+/),
);
const ORDINAL = /(?:[ie]th|rst|teenth)$/;
const SHORTEST = 3;

const isNoun = ({ kind }: ReadWord) => kind === 'NOUN' || kind === 'PROPN';

const isThing = (word: ReadWord) =>
  isNoun(word) &&
  word.text.length >= SHORTEST &&
  !/['’\d]/.test(word.text) &&
  !VAGUE.has(word.base.toLowerCase()) &&
  // At the beginning of "Good morning", its capital makes it a name.
  !VAGUE_BEFORE.has(word.text.toLowerCase()) &&
  !ORDINAL.test(word.text);

const isTelling = (word: ReadWord | undefined): word is ReadWord =>
  word !== undefined && (isThing(word) || (word.kind === 'ADJ' && !VAGUE_BEFORE.has(word.text) && !ORDINAL.test(word.text)));

/** In the order in which they are named, each with one word before it at most. */
export const thingsIn = (read: readonly ReadWord[]): string[] =>
  read.flatMap((word, at) => {
    const next = read[at + 1];
    // "page" is the thing in "payment page".
    const before = read[at - 1];
    // "No problem" is no problem.
    if (!isThing(word) || (next && isThing(next)) || before?.text === 'no') return [];
    return [isTelling(before) ? `${before.text} ${word.text}` : word.text];
  });

/** What a sentence is about that names no thing: "meeting" in "The meeting is on Friday". */
export const firstNounIn = (read: readonly ReadWord[]): string[] =>
  read
    .filter((word) => isNoun(word) && word.text.length >= SHORTEST)
    .slice(0, 1)
    .map(({ text }) => text);

import { plainWords } from '../../common/plain-words.ts';
import { understood } from '../language/talk/spoken-sentences.ts';
import { withoutFigures } from '../recaps/figures.ts';
import { type SpokenSentence, type Statement, statementsIn } from '../recaps/statements.ts';
import { beginningOf, tellingWords } from '../timeline/topics.ts';
import { differing, type Mark, marksIn, thingOfDate } from './marks.ts';

/** What of a session can be compared with others: the matters that it names, and the days, months and numbers that it gives for them. */

/** A thing that takes two telling words to name: "printing company". */
export interface Named {
  /** Their beginnings: the same in all their forms. */
  readonly subject: string;
  /** The words as they were said. */
  readonly name: string;
  /** What was said of it that tells most. */
  readonly text: string;
}

/** What a sentence gives a day, a month or a number for. */
export interface Measured {
  /** What it is about. */
  readonly stems: readonly string[];
  /** The beginning of the thing whose day it names: a single word is enough to know that one again. */
  readonly dated: string;
  readonly marks: readonly Mark[];
}

/** Something that was said with a mark. */
export interface Marked extends Measured {
  readonly text: string;
  readonly things: readonly string[];
}

export interface SessionReading {
  readonly named: readonly Named[];
  readonly marked: readonly Marked[];
}

const FEWEST_STEMS = 2;

/** Whether two texts are about the same matter. */
export function isSameMatter(one: readonly string[], other: readonly string[]): boolean {
  const shared = one.filter((stem) => other.includes(stem)).length;
  const fewest = Math.min(FEWEST_STEMS, Math.max(one.length, other.length));
  return shared > 0 && shared >= fewest && shared * 2 >= one.length && shared * 2 >= other.length;
}

/** The beginnings of the words that tell what a text is about. */
export const stemsOf = (text: string): string[] => [...new Set(tellingWords(withoutFigures(text)).map(beginningOf))];

const namedIn = ({ things, text }: Statement): Named[] =>
  things.flatMap((name) => {
    const words = tellingWords(name);
    return words.length === 2 ? { subject: words.map(beginningOf).join(' '), name, text } : [];
  });

/** "About ten thousand, but the agency sends another invoice" begins with the answer to something else. */
function withoutReply(text: string): string {
  const [first = '', ...rest] = text.split(/\bbut\b/);
  return rest.length > 0 && stemsOf(plainWords(first)).length === 0 ? rest.join('but') : text;
}

/** `text` is a sentence that asks nothing. */
export function measuredIn(text: string, stems: readonly string[] = stemsOf(plainWords(text))): Measured {
  const dated = thingOfDate(plainWords(text));
  if (stems.length >= FEWEST_STEMS) return { stems, dated, marks: marksIn(withoutReply(text)) };
  return { stems, dated, marks: dated ? marksIn(text).filter(({ kind }) => kind === 'date') : [] };
}

/** Whether one of two sentences gives another day or number for the matter of the other one. */
export function isChange(before: Measured, after: Measured): boolean {
  const isOneThing = after.dated !== '' && after.dated === before.dated && Math.min(before.stems.length, after.stems.length) === 1;
  return (isOneThing || isSameMatter(before.stems, after.stems)) && differing(before.marks, after.marks).length > 0;
}

/** `sentences` are all of a session, in their order. */
export async function readSession(sentences: readonly SpokenSentence[]): Promise<SessionReading> {
  const statements = await statementsIn(understood(sentences));
  // What says most of it comes first.
  const ranked = statements.toSorted((one, other) => other.stems.size - one.stems.size);
  const named = ranked.flatMap(namedIn);
  const marked = statements.flatMap(({ text, stems, things, isQuestion }) => {
    const measured = measuredIn(text, [...stems]);
    return !isQuestion && measured.marks.length > 0 ? { text, things, ...measured } : [];
  });
  return { named: named.filter(({ subject }, at) => named.findIndex((other) => other.subject === subject) === at), marked };
}

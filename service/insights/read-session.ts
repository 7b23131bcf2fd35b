import { anyOf, MONTH, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { understood } from '../language/talk/spoken-sentences.ts';
import { figuresIn, withoutFigures } from '../recaps/figures.ts';
import { type SpokenSentence, type Statement, statementsIn } from '../recaps/statements.ts';
import { beginningOf, tellingWords } from '../timeline/topics.ts';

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

/** A day, a month or a number. */
export interface Mark {
  /** Only marks of one kind can be compared: "count rooms". */
  readonly kind: string;
  readonly value: string;
  /** With what it counts or measures. */
  readonly said: string;
}

/** Something that was said with a mark. */
export interface Marked {
  readonly text: string;
  /** What it is about. */
  readonly stems: readonly string[];
  readonly things: readonly string[];
  readonly marks: readonly Mark[];
}

export interface SessionReading {
  readonly named: readonly Named[];
  readonly marked: readonly Marked[];
}

const FEWEST_STEMS = 2;
const DAY = new RegExp(`\\b(?:the )?(${anyOf(ORDINALS)}) of (${MONTH})\\b`, 'gu');
const NAMED_DAY = new RegExp(`\\b(?:${anyOf(WEEKDAYS)}|(?<=\\b(?:in|until|since|by) )${MONTH})\\b`, 'gu');

export function marksIn(text: string): Mark[] {
  const spoken = text.toLowerCase();
  const days = [...spoken.matchAll(DAY)].map(([said, day, month]) => ({ kind: 'date', value: `${day} ${month}`, said }));
  const named = [...spoken.replace(DAY, ' ').matchAll(NAMED_DAY)].map(([said]) => {
    return { kind: WEEKDAYS.includes(said) ? 'weekday' : 'month', value: said, said };
  });
  const figures = figuresIn(spoken.replace(DAY, ' ')).map(({ kind, value, said }) => {
    const counted = kind === 'count' ? ` ${beginningOf(said.slice(said.lastIndexOf(' ') + 1))}` : '';
    return { kind: kind + counted, value, said };
  });
  return [...days, ...named, ...figures];
}

/** Whether two texts are about the same matter. */
export function isSameMatter(one: readonly string[], other: readonly string[]): boolean {
  const shared = one.filter((stem) => other.includes(stem)).length;
  return shared >= FEWEST_STEMS && shared * 2 >= one.length && shared * 2 >= other.length;
}

/** The beginnings of the words that tell what a text is about. */
export const stemsOf = (text: string): string[] => [...new Set(tellingWords(withoutFigures(text)).map(beginningOf))];

const namedIn = ({ things, text }: Statement): Named[] =>
  things.flatMap((name) => {
    const words = tellingWords(name);
    return words.length === 2 ? { subject: words.map(beginningOf).join(' '), name, text } : [];
  });

/** "About ten thousand, but the agency sends another invoice" begins with the answer to something else. */
function withoutReply(words: string): string {
  const [first = '', ...rest] = words.split(/\bbut\b/);
  return rest.length > 0 && stemsOf(first).length === 0 ? rest.join('but') : words;
}

/** `sentences` are all of a session, in their order. */
export async function readSession(sentences: readonly SpokenSentence[]): Promise<SessionReading> {
  const statements = await statementsIn(understood(sentences));
  // What says most of it comes first.
  const ranked = statements.toSorted((one, other) => other.stems.size - one.stems.size);
  const named = ranked.flatMap(namedIn);
  const marked = statements.flatMap(({ words, text, stems, things, isQuestion }) => {
    const marks = isQuestion || stems.size < FEWEST_STEMS ? [] : marksIn(withoutReply(words));
    return marks.length > 0 ? { text, stems: [...stems], things, marks } : [];
  });
  return { named: named.filter(({ subject }, at) => named.findIndex((other) => other.subject === subject) === at), marked };
}

import { readMoment, readShift } from '../../language/moments.ts';
import type { ReadWord } from '../../language/reader.ts';
import { languageReader } from '../../language/reader.ts';
import { type Example, type Learning, learn } from '../../language/regression.ts';
import { learnSequences } from '../../language/sequences.ts';
import { asMeant } from '../../language/typing.ts';
import { DAY_SECONDS } from '../../language/wall-clock.ts';
import type { Learnt } from './learnt.ts';
import { featuresOfEach, meantIn } from './meant-todos.ts';
import { timesIn } from './new-time.ts';
import { NEW, placesIn, stepsOf } from './new-wording.ts';
import { featuresOf, SAID_KINDS, type SaidKind } from './read-said.ts';

/** Learns from what many people said what becomes of the to-dos on their lists. */

export interface MarkedSaying {
  readonly text: string;
  readonly kind: SaidKind;
  /** The to-dos that it is about. */
  readonly about: readonly string[];
  /** It has nothing to do with any list. */
  readonly isOther?: boolean;
  /** The text with its new time in "< >" and its new wording in "[ ]", where these are known. */
  readonly marked?: string;
  /** Or when the to-do is due afterwards, and when that was said. */
  readonly due?: { readonly at: number; readonly now: number; readonly hasClock: boolean };
}

/** Somebody's list, and what they said with it. */
export interface SaidLife {
  readonly todos: readonly string[];
  readonly sayings: readonly MarkedSaying[];
}

const LEARNING: Learning = { fewestTimes: 3, rounds: 30, decay: 0.0005, batch: 200, step: 0.1 };
const DEEDS: Learning = { ...LEARNING, fewestTimes: 5, rounds: 15 };
const TIMES: Learning = { ...LEARNING, fewestTimes: 2, decay: 0.002, batch: 100 };
const WORDINGS: Learning = { ...LEARNING, fewestTimes: 2, rounds: 15, decay: 0.002, batch: 20 };

/** Whether a time among others is that of the new deadline, which may be told in two parts. */
function isOf({ at, now, hasClock }: NonNullable<MarkedSaying['due']>, time: string): boolean {
  const shifted = readShift(time, at, 'UTC') !== undefined;
  const when = shifted ? undefined : readMoment(/^\d/.test(time) ? `at ${time}` : time, now, 'UTC');
  if (!when) return shifted;
  const isDay = Math.floor(when.at / DAY_SECONDS) === Math.floor(at / DAY_SECONDS);
  return (!when.hasDay || isDay) && (when.hasClock ? hasClock && (when.at - at) % (DAY_SECONDS / 2) === 0 : isDay);
}

const MARKS = /[[\]<>{}]/g;
const SPAN = /\[[^\]]*\]|<[^<>]*>/g;

/** A text as it is meant, and where its marked part stands. */
async function readMarked({ text, marked = text }: MarkedSaying) {
  const [mended, whole] = await Promise.all([marked, text].map((each) => asMeant(each, languageReader)));
  // What is mended across a mark can't be told apart any more.
  const own = mended?.replace(MARKS, '') === whole ? (mended ?? '') : marked;
  const spans = [...own.matchAll(SPAN)].map(({ 0: { length }, index }) => {
    const start = own.slice(0, index).replace(MARKS, '').length;
    return { start, end: start + length - 2 };
  });
  const plain = own.replace(MARKS, '');
  const [read = []] = await languageReader.read([plain]);
  const isMarked = (place: { start: number; end: number }) => spans.some(({ start, end }) => place.start < end && place.end > start);
  return { text: plain, read, isMarked };
}

const VERBS = ['Buy', 'Call', 'Repair', 'Order', 'Write to', 'Bring', 'Clean', 'Ask'];

/**
 * Who only tells of their life, or asks for something else, changes no to-do that happens to be about the same thing: "The landlord has
 * a new dog", with "Write to the landlord" on the list.
 */
function alikeTodo(read: readonly ReadWord[], at: number): string | undefined {
  const things = [...new Set(read.filter(({ kind }) => kind === 'NOUN').map(({ text }) => text))];
  const thing = things[at % things.length];
  return thing && `${VERBS[at % VERBS.length]} the ${thing}`;
}

export async function learnSaid(lives: readonly SaidLife[]): Promise<Learnt> {
  const sayings = lives.flatMap(({ todos, sayings: own }) => own.map((saying) => ({ ...saying, todos })));
  const texts = await Promise.all(sayings.map(({ text }) => asMeant(text, languageReader)));
  const read = await languageReader.read(texts);
  const pairs = sayings.flatMap(({ about, todos }, at) =>
    about.length === 0
      ? []
      : featuresOfEach(texts[at] ?? '', todos).map(({ content, features }) => ({ kind: about.includes(content) ? 1 : 0, features })),
  );
  const meant = learn(pairs, 2, LEARNING);
  const deeds = sayings.flatMap(({ kind, todos, isOther }, at): Example[] => {
    const text = texts[at] ?? '';
    const words = read[at] ?? [];
    const alike = isOther ? alikeTodo(words, at) : undefined;
    const lists = alike ? [todos, [...todos, alike]] : [todos];
    return lists.flatMap((list) => {
      const named = meantIn(text, list, { meant });
      return named.length === 0 ? [] : { kind: SAID_KINDS.indexOf(kind), features: featuresOf(text, named, words) };
    });
  });
  const times: Example[] = [];
  const wordings: { steps: ReturnType<typeof stepsOf>; parts: number[] }[] = [];
  for (const saying of sayings.filter(({ marked, due }) => due || (marked && /[[<]/.test(marked)))) {
    const { text, read: words, isMarked } = await readMarked(saying);
    const { due } = saying;
    const content = saying.about.join(' ');
    if (saying.kind === 'change')
      times.push(
        ...timesIn(text, content, words).map(({ unit, features }) => ({
          kind: (due ? isOf(due, unit.plain ?? unit.text) : isMarked(unit)) ? 1 : 0,
          features,
        })),
      );
    if (saying.kind === 'reword')
      wordings.push({ steps: stepsOf(text, content, words), parts: placesIn(text).map((place) => (isMarked(place) ? NEW : 0)) });
  }
  return {
    meant,
    deed: learn(deeds, SAID_KINDS.length, DEEDS),
    time: learn(times, 2, TIMES),
    wording: learnSequences(wordings, 2, WORDINGS),
  };
}

import { createHash } from 'node:crypto';
import { languageReader } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { learnSequences } from '../../language/sequences.ts';
import { asMeant } from '../../language/typing.ts';
import { PARTS, type Part, stepsOf } from './parts.ts';
import { TOKEN, type Unit, unitsOf } from './units.ts';

/**
 * Learns from orders in which "[the name]", "<the time>" and "{a time of which only the day counts}" are marked, and "//" stands before
 * each further to-do.
 */

/** Each mark, and the part of what stands behind it. */
const MARKS: ReadonlyMap<string, Part> = new Map([
  ['[', 'name'],
  ['<', 'time'],
  ['{', 'day'],
  [']', 'beside'],
  ['>', 'beside'],
  ['}', 'beside'],
]);

export interface Marked {
  readonly text: string;
  /** The part of each of its letters. */
  readonly parts: readonly Part[];
}

/** The plain text, and what its letters are. */
export function readMarks(line: string): Marked {
  const letters: string[] = [];
  const parts: Part[] = [];
  let part: Part = 'beside';
  let isNext = false;
  for (const letter of line.replace(/ ?\/\/(?= )/g, BORDER)) {
    const begun = MARKS.get(letter);
    if (begun) part = begun;
    else if (letter === BORDER) {
      // "Buy stamps, // and call Ben", "buy stamps // and call Ben"
      isNext = /[\p{L}\p{N}]/u.test(letters.at(-1) ?? '');
      if (!isNext) parts[parts.length - 1] = 'next';
    } else if (letter !== ' ' || letters.at(-1) !== ' ') {
      letters.push(letter);
      // What the places of units count.
      for (let at = 0; at < letter.length; at++) parts.push(isNext && letter !== ' ' ? 'next' : part);
      isNext &&= letter === ' ';
    }
  }
  return { text: letters.join(''), parts };
}
/** Stands for "//" while the marks are read. */
const BORDER = '\uFFFC';

/** The places of the words that two texts share, in their order. */
function sharedWords(one: readonly string[], other: readonly string[]): [number, number][] {
  const lengths = Array.from({ length: one.length + 1 }, () => new Uint16Array(other.length + 1));
  const left = (at: number, to: number) => lengths[at]?.[to] ?? 0;
  for (let at = one.length - 1; at >= 0; at--) {
    for (let to = other.length - 1; to >= 0; to--) {
      const row = lengths[at];
      if (row) row[to] = one[at] === other[to] ? left(at + 1, to + 1) + 1 : Math.max(left(at + 1, to), left(at, to + 1));
    }
  }
  const shared: [number, number][] = [];
  for (let at = 0, to = 0; left(at, to) > 0; ) {
    if (one[at] === other[to]) shared.push([at++, to++]);
    else if (left(at + 1, to) >= left(at, to + 1)) at++;
    else to++;
  }
  return shared;
}

const partOf = (parts: readonly Part[], start: number, end: number): Part =>
  parts.slice(start, end).includes('next') ? 'next' : (parts[start] ?? 'beside');

/** The marks of a text as it is read, where slips are mended: each word has the part of the one that it stands for. */
function carried({ text, parts }: Marked, meant: string): Marked {
  if (meant === text) return { text, parts };
  const [own, other] = [text, meant].map((each) => [...each.matchAll(TOKEN)].map(({ 0: word, index }) => ({ word, index })));
  if (!own || !other) return { text, parts };
  const ownParts = own.map(({ word, index }) => partOf(parts, index, index + word.length));
  const words = (tokens: typeof own) => tokens.map(({ word }) => word.toLowerCase());
  const found = new Array<Part>(meant.length).fill('beside');
  let [last, lastOther] = [-1, -1];
  for (const [at, to] of [...sharedWords(words(own), words(other)), [own.length, other.length] as const]) {
    const between = ownParts.slice(last + 1, at);
    for (let place = lastOther + 1; place <= Math.min(to, other.length - 1); place++) {
      const part =
        place === to
          ? ownParts[at]
          : (between[Math.min(place - lastOther - 1, between.length - 1)] ?? (ownParts[last] === ownParts[at] ? ownParts[at] : 'beside'));
      const { word = '', index = 0 } = other[place] ?? {};
      found.fill(part ?? 'beside', index, index + word.length);
    }
    [last, lastOther] = [at, to];
  }
  return { text: meant, parts: found };
}

/** The part of each unit. Where a further to-do begins, the sign or the word between both is marked. */
export function partsOfUnits(units: readonly Unit[], parts: readonly Part[]): Part[] {
  return units.map(({ start, end }) => partOf(parts, start, end));
}

const LEARNING = { fewestTimes: 4, rounds: 15, decay: 0.002, batch: 50, step: 0.1 };
/** What says less decides nothing. In hundredths. */
const LEAST = 5;

/** Stands among the weights, and tells from which orders they were learned: to learn them again takes half a minute. */
export const markOf = (lines: readonly string[]): string =>
  `learned from ${createHash('sha256').update(lines.join('\n')).digest('hex').slice(0, 16)}`;

/** The marked orders as they are read later on. */
export const asRead = (lines: readonly string[]): Promise<Marked[]> =>
  Promise.all(
    lines.map(async (line) => {
      const marked = readMarks(line);
      return carried(marked, await asMeant(marked.text, languageReader));
    }),
  );

export async function learnNewTodos(lines: readonly string[]): Promise<Weights> {
  const marked = await asRead(lines);
  const read = await languageReader.read(marked.map(({ text }) => text));
  const examples = marked.flatMap(({ text, parts }, at) => {
    const units = unitsOf(text, read[at] ?? []);
    const steps = stepsOf(units);
    const own = partsOfUnits(units, parts).map((part) => PARTS.indexOf(part));
    // What has two clocks, say, has no way through.
    const end = own.reduce<string | undefined>((known, part, place) => known && steps.next(place, known, part), steps.start);
    return end && steps.isWhole(end) ? { steps, parts: own } : [];
  });
  const weights = Object.entries(learnSequences(examples, PARTS.length, LEARNING));
  const strong = weights.filter(([, speaksFor]) => speaksFor.some((weight) => Math.abs(weight) >= LEAST));
  return { [markOf(lines)]: PARTS.map(() => 0), ...Object.fromEntries(strong) };
}

import { createHash } from 'node:crypto';
import { languageReader } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { learnSequences } from '../../language/sequences.ts';
import { PARTS, type Part, stepsOf } from './parts.ts';
import { unitsOf } from './units.ts';

/** Learns from orders in which "[the name]", "<the time>" and "{a time of which only the day counts}" are marked. */

/** Each mark, and the part of what stands behind it. */
const MARKS: ReadonlyMap<string, Part> = new Map([
  ['[', 'name'],
  ['<', 'time'],
  ['{', 'day'],
  [']', 'beside'],
  ['>', 'beside'],
  ['}', 'beside'],
]);

/** The plain text, and the part of each of its letters. */
export function readMarks(line: string): { readonly text: string; readonly parts: readonly Part[] } {
  const letters: string[] = [];
  const parts: Part[] = [];
  let part: Part = 'beside';
  for (const letter of line) {
    const begun = MARKS.get(letter);
    if (begun) part = begun;
    else {
      letters.push(letter);
      // What the places of units count.
      for (let at = 0; at < letter.length; at++) parts.push(part);
    }
  }
  return { text: letters.join(''), parts };
}

const LEARNING = { fewestTimes: 4, rounds: 15, decay: 0.002, batch: 50, step: 0.1 };
/** What says less decides nothing. In hundredths. */
const LEAST = 5;

/** Stands among the weights, and tells from which orders they were learned: to learn them again takes half a minute. */
export const markOf = (lines: readonly string[]): string =>
  `learned from ${createHash('sha256').update(lines.join('\n')).digest('hex').slice(0, 16)}`;

export async function learnNewTodos(lines: readonly string[]): Promise<Weights> {
  const marked = lines.map(readMarks);
  const read = await languageReader.read(marked.map(({ text }) => text));
  const examples = marked.map(({ text, parts }, at) => {
    const units = unitsOf(text, read[at] ?? []);
    return { steps: stepsOf(units), parts: units.map(({ start }) => PARTS.indexOf(parts[start] ?? 'beside')) };
  });
  const weights = Object.entries(learnSequences(examples, PARTS.length, LEARNING));
  const strong = weights.filter(([, speaksFor]) => speaksFor.some((weight) => Math.abs(weight) >= LEAST));
  return { [markOf(lines)]: PARTS.map(() => 0), ...Object.fromEntries(strong) };
}

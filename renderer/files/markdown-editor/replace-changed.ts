import { commonLines, sameEnds } from '../../../common/common-lines.ts';

export const LINES = /(?<=\n)/;
export const WORDS = /(?<=\s)(?=\S)|(?<=\S)(?=\s)/;

/**
 * What becomes of a source whose text was changed. `before` and `after` are the text as the editor writes it, in which signs,
 * blanks and lines can differ from the source. Only what differs between the two is replaced, as far as the seams allow.
 */
export function replaceChanged(source: string, before: string, after: string, seams: readonly RegExp[]): string {
  // The editor writes no blanks around a block.
  const text = source.trim();
  return source.replace(text, () => replacePieces(text, before, after, seams));
}

function replacePieces(source: string, before: string, after: string, [seam, ...finer]: readonly RegExp[]): string {
  if (!seam) return replaceLetters(source, before, after) ?? after;
  const [written, old, now] = [source.split(seam), before.split(seam), after.split(seam)];
  const [start, end] = sameEnds(old, now);
  const pairs = counterparts(written, old);
  const [i, j] = pairs.findLast(([, at]) => at < start) ?? [-1, -1];
  const [nextI, nextJ] = pairs.find(([, at]) => at >= old.length - end) ?? [written.length, old.length];
  const changed = replacePieces(
    written.slice(i + 1, nextI).join(''),
    old.slice(j + 1, nextJ).join(''),
    now.slice(j + 1, now.length - old.length + nextJ).join(''),
    finer,
  );
  return written.slice(0, i + 1).join('') + changed + written.slice(nextI).join('');
}

/** To compare all words of a long text would take too long. */
const MOST_COMPARED = 2000;

/** Which pieces of a source are which of its text, as the editor writes that. */
function counterparts(written: readonly string[], old: readonly string[]): (readonly [number, number])[] {
  if (written.length === old.length) return old.map((_, at) => [at, at]);
  return Math.max(written.length, old.length) > MOST_COMPARED ? [] : commonLines(written, old);
}

/** The editor puts backslashes before signs that could mean something, which most of them don't. */
function replaceLetters(source: string, before: string, after: string): string | undefined {
  const places: number[] = [];
  let at = 0;
  for (let index = 0; index < before.length; index++) {
    places.push(at);
    if (source[at] === before[index]) at++;
    else if (before[index] !== '\\') return undefined;
  }
  places.push(at);
  if (at < source.length) return undefined;
  const [start, end] = sameEnds(before, after);
  return source.slice(0, places[start]) + after.slice(start, after.length - end) + source.slice(places.at(-1 - end));
}

/** A PDF says where on the page letters stand, and nothing of paragraphs: these are told by the gaps, as people do. */

/** A piece of a line. */
export interface PdfText {
  readonly str: string;
  readonly width: number;
  readonly height: number;
  /** The last two numbers say where it begins, from the left and from below. */
  readonly transform: readonly number[];
  readonly hasEOL: boolean;
}

interface Line {
  readonly text: string;
  readonly left: number;
  readonly right: number;
  readonly bottom: number;
  readonly height: number;
}

/** Between the lines of a paragraph is less room than between two. */
const WIDEST_GAP = 1.7;
/** Larger letters make a heading. */
const HEADING_SIZE = 1.15;
const LONGEST_HEADING = 150;
const LIST_ITEM = /^(?:[•▪●◦‣·–*-]|\(?\d{1,3}[.)]|\(?[a-z]\))\s/;
/** The dots that lead to a page number. */
const LEADERS = /(?:\s*\.){4,}\s*/g;

function lineOf(items: readonly PdfText[]): Line | undefined {
  const text = items
    .map(({ str }) => str)
    .join('')
    .replace(LEADERS, ' … ')
    .replace(/\s+/g, ' ')
    .trim();
  const written = items.filter(({ str }) => str.trim());
  if (!text || written.length === 0) return undefined;
  const lefts = written.map(({ transform }) => transform[4] ?? 0);
  return {
    text,
    left: Math.min(...lefts),
    right: Math.max(...written.map(({ width }, index) => (lefts[index] ?? 0) + width)),
    bottom: written[0]?.transform[5] ?? 0,
    height: Math.max(...written.map(({ height }) => height)),
  };
}

function linesOf(items: readonly PdfText[]): Line[] {
  const lines: Line[] = [];
  let start = 0;
  items.forEach(({ hasEOL }, index) => {
    if (!hasEOL && index < items.length - 1) return;
    lines.push(...[lineOf(items.slice(start, index + 1)) ?? []].flat());
    start = index + 1;
  });
  return lines;
}

/** The height of most letters. */
function usualHeight(lines: readonly Line[]): number {
  const letters = new Map<number, number>();
  for (const { height, text } of lines) letters.set(Math.round(height), (letters.get(Math.round(height)) ?? 0) + text.length);
  return [...letters].reduce((most, each) => (each[1] > most[1] ? each : most), [0, 0])[0];
}

/** Whether a line only ends because its column does: the next word had no room there. */
function goesOn(line: Line, next: Line, columnRight: number): boolean {
  const gap = line.bottom - next.bottom;
  if (gap <= 0 || gap > WIDEST_GAP * Math.max(line.height, next.height)) return false;
  if (Math.abs(line.height - next.height) > 0.1 * line.height && gap > 1.4 * line.height) return false;
  if (LIST_ITEM.test(next.text) || /… \d+$/.test(line.text)) return false;
  const [word = ''] = next.text.split(' ');
  const wordWidth = ((next.right - next.left) * (word.length + 1)) / next.text.length;
  return line.right + wordWidth > columnRight;
}

/** "exam-" and "ple" are one word. */
const join = (text: string, next: string): string =>
  /\p{L}-$/u.test(text) && /^\p{Ll}/u.test(next) ? text.slice(0, -1) + next : `${text} ${next}`;

/** The paragraphs of a page. Headings begin as those of Markdown. */
export function paragraphsOf(items: readonly PdfText[]): string[] {
  const lines = linesOf(items);
  const usual = usualHeight(lines);
  const paragraphs: string[] = [];
  lines.forEach((line, index) => {
    const before = lines[index - 1];
    const columnRight = Math.max(line.right, before?.right ?? 0, lines[index - 2]?.right ?? 0);
    const last = paragraphs.length - 1;
    if (before && goesOn(before, line, columnRight)) paragraphs[last] = join(paragraphs[last] ?? '', line.text);
    else paragraphs.push(`${line.height > HEADING_SIZE * usual ? '## ' : ''}${line.text}`);
  });
  return paragraphs.map((text) => (text.length > LONGEST_HEADING ? text.replace(/^## /, '') : text));
}

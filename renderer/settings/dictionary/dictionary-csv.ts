import { termToCsv } from '../../../common/dictionary-term.ts';
import type { DictionaryEntry } from '../../../common/server/api/dictionary.ts';

function toCell(term: string): string {
  const text = termToCsv(term);
  return /[",]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

const HEADING = 'term\r\n';

/** One column with its heading, as the import takes it. */
export const dictionaryCsvFromItems = (items: readonly Pick<DictionaryEntry, 'term'>[]): string =>
  HEADING + items.map(({ term }) => `${toCell(term)}\r\n`).join('');

/** How many rows the service takes at once. */
const PART_ROWS = 1000;
/** Line breaks in quotes end no row. */
const ROW = /(?:"[^"]*")*[^\r\n]*(?:\r\n?|\n|$)/g;

/** A file in parts that the service takes. Its bytes stay as they are: what is wrong with them, the service tells. */
export async function dictionaryCsvParts(file: File): Promise<Blob[]> {
  // Each byte is one character, so that places in the text are places in the file.
  const text = new TextDecoder('latin1').decode(await file.arrayBuffer());
  const starts = [...text.matchAll(ROW)].map(({ index }) => index).filter((start, row) => row % PART_ROWS === 0 && start < text.length);
  if (starts.length < 2) return [file];
  const parts = starts.map((start, part) => file.slice(start, starts[part + 1]));
  // With a heading, no term at the beginning of a part is taken for one.
  return parts.map((part, place) => (place === 0 ? part : new Blob([HEADING, part])));
}

/** With the day as it is where the user is. */
export function dictionaryCsvFileName(now = new Date()): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0'));
  return `Zelu-dictionary-${day.join('-')}.csv`;
}

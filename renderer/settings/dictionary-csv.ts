import { termToCsv } from '../../common/dictionary-term.ts';
import type { DictionaryEntry } from '../../common/server/api/dictionary.ts';

function toCell(term: string): string {
  const text = termToCsv(term);
  return /[",]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** One column with its heading, as the import takes it. */
export const dictionaryCsvFromItems = (items: readonly Pick<DictionaryEntry, 'term'>[]): string =>
  ['term', ...items.map(({ term }) => toCell(term))].map((cell) => `${cell}\r\n`).join('');

/** With the day as it is where the user is. */
export function dictionaryCsvFileName(now = new Date()): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0'));
  return `Zelu-dictionary-${day.join('-')}.csv`;
}

import { termFromCsv } from '../../common/dictionary-term.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import { ApiFailure } from '../http.ts';
import { shorten } from '../language/wording.ts';

const MAX_BYTES = 1024 * 1024;

/** One cell with the end of its row. In quotes it may hold commas, line breaks, and quotes written twice. */
const ROW = /(?:"((?:[^"]|"")*)"|([^",\r\n][^,\r\n]*)?)(?:\r\n|[\r\n]|$)/y;

const refuse = (message: string) => new ApiFailure(ERROR_INVALID_FIELD, message);

const SHOWN_CHARS = 30;

/** Names a row to its writer. Its number would mislead: long files come in parts. */
const beginningOf = (text: string) => shorten(text.split(/[\r\n]/, 1)[0] ?? '', SHOWN_CHARS);

/** The cells of a CSV file with one column, without the heading "term". */
export function readTerms(csv: Uint8Array): string[] {
  if (csv.length > MAX_BYTES) throw refuse('The file must be 1 MB or smaller.');
  const text = decode(csv);
  const cells: string[] = [];
  for (ROW.lastIndex = 0; ROW.lastIndex < text.length; ) {
    const start = ROW.lastIndex;
    const match = ROW.exec(text);
    if (!match) throw refuse(`A row has more than one column, or a quotation mark too many: “${beginningOf(text.slice(start))}”`);
    cells.push(termFromCsv(match[1]?.replaceAll('""', '"') ?? match[2] ?? ''));
  }
  return cells[0]?.trim() === 'term' ? cells.slice(1) : cells;
}

/** A byte-order mark is no part of the text. */
function decode(csv: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(csv);
  } catch {
    throw refuse('The file must be text in UTF-8.');
  }
}

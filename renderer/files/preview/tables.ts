import { read, utils, type WorkBook, type WorkSheet } from '@e965/xlsx';
import type { TableSheet } from './media-content.ts';

/** Reads tables: workbooks, and texts with a row on each line. Large ones take seconds, so a worker does it. */

export const TABLE_MAX_SHEETS = 20;
export const TABLE_MAX_ROWS = 500;
export const TABLE_MAX_COLUMNS = 50;

/** One row beyond those that are kept tells that there are more. */
const READ_OPTIONS = { dense: true, sheetRows: TABLE_MAX_ROWS + 1 } as const;

export function tableSheetsFromBuffer(kind: 'csv' | 'sheet', bytes: Uint8Array): TableSheet[] {
  if (kind === 'sheet') return sheetsOf(readWorkbook(bytes));
  const text = new TextDecoder().decode(bytes);
  return sheetsOf(read(text, { ...READ_OPTIONS, type: 'string', FS: separatorOf(text) }), countCsvRows(text));
}

function readWorkbook(bytes: Uint8Array): WorkBook {
  const sheets = Array.from({ length: TABLE_MAX_SHEETS }, (_, index) => index);
  const workbook = read(bytes, { ...READ_OPTIONS, type: 'array', cellDates: true, sheets });
  // What is no workbook is read as text, also when it is none.
  if (!isContainer(bytes) && sheetsOf(workbook).some(({ rows }) => rows.some((row) => row.some(isBinary))))
    throw new Error('The file is neither a workbook nor a text');
  return workbook;
}

/** Workbooks are zip archives or, in their older form, compound files. */
const isContainer = ([first, second]: Uint8Array) => (first === 0x50 && second === 0x4b) || (first === 0xd0 && second === 0xcf);

// biome-ignore lint/suspicious/noControlCharactersInRegex: They are what no text has.
const isBinary = (text: string) => /[\0-\x08\x0e-\x1a]/.test(text);

const sheetsOf = ({ SheetNames, Sheets }: WorkBook, firstTotal?: number): TableSheet[] =>
  SheetNames.slice(0, TABLE_MAX_SHEETS).map((name, index) =>
    tableSheetFromWorksheet(name.trim() || `Sheet ${index + 1}`, Sheets[name], index === 0 ? firstTotal : undefined),
  );

function tableSheetFromWorksheet(name: string, sheet: WorkSheet | undefined, knownTotal?: number): TableSheet {
  if (!sheet) return { name, rows: [], totalRows: 0, truncated: false };
  // As the sheet shows them: the bare values have lost leading zeros, and days in some time zones.
  const read = utils.sheet_to_json<(string | null)[]>(sheet, { header: 1, raw: false });
  const totalRows = knownTotal ?? rowsOf(sheet['!fullref']) ?? read.length;
  // Cells that only have a colour make blank rows below all others, and an empty text makes one.
  const end = read.findLastIndex((row) => row.some((cell) => cell?.trim())) + 1;
  return {
    name,
    rows: read.slice(0, Math.min(end, TABLE_MAX_ROWS)).map((row) => Array.from(row.slice(0, TABLE_MAX_COLUMNS), (cell) => cell ?? '')),
    totalRows,
    // The total leaves out blank rows.
    truncated: Math.max(totalRows, read.length) > TABLE_MAX_ROWS || read.some(({ length }) => length > TABLE_MAX_COLUMNS),
  };
}

/** Only sheets that were cut have the range of all their cells. */
function rowsOf(range: unknown): number | undefined {
  if (typeof range !== 'string') return undefined;
  const { s, e } = utils.decode_range(range);
  return e.r - s.r + 1;
}

const SEPARATORS = [',', ';', '\t', '|'];

/** The first row says what stands between the cells: further down, decimal commas would pass for it. */
function separatorOf(text: string): string {
  const header = /^(?:"(?:[^"]|"")*"|[^"\r\n])*/.exec(text.slice(0, 10_000))?.[0].replace(/"(?:[^"]|"")*"/g, '') ?? '';
  const counts = SEPARATORS.map((separator) => header.split(separator).length);
  return SEPARATORS[counts.indexOf(Math.max(...counts))] as string;
}

/** How many rows of a text hold something. Quoted cells may have line ends of their own. */
export function countCsvRows(text: string): number {
  let count = 0;
  let isQuoted = false;
  let hasContent = false;
  for (let index = 0; index < text.length; index++) {
    const char = text[index];
    if (char === '"') {
      if (isQuoted && text[index + 1] === '"') index++;
      else isQuoted = !isQuoted;
      hasContent = true;
    } else if (!isQuoted && (char === '\n' || char === '\r')) {
      if (hasContent) count++;
      hasContent = false;
    } else if (char !== ',') hasContent = true;
  }
  return hasContent ? count + 1 : count;
}

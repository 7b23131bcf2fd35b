import { read, utils, type WorkBook, type WorkSheet } from '@e965/xlsx';
import type { TableSheet } from './content.ts';
import { countedArchive, isPacked } from './packed.ts';

/** Reads tables: workbooks, and texts with a row on each line. Large ones take seconds, so a worker does it. */

export const TABLE_MAX_SHEETS = 20;
export const TABLE_MAX_ROWS = 500;
export const TABLE_MAX_COLUMNS = 50;

/** How much of a table is read. */
export interface TableLimits {
  readonly sheets: number;
  readonly rows: number;
  readonly columns: number;
}

const PREVIEW: TableLimits = { sheets: TABLE_MAX_SHEETS, rows: TABLE_MAX_ROWS, columns: TABLE_MAX_COLUMNS };

/** One row beyond those that are kept tells that there are more. */
const optionsOf = ({ rows }: TableLimits) => ({ dense: true, sheetRows: rows + 1 }) as const;

export async function tableSheetsFromBuffer(kind: 'csv' | 'sheet', bytes: Uint8Array, limits = PREVIEW): Promise<TableSheet[]> {
  if (kind === 'sheet') return sheetsOf(readWorkbook(isPacked(bytes) ? await countedArchive(bytes) : bytes, limits), limits);
  const text = new TextDecoder().decode(bytes);
  return sheetsOf(read(text, { ...optionsOf(limits), type: 'string', FS: separatorOf(text) }), limits, countCsvRows(text));
}

function readWorkbook(bytes: Uint8Array, limits: TableLimits): WorkBook {
  const sheets = Array.from({ length: limits.sheets }, (_, index) => index);
  const workbook = read(bytes, { ...optionsOf(limits), type: 'array', cellDates: true, sheets, bookFiles: true });
  // What is no workbook is read as text, also when it is none.
  if (!isContainer(bytes) && sheetsOf(workbook, limits).some(({ rows }) => rows.some((row) => row.some(isBinary))))
    throw new Error('The file is neither a workbook nor a text');
  return workbook;
}

/** Workbooks are zip archives or, in their older form, compound files. */
const isContainer = (bytes: Uint8Array) => isPacked(bytes) || (bytes[0] === 0xd0 && bytes[1] === 0xcf);

// biome-ignore lint/suspicious/noControlCharactersInRegex: They are what no text has.
const isBinary = (text: string) => /[\0-\x08\x0e-\x1a]/.test(text);

const sheetsOf = (workbook: WorkBook, limits: TableLimits, firstTotal?: number): TableSheet[] =>
  workbook.SheetNames.slice(0, limits.sheets).map((name, index) => {
    const sheet = workbook.Sheets[name];
    const isCut = sheet?.['!data'] !== undefined && sheet['!data'].length > limits.rows;
    const total =
      index === 0 && firstTotal !== undefined ? firstTotal : (rowsOf(sheet) ?? (isCut ? countRows(workbook, index) : undefined));
    return tableSheetFromWorksheet(name.trim() || `Sheet ${index + 1}`, sheet, limits, total);
  });

function tableSheetFromWorksheet(
  name: string,
  sheet: WorkSheet | undefined,
  { rows, columns }: TableLimits,
  knownTotal?: number,
): TableSheet {
  if (!sheet) return { name, rows: [], totalRows: 0, truncated: false };
  // As the sheet shows them: the bare values have lost leading zeros, and days in some time zones.
  const read = utils.sheet_to_json<(string | null)[]>(sheet, { header: 1, raw: false });
  const totalRows = knownTotal ?? read.length;
  // Cells that only have a colour make blank rows below all others, and an empty text makes one.
  const end = read.findLastIndex((row) => row.some((cell) => cell?.trim())) + 1;
  return {
    name,
    rows: read.slice(0, Math.min(end, rows)).map((row) => Array.from(row.slice(0, columns), (cell) => cell ?? '')),
    totalRows,
    // The total leaves out blank rows.
    truncated: Math.max(totalRows, read.length) > rows || read.some(({ length }) => length > columns),
  };
}

/** Only sheets that were cut have the range of all their cells, if their program has written it down. */
function rowsOf(sheet: WorkSheet | undefined): number | undefined {
  const range: unknown = sheet?.['!fullref'];
  if (typeof range !== 'string') return undefined;
  const { s, e } = utils.decode_range(range);
  return e.r - s.r + 1;
}

/** For a sheet without that range: the number of its last row, or how many there are where they have none. */
function countRows({ Workbook, ...book }: WorkBook, index: number): number | undefined {
  const { files = {} } = book as { readonly files?: Readonly<Record<string, { readonly content: Uint8Array }>> };
  const textOf = (path: string) => new TextDecoder().decode(files[path]?.content);
  const { id } = (Workbook?.Sheets?.[index] ?? {}) as { readonly id?: string };
  const relations = textOf('xl/_rels/workbook.xml.rels').match(/<(?:\w+:)?Relationship\s[^>]*>/g) ?? [];
  const relation = relations.find((each) => /\sId="([^"]*)"/.exec(each)?.[1] === id) ?? '';
  const path = /\sTarget="(?:\/?xl\/)?([^"]*)"/.exec(relation)?.[1];
  let count = 0;
  for (const [row] of textOf(`xl/${path}`).matchAll(/<(?:\w+:)?row[\s>][^>]*/g)) count = Number(/\sr="(\d+)"/.exec(row)?.[1] ?? count + 1);
  return count || undefined;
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

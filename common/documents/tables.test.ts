import { type CellObject, utils, write } from '@e965/xlsx';
import JsZip from 'jszip';
import { expect, it } from 'vitest';
import { countCsvRows, TABLE_MAX_COLUMNS, TABLE_MAX_ROWS, TABLE_MAX_SHEETS, tableSheetsFromBuffer } from './tables.ts';

const csv = (text: string) => tableSheetsFromBuffer('csv', new TextEncoder().encode(text));
const read = (bytes: Uint8Array) => tableSheetsFromBuffer('sheet', bytes);
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index);

function workbook(sheets: Readonly<Record<string, unknown[][]>>): Uint8Array {
  const book = utils.book_new();
  for (const [name, rows] of Object.entries(sheets)) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name);
  return new Uint8Array(write(book, { type: 'array' }));
}

/** Some programs don't say how large a sheet is. */
async function withoutRange(bytes: Uint8Array): Promise<Uint8Array> {
  const path = 'xl/worksheets/sheet1.xml';
  const zip = await JsZip.loadAsync(bytes);
  const sheet = await zip.file(path)?.async('text');
  return zip.file(path, sheet?.replace(/<dimension[^>]*>/, '') ?? '').generateAsync({ type: 'uint8array' });
}

it.each([
  ['a,b\n1,2\n', 2],
  ['a,b\r\n1,2\r\n3,4', 3],
  ['"a\nb",1\n"say ""\n"" it",2', 2],
  ['a\n\n,,,\r\n\nb', 2],
  ['', 0],
])('counts the rows of %j that hold something', (text, count) => expect(countCsvRows(text)).toBe(count));

it('shows the cells of a text as they are written', async () => {
  expect(await csv('\ufeffId,Day,Sum\n00123,2024-01-02,"1,000"\n=1+1,12 May,\n')).toEqual([
    {
      name: 'Sheet1',
      rows: [
        ['Id', 'Day', 'Sum'],
        ['00123', '2024-01-02', '1,000'],
        ['=1+1', '12 May'],
      ],
      totalRows: 3,
      truncated: false,
    },
  ]);
});

it.each([
  ['Name;Sum\nRent;1,5\nFood;2,5', ['Rent', '1,5']],
  ['"Last, first"\tAge\nA, B\t3', ['A, B', '3']],
  ['a|b\n1|2', ['1', '2']],
])('finds what stands between the cells of %j', async (text, row) => expect((await csv(text))[0]?.rows[1]).toEqual(row));

it('shows the cells of a workbook as it formats them', async () => {
  const cell = (v: number, z: string): CellObject => ({ t: 'n', v, z });
  const bytes = workbook({
    ' ': [
      ['Id', 'Day', 'Sum'],
      [cell(123, '00000'), cell(45000, 'yyyy-mm-dd'), cell(1234.5, '#,##0.00')],
      [undefined, 'x'],
    ],
  });
  expect(await tableSheetsFromBuffer('sheet', bytes)).toEqual([
    {
      name: 'Sheet 1',
      rows: [
        ['Id', 'Day', 'Sum'],
        ['00123', '2023-03-15', '1,234.50'],
        ['', 'x'],
      ],
      totalRows: 3,
      truncated: false,
    },
  ]);
});

it.each([
  [TABLE_MAX_ROWS, 3, false],
  [TABLE_MAX_ROWS + 1, 3, true],
  [TABLE_MAX_ROWS + 100, 3, true],
  [2, TABLE_MAX_COLUMNS, false],
  [2, TABLE_MAX_COLUMNS + 1, true],
])('says of %i rows with %i cells whether some were left out: %s', async (rows, cells, truncated) => {
  const table = numbers(rows).map(() => numbers(cells));
  const text = table.map((row) => row.join(',')).join('\n');
  const long = workbook({ Long: table });
  for (const [sheet] of [await read(long), await read(await withoutRange(long)), await csv(text)]) {
    expect(sheet).toMatchObject({ totalRows: rows, truncated });
    expect(sheet?.rows).toHaveLength(Math.min(rows, TABLE_MAX_ROWS));
    expect(sheet?.rows[0]).toHaveLength(Math.min(cells, TABLE_MAX_COLUMNS));
  }
});

it('tells that a text was cut whose rows are mostly blank', async () => {
  expect((await csv(`a,b\n${'\n'.repeat(TABLE_MAX_ROWS)}1,2`))[0]).toMatchObject({ totalRows: 2, truncated: true });
});

it.each(['', ' \n', '\n\n', ',,\n,'])('finds no rows in %j', async (text) => expect((await csv(text))[0]?.rows).toEqual([]));

it('keeps the first sheets in their order', async () => {
  const names = numbers(TABLE_MAX_SHEETS + 2).map((index) => `Sheet-${index}`);
  const sheets = await tableSheetsFromBuffer('sheet', workbook(Object.fromEntries(names.map((name) => [name, [[name]]]))));
  expect(sheets.map(({ rows }) => rows[0]?.[0])).toEqual(names.slice(0, TABLE_MAX_SHEETS));
});

it.each([
  ['cut in half', (bytes: Uint8Array) => bytes.slice(0, bytes.length / 2)],
  ['without its begin', (bytes: Uint8Array) => bytes.slice(10)],
  ['overwritten', (bytes: Uint8Array) => bytes.slice().fill(7, 100, 2000)],
])('refuses a workbook that is %s', async (_, damage) => {
  await expect(read(damage(workbook({ Data: numbers(50).map((row) => [row, 'text']) })))).rejects.toThrow();
});

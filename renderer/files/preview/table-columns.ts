/** How a table lays out its columns. Browsers would measure each cell, again with each row that is added. */

export interface Column {
  /** In pixels, at least. */
  readonly width: number;
  /** Figures stand below each other. */
  readonly isNumeric: boolean;
}

const CHARACTER = 7.4;
/** Headers are bolder, and have more capitals. */
const HEADER_CHARACTER = 8.2;
const PADDING = 28;
const NARROWEST = 72;
const WIDEST = 340;

const NUMBER = /^[-+−(]?\s?\p{Sc}?\s?[-−]?\d[\d.,’'\s]*(?:[%)]|\s?\p{Sc})?$/u;

export function columnsOf([header = [], ...rows]: readonly (readonly string[])[]): Column[] {
  const count = rows.reduce((most, { length }) => Math.max(most, length), header.length);
  return Array.from({ length: count }, (_, place) => {
    const cells = rows.map((row) => row[place] ?? '').filter(Boolean);
    const longest = cells.reduce((most, { length }) => Math.max(most, length), 0);
    const width = Math.ceil(Math.max(longest * CHARACTER, (header[place] ?? '').length * HEADER_CHARACTER)) + PADDING;
    return {
      width: Math.min(WIDEST, Math.max(NARROWEST, width)),
      isNumeric: cells.length > 0 && cells.filter((cell) => NUMBER.test(cell)).length > cells.length / 2,
    };
  });
}

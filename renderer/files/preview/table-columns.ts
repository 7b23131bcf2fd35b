/** How a table lays out its columns. Browsers would measure each cell, again with each row that is added. */

export interface Column {
  /** In pixels, at least. */
  readonly width: number;
  /** Figures stand below each other. */
  readonly isNumeric: boolean;
}

const CHARACTER = 7.4;
const PADDING = 28;
const NARROWEST = 72;
const WIDEST = 340;

const NUMBER = /^[-+−(]?\s?\p{Sc}?\s?[-−]?\d[\d.,’'\s]*(?:[%)]|\s?\p{Sc})?$/u;

export function columnsOf([header = [], ...rows]: readonly (readonly string[])[]): Column[] {
  const count = rows.reduce((most, { length }) => Math.max(most, length), header.length);
  return Array.from({ length: count }, (_, place) => {
    const cells = rows.map((row) => row[place] ?? '').filter(Boolean);
    const longest = [header[place] ?? '', ...cells].reduce((most, { length }) => Math.max(most, length), 0);
    return {
      width: Math.min(WIDEST, Math.max(NARROWEST, Math.ceil(longest * CHARACTER) + PADDING)),
      isNumeric: cells.length > 0 && cells.filter((cell) => NUMBER.test(cell)).length > cells.length / 2,
    };
  });
}

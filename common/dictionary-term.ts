/** What counts as a term of the dictionary, for the pages that take it and the service that keeps it. */

const MAX_TERM_CHARS = 128;

/** Two terms that look the same are the same. Capitals make a difference: a term is there for its spelling. */
export const normaliseTerm = (text: string): string => text.normalize().replace(/\s+/g, ' ').trim();

export const countTermChars = (term: string): number => [...term].length;

export const isTermTooLong = (term: string): boolean => countTermChars(term) > MAX_TERM_CHARS;

/** Text that a spreadsheet would run as a formula with a call, also behind the quotes that mark it as text. */
const FORMULA = /^'*[=+\-@].*[(|!]/;

/** A term as a CSV file holds it: it may have come from anywhere, and spreadsheets open such files. */
export const termToCsv = (term: string): string => (FORMULA.test(term) ? `'${term}` : term);

export const termFromCsv = (cell: string): string => (cell.startsWith("'") && FORMULA.test(cell) ? cell.slice(1) : cell);

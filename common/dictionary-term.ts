/** What counts as a term of the dictionary, for the pages that take it and the service that keeps it. */

const MAX_TERM_CHARS = 128;

/** Two terms that look the same are the same. Capitals make a difference: a term is there for its spelling. */
export const normaliseTerm = (text: string): string => text.normalize().replace(/\s+/g, ' ').trim();

export const countTermChars = (term: string): number => [...term].length;

export const isTermTooLong = (term: string): boolean => countTermChars(term) > MAX_TERM_CHARS;

const DAYS = 'monday|tuesday|wednesday|thursday|friday|saturday|sunday';
/** Without "may" and "march", which are mostly other words. */
const MONTHS = 'january|february|april|june|july|august|september|october|november|december';
const NAMES = new RegExp(`\\bi\\b|\\b(?:${DAYS}|${MONTHS})s?\\b`, 'gu');

const capitalise = (word: string) => word.replace(/\p{L}/u, (letter) => letter.toUpperCase());

/** Recognised words in the middle of a sentence. */
export const withNamesInCapitals = (words: string): string => words.replace(NAMES, capitalise);

/** Recognised words as people write them. They are stored in small letters, and get their capitals wherever they are shown. */
export const withCapitals = (words: string): string =>
  // A name that has its capital elsewhere begins a sentence as it is.
  withNamesInCapitals(words).replace(/^\s*\p{Ll}[\p{Ll}\p{M}'’]*(?![\p{L}\p{N}])/u, capitalise);

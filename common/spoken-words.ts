const DAYS = 'monday|tuesday|wednesday|thursday|friday|saturday|sunday';
/** "may" and "march" are mostly no months. */
const MONTHS = 'january|february|april|june|july|august|september|october|november|december';
const CAPITALS = new RegExp(`^\\s*\\p{L}|\\bi\\b|\\b(?:${DAYS}|${MONTHS})s?\\b`, 'gu');

/** Recognised words as people write them. They are stored in small letters, and get their capitals wherever they are shown. */
export const withCapitals = (words: string): string =>
  words.replace(CAPITALS, (word) => word.replace(/\p{L}/u, (letter) => letter.toUpperCase()));

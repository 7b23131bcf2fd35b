/** A condition for SQLite's full-text search that finds any of the words, whatever signs they hold. */
export const anyOf = (words: readonly string[]): string => words.map((word) => `"${word.replaceAll('"', '""')}"`).join(' OR ');

const quoted = (word: string) => `"${word.replaceAll('"', '""')}"`;

/** A condition for SQLite's full-text search that finds any of the words, whatever signs they hold. */
export const anyOf = (words: readonly string[]): string => words.map(quoted).join(' OR ');

/** The same for words that the user may not have typed to their end. */
export const anyBeginning = (words: readonly string[]): string => words.map((word) => `${quoted(word)}*`).join(' OR ');

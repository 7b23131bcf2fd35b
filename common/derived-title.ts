/** How much of a note's first line becomes the title of a note that has none. */
export const DERIVED_TITLE_CODE_POINTS = 60;

/** The title of a note that its user gave none. */
export function derivedTitleOf(text: string): string {
  const line = text.split(/\r\n?|\n/).find((line) => line.trim() !== '') ?? '';
  return [...line.trim()].slice(0, DERIVED_TITLE_CODE_POINTS).join('').trim();
}

/** The title that its user gave a note; empty where it is only the beginning of the text. */
export function typedNoteTitle(title: string, body: string): string {
  const typed = title.trim();
  const line = body.split(/\r\n?|\n/).find((line) => line.trim() !== '') ?? '';
  return typed === line.trim() || typed === derivedTitleOf(body) ? '' : typed;
}

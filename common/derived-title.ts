/** How much of a note's first line becomes the title of a note that has none. */
export const DERIVED_TITLE_CODE_POINTS = 60;

const firstLineOf = (text: string) => (text.split(/\r\n?|\n/).find((line) => line.trim() !== '') ?? '').trim();

/** The title of a note that its user gave none. */
export function derivedTitleOf(text: string): string {
  return [...firstLineOf(text)].slice(0, DERIVED_TITLE_CODE_POINTS).join('').trim();
}

/** The title that a note's user has typed, or nothing where it only repeats how the note begins. */
export function typedNoteTitle(title: string, body: string): string {
  const heading = title.trim();
  return heading === firstLineOf(body) || heading === derivedTitleOf(body) ? '' : heading;
}

/** How much of a note's first line becomes the title of a note that has none. */
export const DERIVED_TITLE_CODE_POINTS = 60;

/** The title of a note that its user gave none. */
export function derivedTitleOf(text: string): string {
  const line = text.split(/\r\n?|\n/).find((line) => line.trim() !== '') ?? '';
  return [...line.trim()].slice(0, DERIVED_TITLE_CODE_POINTS).join('').trim();
}

/** Small things that make texts read well. */

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** "a, b and c". */
export const listed = (parts: readonly string[], last = 'and'): string =>
  parts.length < 2 ? parts.join('') : `${parts.slice(0, -1).join(', ')} ${last} ${parts.at(-1)}`;

/** The beginning of a text, in whole words where it is too long. */
export function shorten(text: string, length: number): string {
  const signs = [...text];
  if (signs.length <= length) return text;
  const start = signs.slice(0, length).join('');
  return `${start.replace(/\s\S*$/, '')}…`;
}

/** With a full stop, unless it has an end. */
export const closed = (text: string): string => text.replace(/(?<![.!])$/, '.');

/** Without line breaks, and with one blank where there were several. */
export const inOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** Without the marks and blanks around it. */
export const bare = (text: string): string => text.replace(/^[\s,]+|[\s.,!…]+$/g, '');

/** What somebody has put in quotation marks as a whole. */
export const withoutQuotes = (text: string): string => text.replace(/^["“„'](.*)["”“']$/su, '$1');

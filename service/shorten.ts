/** The beginning of a text, in whole words where it is too long. */
export function shorten(text: string, length: number): string {
  const signs = [...text];
  if (signs.length <= length) return text;
  const start = signs.slice(0, length).join('');
  return `${start.replace(/\s\S*$/, '')}…`;
}

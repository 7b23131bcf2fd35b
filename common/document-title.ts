/** The line above a document that is its title. It is edited in a field of its own, so every sign stands for itself. */
export function titleLine(title: string): string {
  const line = title.replace(/\s+/g, ' ').trim();
  // Otherwise such an end would be taken for the signs that close the line.
  return /(?:^| )#+$/.test(line) ? `# ${line} #` : `# ${line}`;
}

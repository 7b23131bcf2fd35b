/** A recap's text, cut at its second-level headings. */
export interface RecapBodySection {
  /** Null for what stands before the first heading. */
  readonly title: string | null;
  /** Empty where the next title follows at once. */
  readonly markdown: string;
  /** All of the text that comes before `markdown`, character for character: a place in the section is one in the whole text. */
  readonly prefix: string;
}

const H2_HEADING = /^##\s+(\S.*?)\s*$/;
/** Begins a block of code, or ends one that began with the same signs. In between, nothing is a heading. */
const FENCE = /^ {0,3}(`{3,}(?=[^`]*$)|~{3,})\s*(\S?)/;

/** A title without text below it is a section, too. Else a paragraph that the user has just made a title would be gone. */
export function splitRecapBody(body: string): RecapBodySection[] {
  const sections: RecapBodySection[] = [];
  let title: string | null = null;
  let start = 0;
  const close = (end: number) => {
    const text = body.slice(start, end);
    const markdown = text.trim();
    if (markdown || title !== null) sections.push({ title, markdown, prefix: body.slice(0, start + text.indexOf(markdown)) });
  };

  let lineStart = 0;
  let fence = '';
  for (const line of body.split('\n')) {
    const nextLine = lineStart + line.length + 1;
    const [, signs = '', language] = FENCE.exec(line) ?? [];
    if (!fence) fence = signs;
    else if (signs.startsWith(fence) && !language) fence = '';
    const heading = fence ? undefined : H2_HEADING.exec(line)?.[1];
    if (heading !== undefined) {
      close(lineStart);
      title = heading;
      start = nextLine;
    }
    lineStart = nextLine;
  }
  close(body.length);
  return sections;
}

import { titleLine } from '../../../common/document-title.ts';

/** A document in Markdown begins with a heading that is its title. It is edited in a field of its own. */

/** Signs that close the line belong to the title without a blank before them: "C#". */
const TITLE_LINE = /^#[ \t]+(?<title>.*?)(?:[ \t]+#+)?[ \t]*$/;

export interface TitledDocument {
  readonly title: string;
  readonly body: string;
}

/** The title is empty where the text begins with none. */
export function splitDocumentTitle(markdown: string): TitledDocument {
  const text = markdown.replace(/\r\n?/g, '\n');
  const lines = text.split('\n');
  const first = lines.findIndex((line) => line.trim() !== '');
  const title = TITLE_LINE.exec(lines[first] ?? '')?.groups?.title;
  if (title === undefined) return { title: '', body: text };
  return { title: title.trim(), body: withoutFirstLines(lines.slice(first + 1).join('\n')) };
}

export function joinDocumentTitle(title: string, body: string, untitled: string): string {
  const text = withoutFirstLines(body);
  return `${titleLine(title.trim() || untitled)}\n${text && `\n${text}`}`;
}

/** A line of the title, with the blank lines around it. */
const TITLE_PLACE = /^(?<before>(?:[^\S\n]*\n)*)(?<line>.+)(?<after>\n*)$/;

/** Puts an edited document into its text. The line of a title that nobody has changed stays as it was written. */
export function replaceDocument(markdown: string, { title, body }: TitledDocument, untitled: string): string {
  const opened = splitDocumentTitle(markdown);
  const head = markdown.slice(0, markdown.length - opened.body.length);
  const { before, line, after } = TITLE_PLACE.exec(head)?.groups ?? {};
  if (line === undefined || !title.trim()) return joinDocumentTitle(title, body, untitled);
  const gap = body.trim() ? (opened.body ? after : '\n\n') : '\n';
  return `${before}${title === opened.title ? line : titleLine(title)}${gap}${body.trim() && body}`;
}

const withoutFirstLines = (text: string) => text.replace(/^\n+/, '');

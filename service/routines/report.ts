import { plain, quote, quoteWithSource } from '../language/write-markdown.ts';
import type { Line, Section } from './jobs.ts';

/** How a routine tells what it has found. */

/** Longer reports are files. */
const MOST_LINES = 20;

export const isLong = (sections: readonly Section[]): boolean => sections.reduce((sum, { lines }) => sum + lines.length, 0) > MOST_LINES;

const linesOf = (lines: readonly Line[]): string[] => {
  const quotes = lines.filter(({ source, todo }) => source === undefined && todo === undefined).map(({ text }) => `- ${quote(text)}`);
  const sourced = lines.flatMap(({ text, source }) => (source === undefined ? [] : quoteWithSource({ text, source })));
  return [...sourced, ...(quotes.length > 0 ? [quotes.join('\n')] : [])];
};

/** As a message, beside which to-dos stand in cards. */
export const toMessageText = (sections: readonly Section[]): string =>
  sections.flatMap(({ lead, lines }) => [lead, ...linesOf(lines)]).join('\n\n');

export const toFileText = (name: string, sections: readonly Section[]): string => {
  const toItem = ({ text, source = '' }: Line) => `- ${plain(text)} ${source}`.trimEnd();
  const parts = sections.map(({ lead, lines }) => `${lead}\n\n${lines.map(toItem).join('\n')}`);
  return `# ${plain(name)}\n\n${parts.join('\n\n')}\n`;
};

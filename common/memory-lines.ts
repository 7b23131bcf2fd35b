import type { Nodes } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';

/** The lines of a memory document, for the service that keeps them and the pages that edit them. */

const parser = unified().use(remarkParse).freeze();

const ITEM = /^[ \t]*(?:[-*+]|\d{1,9}[.)])(?:[ \t]+(?<fact>.*))?$/;

/** What stands behind the sign of a list item, as Markdown. Nothing for an item without text, and null for any other line. */
export function lineFact(line: string): string | null {
  const item = ITEM.exec(line);
  return item && (item.groups?.fact ?? '').trim();
}

/** Without any of these, Markdown is what it looks like. Most lines are, and reading all of them would take long. */
const MARKS = /[\\`*_[<]|&#?\w+;|^(?:[#>]|(?:[-+]|\d+[.)])[ \t])/;

const textOf = (node: Nodes): string => {
  if ('children' in node) return node.children.map(textOf).join('');
  return 'value' in node && node.type !== 'html' ? node.value : '';
};

/** What is read of a fact that is written as Markdown. */
export function plainFact(markdown: string): string {
  if (!MARKS.test(markdown)) return markdown.trim();
  return textOf(parser.parse(markdown)).replace(/\s+/g, ' ').trim();
}

/** A text as one line of Markdown in which every sign stands for itself. */
export const asFact = (text: string): string =>
  text
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[\\`*[\]<>]|&(?=#?\w+;)|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|^[#+=-]|(?<=^\d{1,9})[.)](?= )/gu, '\\$&');

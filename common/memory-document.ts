import type { Nodes } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';

/** The documents that the assistant keeps about people, in Markdown: each item of a list is one fact. */

const ITEM = /^ {0,3}[-*+](?:[ \t]+(?<fact>.*?))?[ \t]*$/;

/** The fact that a line holds, as Markdown: empty for an item without text, null for any other line. */
export function lineFact(line: string): string | null {
  const item = ITEM.exec(line);
  // Three of these signs are a line across the page.
  return item && !/^ {0,3}([-*+])(?:[ \t]*\1){2,}[ \t]*$/.test(line) ? (item.groups?.fact ?? '') : null;
}

const parser = unified().use(remarkParse).freeze();

/** Without one of these, a text reads as it is written. */
const SIGNS = /[\\`*_[\]<&]/;
/** In a longer line, they could keep the parser busy for minutes. */
const LONGEST_PARSED = 2000;

const wordsOf = (node: Nodes): string =>
  'children' in node ? node.children.map(wordsOf).join('') : 'value' in node ? node.value : node.type === 'image' ? (node.alt ?? '') : '';

/** What readers see of the Markdown within one line. */
export function plainLineText(markdown: string): string {
  if (!SIGNS.test(markdown) || markdown.length > LONGEST_PARSED) return markdown.trim();
  // Behind a word, no sign begins a block.
  return wordsOf(parser.parse(`x ${markdown}`))
    .slice(1)
    .trim();
}

import { createContext, Script } from 'node:vm';
import type { Nodes } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { escapeHtml } from '../site-page.ts';

/** Stored Markdown as others need it. */

const parser = unified().use(remarkParse).freeze();

/** More quotes and lists inside each other than anybody writes. The parser's time grows with the square of them. */
const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){30}/m;

/** A few thousand signs can keep the parser busy for minutes in other ways, too. Everybody would wait that long. */
const PATIENCE_MS = 3000;

const timed = { context: createContext(), script: new Script('run()') };
/** The texts that took too long, so that they do so only once. */
const intricate = new Set<string>();

/** What `read` makes of a text by parsing it, or the other answer for one that can't be parsed in reasonable time. */
export function readMarkdown<T>(markdown: string, read: (markdown: string) => T, otherwise: (markdown: string) => T): T {
  if (TOO_DEEP.test(markdown) || intricate.has(markdown)) return otherwise(markdown);
  try {
    timed.context.run = () => read(markdown);
    return timed.script.runInContext(timed.context, { timeout: PATIENCE_MS });
  } catch (failure) {
    const isTooLong = (failure as NodeJS.ErrnoException).code === 'ERR_SCRIPT_EXECUTION_TIMEOUT';
    // Reading goes as deep as the text does, and the stack doesn't.
    if (!isTooLong && !(failure instanceof RangeError)) throw failure;
    if (intricate.size >= 100) intricate.clear();
    intricate.add(markdown);
    return otherwise(markdown);
  }
}

/** What is drawn as one element around its content. */
const ELEMENTS: Partial<Record<Nodes['type'], string>> = {
  paragraph: 'p',
  emphasis: 'em',
  strong: 'strong',
  blockquote: 'blockquote',
};

/** Other addresses could run something, or act in the application. */
const isWebAddress = (url: string) => URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);

function contentOf(node: Nodes): string {
  return 'children' in node ? node.children.map(toHtml).join('') : '';
}

/** Paragraphs would space out the items of a list that was written without empty lines. */
const tightContentOf = (node: Nodes): string =>
  'children' in node ? node.children.map((child) => (child.type === 'paragraph' ? contentOf(child) : toHtml(child))).join('') : '';

function toHtml(node: Nodes): string {
  switch (node.type) {
    // The page's title is the first heading.
    case 'heading': {
      const name = `h${Math.min(Math.max(node.depth, 2), 6)}`;
      return `<${name}>${contentOf(node)}</${name}>`;
    }
    case 'list': {
      const name = node.ordered ? 'ol' : 'ul';
      const start = node.ordered && node.start !== 1 ? ` start="${node.start}"` : '';
      return `<${name}${start}>${contentOf(node)}</${name}>`;
    }
    case 'listItem':
      return `<li>${node.spread ? contentOf(node) : tightContentOf(node)}</li>`;
    case 'link':
      return isWebAddress(node.url) ? `<a href="${escapeHtml(node.url)}" rel="noreferrer">${contentOf(node)}</a>` : contentOf(node);
    case 'image':
      return escapeHtml(node.alt ?? '');
    case 'inlineCode':
      return `<code>${escapeHtml(node.value)}</code>`;
    case 'code':
      return `<pre><code>${escapeHtml(node.value)}</code></pre>`;
    case 'break':
      return '<br>';
    case 'thematicBreak':
      return '<hr>';
    case 'definition':
      return '';
    default: {
      const name = ELEMENTS[node.type];
      if (name) return `<${name}>${contentOf(node)}</${name}>`;
      return 'value' in node ? escapeHtml(node.value) : contentOf(node);
    }
  }
}

/** HTML for pages that anybody may open. Nothing of the text becomes a tag of its own or runs. */
export const markdownToHtml = (markdown: string): string =>
  readMarkdown(
    markdown,
    () => toHtml(parser.parse(markdown)),
    () => `<p class="as-written">${escapeHtml(markdown)}</p>`,
  );

/** A paragraph, or a point of a list, as it reads. */
export interface MarkdownLine {
  /** What it stands under. */
  readonly heading: string;
  readonly text: string;
}

const plainTextOf = (node: Nodes): string => {
  if ('children' in node) return node.children.map(plainTextOf).join('');
  return node.type === 'break' ? ' ' : 'value' in node ? node.value : '';
};

export const markdownLines = (markdown: string): MarkdownLine[] =>
  readMarkdown(markdown, parsedLines, () => markdown.split(/\n\s*\n/).map((text) => ({ heading: '', text: text.replace(/\s+/g, ' ') })));

function parsedLines(markdown: string): MarkdownLine[] {
  const lines: MarkdownLine[] = [];
  let heading = '';
  const read = (node: Nodes) => {
    if (node.type === 'heading') heading = plainTextOf(node);
    else if (node.type === 'paragraph') lines.push({ heading, text: plainTextOf(node).replace(/\s+/g, ' ') });
    else if ('children' in node) node.children.forEach(read);
  };
  read(parser.parse(markdown));
  return lines;
}

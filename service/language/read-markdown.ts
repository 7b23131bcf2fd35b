import { createContext, Script } from 'node:vm';
import { Marked, type RendererObject } from 'marked';
import type { Nodes, Root } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { footnotes } from '../../common/footnotes.ts';
import { frontMatterOf } from '../../common/front-matter.ts';
import { isTooDeep } from '../../common/markdown-depth.ts';
import { escapeHtml } from '../site-page.ts';

/** Stored Markdown as others need it. */

const parser = unified().use(remarkParse).freeze();

/** To be called within `readMarkdown`, which gives up on what would take too long. */
export const parseMarkdown = (markdown: string): Root => parser.parse(markdown);

/** A few thousand signs can keep the parser busy for minutes in other ways, too. Everybody would wait that long. */
const PATIENCE_MS = 3000;

const timed = { context: createContext(), script: new Script('run()') };
/** The texts that took too long, so that they do so only once. */
const intricate = new Set<string>();

/** What `read` makes of a text by parsing it, or the other answer for one that can't be parsed in reasonable time. */
export function readMarkdown<T>(markdown: string, read: (markdown: string) => T, otherwise: (markdown: string) => T): T {
  if (isTooDeep(markdown) || intricate.has(markdown)) return otherwise(markdown);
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

/** Other addresses could run something, or act in the application. */
const isWebAddress = (url: string) => URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);

/** Text in which signs may be written as HTML does. */
const escapeSigns = (text: string) => text.replace(/[<>"]|&(?!#\d{1,7};|#x[\da-f]{1,6};|\w+;)/gi, escapeHtml);

/** All that would else come from the text as it is. */
const renderer: RendererObject = {
  html: ({ text }) => escapeHtml(text),
  text(token) {
    return 'tokens' in token && token.tokens ? this.parser.parseInline(token.tokens) : escapeSigns(token.text);
  },
  // The page's title is the first heading.
  heading({ depth, tokens }) {
    const name = `h${Math.max(depth, 2)}`;
    return `<${name}>${this.parser.parseInline(tokens)}</${name}>`;
  },
  link({ href, tokens }) {
    const content = this.parser.parseInline(tokens);
    // An address may be written as HTML does, too.
    return isWebAddress(href) ? `<a href="${escapeSigns(href)}" rel="noreferrer">${content}</a>` : content;
  },
  image: ({ text }) => escapeSigns(text),
  codespan: ({ text }) => `<code>${escapeHtml(text)}</code>`,
  code: ({ text }) => `<pre><code>${escapeHtml(text)}</code></pre>`,
};

const marked = new Marked({ renderer }, footnotes());

/** HTML for pages that anybody may open. Nothing of the text becomes a tag of its own or runs. */
export const markdownToHtml = (markdown: string): string =>
  readMarkdown(
    markdown,
    () => marked.parse(markdown.slice(frontMatterOf(markdown).length), { async: false }),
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

/** One line that has no markup. Most short texts are such, and to parse them takes a hundred times as long. */
const PLAIN_LINE = /^(?![\s#>=+-]|\d+[.)])[^*_`~[\]<&\\\r\n]+$/;

export const markdownLines = (markdown: string): MarkdownLine[] =>
  PLAIN_LINE.test(markdown) ? [{ heading: '', text: markdown.trimEnd().replace(/\s+/g, ' ') }] : parseLines(markdown);

const parseLines = (markdown: string): MarkdownLine[] =>
  readMarkdown(markdown, parsedLines, () => markdown.split(/\n\s*\n/).map((text) => ({ heading: '', text: text.replace(/\s+/g, ' ') })));

function parsedLines(markdown: string): MarkdownLine[] {
  const lines: MarkdownLine[] = [];
  let heading = '';
  const read = (node: Nodes) => {
    if (node.type === 'heading') heading = plainTextOf(node);
    else if (node.type === 'paragraph') lines.push({ heading, text: plainTextOf(node).replace(/\s+/g, ' ') });
    else if ('children' in node) node.children.forEach(read);
  };
  read(parseMarkdown(markdown));
  return lines;
}

import type { Nodes, Root } from 'mdast';
import remarkParse from 'remark-parse';
import { unified } from 'unified';
import { escapeHtml } from './site-page.ts';

/** Stored Markdown as others need it. */

const parser = unified().use(remarkParse).freeze();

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
export const markdownToHtml = (markdown: string): string => toHtml(parser.parse(markdown) as Root);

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

export function markdownLines(markdown: string): MarkdownLine[] {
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

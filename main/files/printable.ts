import { Marked, type RendererObject } from 'marked';
import { footnotes } from '../../common/footnotes.ts';
import { frontMatterOf } from '../../common/front-matter.ts';
import style from './printable.css?raw';

/** Markdown as a document to print. Nothing in it loads from elsewhere, and nothing runs. */

const PRINTABLE_LINK_PROTOCOLS = ['http:', 'https:', 'mailto:'];
const INLINE_IMAGE_RE = /^data:image\/(gif|jpeg|png|webp);base64,[a-z\d+/=]+$/i;
const POLICY = "default-src 'none'; img-src data:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'";

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign);

/** The address of a link that makes sense on paper and in a PDF. */
function printableLink(target: string): string | undefined {
  // Markdown may write it as HTML does.
  const address = target.replaceAll('&amp;', '&');
  const url = URL.canParse(address) ? new URL(address) : undefined;
  return url && PRINTABLE_LINK_PROTOCOLS.includes(url.protocol) ? url.href : undefined;
}

const renderer: RendererObject = {
  html: ({ text }) => escapeHtml(text),
  link({ href, title, tokens }) {
    const label = this.parser.parseInline(tokens);
    const address = printableLink(href);
    if (!address) return label;
    return `<a href="${escapeHtml(address)}"${title ? ` title="${escapeHtml(title)}"` : ''}>${label}</a>`;
  },
  image({ href, tokens }) {
    const description = escapeHtml(this.parser.parseInline(tokens, this.parser.textRenderer));
    return INLINE_IMAGE_RE.test(href) ? `<img src="${escapeHtml(href)}" alt="${description}">` : description;
  },
};

const marked = new Marked({ gfm: true, renderer }, footnotes());

export function buildMarkdownPdfHtml(markdown: string, title: string): string {
  const text = markdown.slice(frontMatterOf(markdown).length);
  const heading = escapeHtml(title.trim() || 'Zelu document');
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${heading}</title>
<style>${style}</style>
</head>
<body>
<header><h1>${heading}</h1></header>
<main>${marked.parse(text, { async: false })}</main>
</body>
</html>`;
}

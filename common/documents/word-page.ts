import { DOCUMENT_PREVIEW_SIZING_SCRIPT } from '../document-preview.ts';

/** Word documents as pages for a frame. They are paper, so they are white in dark windows, too. */

const DOCUMENT_LIST_CSS = `
ul, ol { margin: 0 0 10px; padding-inline-start: 26px }
li > :is(ul, ol) { margin-bottom: 0 }
ol ol { list-style-type: lower-alpha }
ol ol ol { list-style-type: lower-roman }`;

const DOCUMENT_CSS = `
:root { color-scheme: light; background: #fff; color: #1c1b1a }
body { margin: 0; font: 14px/1.55 system-ui, sans-serif }
[data-zelu-document-body] { display: flow-root; padding: 24px; overflow-wrap: anywhere }
h1, h2, h3, h4, h5, h6 { margin: 20px 0 8px; line-height: 1.3 }
h1 { font-size: 24px }
h2 { font-size: 19px }
h3 { font-size: 16px }
:is(h4, h5, h6) { font-size: 14px }
p { margin: 0 0 10px }
article > :first-child { margin-top: 0 }
img { max-width: 100%; height: auto }
table { max-width: 100%; margin: 0 0 10px; border-collapse: collapse }
:is(td, th) { padding: 4px 8px; border: 1px solid #cfcbc7; vertical-align: top }
:is(td, th) > p:last-child { margin: 0 }
pre { white-space: pre-wrap }
a { color: #0b6bcb }${DOCUMENT_LIST_CSS}`;

/** Where a link leads out of the document, the frame would show an error in its place. To another window it opens nothing. */
const keepWithin = (html: string) => html.replace(/<a (?=href="(?!#))/g, '<a target="_blank" ');

/** `html` is what the converter makes, in which every sign of the document's own texts is escaped. */
export function wrapDocumentHtml(html: string): string {
  const nonce = crypto.randomUUID().replaceAll('-', '');
  const policy = `default-src 'none'; img-src data: blob:; style-src 'unsafe-inline'; script-src 'nonce-${nonce}';`;
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<style>${DOCUMENT_CSS}</style>
</head>
<body>
<article data-zelu-document-body>${keepWithin(html)}</article>
<script nonce="${nonce}">${DOCUMENT_PREVIEW_SIZING_SCRIPT}</script>
</body>
</html>`;
}

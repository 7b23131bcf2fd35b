import type { SlideDeck, TableSheet } from '../../common/documents/content.ts';
import type { Page } from '../answers.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { sharedPage } from '../sharing/page.ts';
import { escapeHtml } from '../site-page.ts';
import type { DocumentPage } from './documents/order.ts';

/** A file's page as its link shows it. */

interface FileOfPage {
  readonly name: string;
  /** What browsers take it for. */
  readonly type: string;
  /** That of the link. */
  readonly key: string;
  /** Only for files of text. */
  readonly text?: string | undefined;
  /** Only for documents of office programs. */
  readonly document?: DocumentPage | undefined;
}

const PICTURES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif', 'image/bmp', 'image/svg+xml'];
/** Browsers play no others. Besides, the ending of a kind of film is that of program texts, too. */
const SOUNDS = ['audio/aac', 'audio/mp4', 'audio/mpeg', 'audio/ogg', 'audio/wav', 'audio/webm'];
const FILMS = ['video/mp4', 'video/ogg', 'video/quicktime', 'video/webm'];
const SHOWN = new Set([...PICTURES, ...SOUNDS, ...FILMS, 'application/pdf']);

const sheetsHtml = (sheets: readonly TableSheet[]): string =>
  sheets
    .map(({ name, rows, totalRows, truncated }) => {
      const [header = [], ...body] = rows.map((row) => row.map(escapeHtml));
      const write = (cells: readonly string[], tag: string) => `<tr>${cells.map((cell) => `<${tag}>${cell}</${tag}>`).join('')}</tr>`;
      const table = `<table>${write(header, 'th')}${body.map((row) => write(row, 'td')).join('')}</table>`;
      const cut = truncated ? `<p class="quiet">Showing the first ${body.length} of ${totalRows - 1} rows.</p>` : '';
      return `<h2>${escapeHtml(name)}</h2>${rows.length > 0 ? table + cut : '<p class="quiet">This sheet is empty.</p>'}`;
    })
    .join('');

const slidesHtml = ({ slides, truncated }: SlideDeck): string =>
  slides
    .map(({ index, title = '', lines }) => {
      const list = lines.length > 0 ? `<ul>${lines.map((line) => `<li>${escapeHtml(line)}</li>`).join('')}</ul>` : '';
      return `<section class="example"><small>Slide ${index}</small>${title && `<h2>${escapeHtml(title)}</h2>`}${list}</section>`;
    })
    .join('') + (truncated ? `<p class="quiet">Showing the first ${slides.length} slides.</p>` : '');

/** Whether browsers show the file by themselves, and nothing in it can run as a page. */
export const isShownByBrowsers = (type: string): boolean => SHOWN.has(type);

export function filePage({ name, type, key, text, document }: FileOfPage): Page {
  const title = escapeHtml(name);
  const address = (path: string) => `/m/share/${path}?k=${encodeURIComponent(key)}`;
  const show = (content: string, form?: 'wide') => sharedPage(title, `<h1>${title}</h1>${content}`, form);

  if (type === 'text/html' || document?.kind === 'docx') {
    const frame = `<iframe title="${title}" sandbox="allow-scripts" allow="fullscreen" referrerpolicy="no-referrer" src="${address('preview')}"></iframe>`;
    return show(frame, 'wide');
  }
  if (document) return show(document.kind === 'sheet' ? sheetsHtml(document.sheets) : slidesHtml(document.deck));
  if (type === 'application/pdf') return show(`<iframe title="${title}" src="${address('file')}"></iframe>`, 'wide');
  if (PICTURES.includes(type)) return show(`<img alt="${title}" src="${address('file')}">`);
  if (SOUNDS.includes(type)) return show(`<audio controls src="${address('file')}"></audio>`);
  if (FILMS.includes(type)) return show(`<video controls src="${address('file')}"></video>`);
  if (text === undefined) return show(`<p>This file can't be shown here.</p><p><a href="${address('file')}">Download</a></p>`);
  return show(
    type === 'text/markdown' ? `<article>${markdownToHtml(text)}</article>` : `<pre class="as-written">${escapeHtml(text)}</pre>`,
  );
}

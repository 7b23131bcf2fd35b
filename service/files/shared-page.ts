import type { Page } from '../answers.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { sharedPage } from '../sharing/page.ts';
import { escapeHtml } from '../site-page.ts';

/** A file's page as its link shows it. */

interface FileOfPage {
  readonly name: string;
  /** What browsers take it for. */
  readonly type: string;
  /** That of the link. */
  readonly key: string;
  /** Only for files of text. */
  readonly text?: string | undefined;
}

const PICTURES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif', 'image/bmp', 'image/svg+xml'];
/** Browsers play no others. Besides, the ending of a kind of film is that of program texts, too. */
const SOUNDS = ['audio/aac', 'audio/mp4', 'audio/mpeg', 'audio/ogg', 'audio/wav', 'audio/webm'];
const FILMS = ['video/mp4', 'video/ogg', 'video/quicktime', 'video/webm'];
const SHOWN = new Set([...PICTURES, ...SOUNDS, ...FILMS, 'application/pdf']);

/** Whether browsers show the file by themselves, and nothing in it can run as a page. */
export const isShownByBrowsers = (type: string): boolean => SHOWN.has(type);

export function filePage({ name, type, key, text }: FileOfPage): Page {
  const title = escapeHtml(name);
  const address = (path: string) => `/m/share/${path}?k=${encodeURIComponent(key)}`;
  const show = (content: string, form?: 'wide') => sharedPage(title, `<h1>${title}</h1>${content}`, form);

  if (type === 'text/html') {
    const frame = `<iframe title="${title}" sandbox="allow-scripts" allow="fullscreen" referrerpolicy="no-referrer" src="${address('preview')}"></iframe>`;
    return show(frame, 'wide');
  }
  if (type === 'application/pdf') return show(`<iframe title="${title}" src="${address('file')}"></iframe>`, 'wide');
  if (PICTURES.includes(type)) return show(`<img alt="${title}" src="${address('file')}">`);
  if (SOUNDS.includes(type)) return show(`<audio controls src="${address('file')}"></audio>`);
  if (FILMS.includes(type)) return show(`<video controls src="${address('file')}"></video>`);
  if (text === undefined) return show(`<p>This file can't be shown here.</p><p><a href="${address('file')}">Download</a></p>`);
  return show(
    type === 'text/markdown' ? `<article>${markdownToHtml(text)}</article>` : `<pre class="as-written">${escapeHtml(text)}</pre>`,
  );
}

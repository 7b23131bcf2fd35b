import { PDF_HOST, PREVIEW_HOST } from './addresses.ts';
import { writePolicy } from './content-security-policy.ts';

/**
 * The page that draws PDF files, in a frame. Whoever wrote a file can make it as intricate as they like, so the page has a process
 * of its own, and reaches nothing but the file whose address it was given.
 */

const PDF_ORIGIN = `http://${PDF_HOST}`;

export const pdfPageAddress = (file: string) => `${PDF_ORIGIN}/#${file}`;

/** What the page tells the one around it. */
export type PdfPageMessage =
  | { readonly type: 'zelu:pdf-drawn' | 'zelu:pdf-failed' }
  /** The user has pressed a link that leads out of the file. */
  | { readonly type: 'zelu:pdf-link'; readonly url: string };

export const PDF_PAGE_HEADERS = {
  // In the sandbox, the page's own files come from elsewhere.
  'Access-Control-Allow-Origin': '*',
  'Content-Security-Policy': writePolicy({
    'default-src': ["'none'"],
    // Some pictures are unpacked by WebAssembly, in a worker, which a sandbox can start only from a "blob:" address.
    'script-src': [PDF_ORIGIN, "'wasm-unsafe-eval'"],
    'worker-src': ['blob:'],
    'style-src': [PDF_ORIGIN, "'unsafe-inline'"],
    'img-src': [PDF_ORIGIN, 'data:', 'blob:'],
    'font-src': ['data:'],
    'connect-src': [PDF_ORIGIN, `http://${PREVIEW_HOST}/pdf/`],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
    sandbox: ['allow-scripts'],
  }),
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
} as const;

import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import type { PDFDocumentProxy } from 'pdfjs-dist';
import { paragraphsOf } from './pdf-paragraphs.ts';

/** Reads the texts of PDF files, page by page. */

/** Only who draws pages needs more of these, but the package asks for them as it is loaded. */
const STAND_INS = { DOMMatrix: class {}, ImageData: class {}, Path2D: class {} };

async function openPdf(data: Uint8Array): Promise<PDFDocumentProxy> {
  Object.assign(globalThis, STAND_INS);
  // The package does its work in this file. Once it is there, no further thread is started for it.
  // @ts-expect-error: It has no types.
  await import('pdfjs-dist/legacy/build/pdf.worker.mjs');
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs');
  const directory = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'));
  // Chinese, Japanese and Korean fonts name their letters by tables that are no part of the file.
  return getDocument({ data, cMapUrl: join(directory, 'cmaps/'), disableFontFace: true, useSystemFonts: false, verbosity: 0 }).promise;
}

export async function* pdfPages(data: Uint8Array): AsyncGenerator<string> {
  const pdf = await openPdf(data);
  for (let number = 1; number <= pdf.numPages; number++) {
    const page = await pdf.getPage(number);
    const { items } = await page.getTextContent();
    yield paragraphsOf(items.flatMap((item) => ('str' in item ? item : []))).join('\n\n');
    page.cleanup();
  }
}

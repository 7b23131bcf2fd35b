import { slidesFromPptxBuffer } from '../../../common/documents/slides.ts';
import { type TableLimits, tableSheetsFromBuffer } from '../../../common/documents/tables.ts';
import { DocumentTooLarge } from '../../../common/documents/too-large.ts';
import { docxHtmlFromBuffer } from '../../../common/documents/word.ts';
import type { DocumentKind } from '../../../common/file-types.ts';
import type { DocumentPage, DocumentText } from './order.ts';
import { pdfPages } from './pdf.ts';
import { textOfSheets, textOfSlides, textOfWordHtml } from './plain.ts';

/** Reads a document, be it for searches or for its page. */

/** Rows of a few cells come to the longest text that is kept before this. */
const TABLE_LIMITS: TableLimits = { sheets: 100, rows: 50_000, columns: 200 };
const MANY = 10_000;

async function* partsOf(kind: DocumentKind, bytes: Uint8Array): AsyncGenerator<string> {
  if (kind === 'pdf') yield* pdfPages(bytes);
  if (kind === 'docx') yield textOfWordHtml(await docxHtmlFromBuffer(bytes, true));
  if (kind === 'sheet') yield textOfSheets(await tableSheetsFromBuffer('sheet', bytes, TABLE_LIMITS));
  if (kind === 'slides') yield textOfSlides(await slidesFromPptxBuffer(bytes, MANY, MANY));
}

/** Office programs put a document with a password into a container of another kind. */
const isLocked = (failure: unknown, bytes: Buffer) =>
  (failure as Error).name === 'PasswordException' ||
  /password/i.test((failure as Error).message) ||
  bytes.includes(Buffer.from('EncryptedPackage', 'utf16le'));

/** The names of an archive's parts aren't packed. */
const hasPictures = (kind: DocumentKind, bytes: Buffer) => kind === 'pdf' || bytes.includes('/media/');

/** All that it says, or its beginning where that is longer than `longest` or takes more than `patienceMs`. */
export async function readDocumentText(kind: DocumentKind, bytes: Buffer, longest: number, patienceMs: number): Promise<DocumentText> {
  const end = performance.now() + patienceMs;
  // The reader of PDF files takes what it is given along.
  const own = new Uint8Array(bytes);
  let text = '';
  try {
    for await (const part of partsOf(kind, own)) {
      text += `${part}\n\n`;
      if (text.length > longest || performance.now() > end) break;
    }
  } catch (failure) {
    if (failure instanceof DocumentTooLarge) return { unread: 'long' };
    // Of a damaged file, the pages before the damage can be read.
    if (!text.trim()) return { unread: isLocked(failure, bytes) ? 'locked' : 'broken' };
  }
  text = text.trim().slice(0, longest);
  return !text && hasPictures(kind, bytes) ? { unread: 'pictures' } : { text };
}

export async function readDocumentPage(kind: Exclude<DocumentKind, 'pdf'>, bytes: Uint8Array): Promise<DocumentPage> {
  if (kind === 'docx') return { kind, html: await docxHtmlFromBuffer(bytes) };
  if (kind === 'sheet') return { kind, sheets: await tableSheetsFromBuffer('sheet', bytes) };
  return { kind, deck: await slidesFromPptxBuffer(bytes) };
}

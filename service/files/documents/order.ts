import type { SlideDeck, TableSheet } from '../../../common/documents/content.ts';
import type { DocumentKind } from '../../../common/file-types.ts';
import { isOutOfMemory, runThread } from '../../worker-thread.ts';

/** Has documents read beside the service, which answers others meanwhile. */

/** Why a document has no text. */
export type Unread = 'locked' | 'broken' | 'pictures' | 'long';

export type DocumentText = { readonly text: string } | { readonly unread: Unread };

/** What Zelu shows of a document. Browsers show PDF files by themselves. */
export type DocumentPage =
  | { readonly kind: 'docx'; readonly html: string }
  | { readonly kind: 'sheet'; readonly sheets: readonly TableSheet[] }
  | { readonly kind: 'slides'; readonly deck: SlideDeck };

export interface DocumentOrder {
  readonly path: string;
  readonly kind: DocumentKind;
  /** For the text only: what is longer is cut. */
  readonly longest?: number;
  readonly patienceMs: number;
}

const PATIENCE_MS = 30_000;
/** By then the thread answers with what it has read. */
const READING_MS = 20_000;

const readBeside = <Answer>(order: Omit<DocumentOrder, 'patienceMs'>): Promise<Answer> =>
  runThread('document-worker.js', { ...order, patienceMs: READING_MS }, AbortSignal.timeout(PATIENCE_MS));

export async function orderText(path: string, kind: DocumentKind, longest: number): Promise<DocumentText> {
  try {
    return await readBeside({ path, kind, longest });
  } catch (failure) {
    if (isOutOfMemory(failure) || (failure as Error).name === 'AbortError') return { unread: 'long' };
    throw failure;
  }
}

/** Nothing for a document that can't be shown. */
export const orderPage = (path: string, kind: DocumentKind): Promise<DocumentPage | undefined> =>
  readBeside<DocumentPage | undefined>({ path, kind }).catch(() => undefined);

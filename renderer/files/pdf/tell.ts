import type { PdfPageMessage } from '../../../common/pdf-page.ts';

/** Tells the page around the frame. */
export const tell = (message: PdfPageMessage) => parent.postMessage(message, '*');

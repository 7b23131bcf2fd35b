import { convertToHtml, images } from 'mammoth';
import { refuseTooLarge } from './packed.ts';

/** Reads Word documents. */

const withoutPictures = { convertImage: images.imgElement(async () => ({ src: '' })) };

/** As HTML, in which every sign of the document's own texts is escaped. */
export async function docxHtmlFromBuffer(bytes: Uint8Array<ArrayBuffer>, isForReading = false): Promise<string> {
  await refuseTooLarge(bytes);
  // In pages the converter takes the one, and in Node the other.
  const input = { arrayBuffer: bytes.buffer, buffer: bytes };
  return (await convertToHtml(input, isForReading ? withoutPictures : {})).value;
}

import { convertToHtml, images } from 'mammoth';
import { countedArchive } from './packed.ts';

/** Reads Word documents. */

const withoutPictures = { convertImage: images.imgElement(async () => ({ src: '' })) };

/** As HTML, in which every sign of the document's own texts is escaped. */
export async function docxHtmlFromBuffer(bytes: Uint8Array, isForReading = false): Promise<string> {
  const archive = await countedArchive(bytes);
  // In pages the converter takes the one, and in Node the other.
  const input = { arrayBuffer: archive.buffer, buffer: archive };
  return (await convertToHtml(input, isForReading ? withoutPictures : {})).value;
}

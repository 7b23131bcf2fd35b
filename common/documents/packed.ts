import JsZip, { type JSZipObject, type JSZipStreamHelper } from 'jszip';
import { DocumentTooLarge } from './too-large.ts';

/**
 * Office documents are zip archives. A small one can unpack to gigabytes and say that it holds next to nothing, so what
 * really comes out is counted.
 */

const MIB = 1024 * 1024;
/** A megabyte of a workbook takes five in memory. */
const MOST_BYTES = 256 * MIB;

/** Hands over a part of an archive piece by piece, and answers false once that comes to more than `mostBytes`. */
function unpack(part: JSZipObject, mostBytes: number, take: (piece: Uint8Array) => void): Promise<boolean> {
  // The package describes this method, but its types leave it out.
  const { internalStream } = part as unknown as { internalStream(type: 'uint8array'): JSZipStreamHelper<Uint8Array> };
  return new Promise((resolve, reject) => {
    let size = 0;
    const stream = internalStream.call(part, 'uint8array');
    stream
      .on('data', (piece) => {
        size += piece.length;
        if (size <= mostBytes) return take(piece);
        stream.pause();
        resolve(false);
      })
      .on('error', reject)
      .on('end', () => resolve(true))
      .resume();
  });
}

/** Nothing for a part of more than `mostBytes`. */
export async function unpackText(part: JSZipObject, mostBytes: number): Promise<string | undefined> {
  const decoder = new TextDecoder();
  let text = '';
  const isWhole = await unpack(part, mostBytes, (piece) => {
    text += decoder.decode(piece, { stream: true });
  });
  return isWhole ? text + decoder.decode() : undefined;
}

export const isPacked = ([first, second]: Uint8Array): boolean => first === 0x50 && second === 0x4b;

/**
 * For readers that unpack all of an archive by themselves: the same archive, if that isn't too much. It is written anew, since
 * it can name sizes and contents in two places, of which a reader may take the other one for true.
 */
export async function countedArchive(bytes: Uint8Array, mostBytes = MOST_BYTES): Promise<Uint8Array<ArrayBuffer>> {
  const archive = await JsZip.loadAsync(bytes);
  let left = mostBytes;
  for (const part of Object.values(archive.files)) {
    const isWhole = await unpack(part, left, ({ length }) => {
      left -= length;
    });
    if (!isWhole) throw new DocumentTooLarge('The document unpacks to too much');
  }
  // What is packed in this way already is only copied.
  return (await archive.generateAsync({ type: 'uint8array', compression: 'DEFLATE' })) as Uint8Array<ArrayBuffer>;
}

import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';

const FILE_TYPE = 0xf000;
const SYMBOLIC_LINK = 0xa000;

export interface UnpackOptions {
  readonly signal?: AbortSignal;
  /** An archive that says to unpack to more is refused. */
  readonly maxBytes?: number;
}

/**
 * Unpacks a ZIP archive into a folder, and has all of it on the disk before it answers. No file can get outside, and none can lead
 * there. The archive's own faults end it, among them names that lead out of the folder, and entries longer than they say.
 */
export async function unpack(archive: string, directory: string, { signal, maxBytes = Infinity }: UnpackOptions = {}): Promise<void> {
  const { openPromise } = await import('yauzl');
  const zip = await openPromise(archive, { autoClose: false });
  try {
    await mkdir(directory, { recursive: true, mode: 0o700 });
    let extracted = 0;
    for await (const entry of zip.eachEntry()) {
      signal?.throwIfAborted();
      const { fileName, uncompressedSize, externalFileAttributes } = entry;
      const mode = externalFileAttributes >>> 16;
      extracted += uncompressedSize;
      if ((mode & FILE_TYPE) === SYMBOLIC_LINK) throw new Error(`The archive holds a link: ${fileName}`);
      if (extracted > maxBytes) throw new Error('The archive holds too much');
      const path = join(directory, fileName);
      await mkdir(fileName.endsWith('/') ? path : dirname(path), { recursive: true });
      if (fileName.endsWith('/')) continue;
      const output = createWriteStream(path, { flags: 'wx', mode: mode & 0o777 || 0o644, flush: true });
      await pipeline(await zip.openReadStreamPromise(entry), output, { signal });
    }
  } finally {
    zip.close();
  }
}

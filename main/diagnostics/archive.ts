import { randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { type PassThrough, Readable } from 'node:stream';
import { finished, pipeline } from 'node:stream/promises';
import { ZipFile } from 'yazl';

export interface ArchiveEntry {
  readonly name: string;
  readonly bytes: Uint8Array;
}

/** The bytes that are compressed in one step, outside the main thread. */
const PIECE_LENGTH = 64 * 1024;

/** Writes the entries as one zip archive, which only its owner may read. It appears when it is whole. */
export async function writeDiagnosticArchiveAtomic(path: string, entries: AsyncIterable<ArchiveEntry>): Promise<void> {
  const work = join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);
  try {
    await pipeline(zip(entries), createWriteStream(work, { flags: 'wx', mode: 0o600, flush: true }));
    await rename(work, path);
  } catch (failure) {
    await rm(work, { force: true }).catch(() => {}); // The first failure tells more.
    throw failure;
  }
}

/** Takes each entry only when the one before it has been read, so that few are in memory at a time. */
function zip(entries: AsyncIterable<ArchiveEntry>): Readable {
  const archive = new ZipFile();
  const output = archive.outputStream as PassThrough;
  const fill = async () => {
    for await (const { name, bytes } of entries) {
      const pieces = Readable.from(piecesOf(bytes));
      archive.addReadStream(pieces, name);
      await finished(pieces);
    }
    archive.end();
  };
  fill().catch((failure) => output.destroy(failure));
  return output;
}

function* piecesOf(bytes: Uint8Array): Generator<Uint8Array> {
  for (let start = 0; start < bytes.length; start += PIECE_LENGTH) yield bytes.subarray(start, start + PIECE_LENGTH);
}

import { createReadStream } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { writeArchive } from './archive.ts';
import { NoArchive } from './message.ts';
import type { ReadingAnswer, ReadingOrder } from './read-archive.ts';
import { readMailbox } from './read-mailbox.ts';
import { readWorkspace } from './read-workspace.ts';

/** Reads one archive beside the service. */

const CHUNK_BYTES = 1024 * 1024;

async function read({ kind, from, to, email }: ReadingOrder): Promise<ReadingAnswer> {
  const messages = kind === 'mailbox' ? readMailbox(createReadStream(from, { highWaterMark: CHUNK_BYTES })) : readWorkspace(from);
  try {
    return { count: await writeArchive(to, messages, email) };
  } catch (failure) {
    if (failure instanceof NoArchive) return { isTooLarge: failure.isTooLarge };
    throw failure;
  }
}

parentPort?.postMessage(await read(workerData as ReadingOrder));

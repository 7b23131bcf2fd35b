import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { type ArchiveKind, NoArchive } from './message.ts';

export interface ReadingOrder {
  readonly kind: ArchiveKind;
  /** The archive. */
  readonly from: string;
  /** The database that is made of it. */
  readonly to: string;
  /** The user's own address. */
  readonly email: string;
}

/** How many messages there are, or why it is no archive. */
export type ReadingAnswer = { readonly count: number } | { readonly isTooLarge: boolean };

const resourceLimits = { maxOldGenerationSizeMb: 1024 };

/** Makes a database of an archive, beside the service. Fails with `NoArchive` for another file. */
export async function readArchive(workerData: ReadingOrder): Promise<void> {
  const worker = new Worker(new URL('archive-worker.js', import.meta.url), { workerData, resourceLimits });
  try {
    const [answer] = (await once(worker, 'message')) as [ReadingAnswer];
    if (!('count' in answer)) throw new NoArchive(answer.isTooLarge);
  } catch (failure) {
    throw (failure as { code?: unknown }).code === 'ERR_WORKER_OUT_OF_MEMORY' ? new NoArchive(true) : failure;
  } finally {
    void worker.terminate();
  }
}

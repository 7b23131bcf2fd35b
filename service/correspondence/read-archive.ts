import { isOutOfMemory, runThread } from '../worker-thread.ts';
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

/** Makes a database of an archive, beside the service. Fails with `NoArchive` for another file, and once the signal ends it. */
export async function readArchive(order: ReadingOrder, signal?: AbortSignal): Promise<void> {
  try {
    const answer = await runThread<ReadingAnswer>('archive-worker.js', order, signal);
    if (!('count' in answer)) throw new NoArchive(answer.isTooLarge);
  } catch (failure) {
    throw isOutOfMemory(failure) ? new NoArchive(true) : failure;
  }
}

import { once } from 'node:events';
import { Worker } from 'node:worker_threads';

const resourceLimits = { maxOldGenerationSizeMb: 1024 };

/**
 * Has a script beside the service do one piece of work, and answers its first message. The thread ends with that, or with the
 * signal. What it prints is lost: packages say there what nobody can act on.
 */
export async function runThread<Answer>(script: string, workerData: unknown, signal?: AbortSignal): Promise<Answer> {
  signal?.throwIfAborted();
  const worker = new Worker(new URL(script, import.meta.url), { workerData, resourceLimits, stdout: true, stderr: true });
  try {
    const [answer] = await once(worker, 'message', { signal });
    return answer as Answer;
  } finally {
    void worker.terminate();
  }
}

export const isOutOfMemory = (failure: unknown): boolean => (failure as { code?: unknown }).code === 'ERR_WORKER_OUT_OF_MEMORY';

import { readFile } from 'node:fs/promises';
import { parentPort, workerData } from 'node:worker_threads';
import type { DocumentOrder } from './order.ts';
import { readDocumentPage, readDocumentText } from './read.ts';

/** Reads one document beside the service. */

const { path, kind, longest, patienceMs } = workerData as DocumentOrder;
const bytes = await readFile(path);
const read = () => {
  if (longest !== undefined) return readDocumentText(kind, bytes, longest, patienceMs);
  return kind === 'pdf' ? undefined : readDocumentPage(kind, bytes).catch(() => undefined);
};
parentPort?.postMessage(await read());

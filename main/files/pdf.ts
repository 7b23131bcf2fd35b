import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { Desktop } from '../../platform/desktop/api.ts';

/** Prints a text. It becomes a document beside this process, which a long one would hold up. */
export async function* renderMarkdownPdf(
  desktop: Pick<Desktop, 'printToPdf'>,
  markdown: string,
  title: string,
): AsyncGenerator<Uint8Array> {
  const worker = new Worker(new URL('printable-worker.js', import.meta.url), { workerData: { markdown, title } });
  // Fails with what the worker throws.
  const [html] = await once(worker, 'message');
  yield* desktop.printToPdf(html);
}

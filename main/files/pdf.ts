import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { withTimeLimit } from '../../common/time.ts';
import type { Desktop } from '../../platform/desktop/api.ts';

/** Some texts would keep their reader busy for hours, and take all memory. */
const PATIENCE_MS = 60_000;
const resourceLimits = { maxOldGenerationSizeMb: 1024 };

/** Prints a text. It becomes a document beside this process, which a long one would hold up. */
export async function* renderMarkdownPdf(
  desktop: Pick<Desktop, 'printToPdf'>,
  markdown: string,
  title: string,
): AsyncGenerator<Uint8Array> {
  const worker = new Worker(new URL('printable-worker.js', import.meta.url), { workerData: { markdown, title }, resourceLimits });
  try {
    yield* desktop.printToPdf(await readHtml(worker));
  } finally {
    void worker.terminate();
  }
}

async function readHtml(worker: Worker): Promise<string> {
  try {
    const [html] = await withTimeLimit(once(worker, 'message'), PATIENCE_MS, () => new Error('The reader was ended'));
    return html;
  } catch (cause) {
    // What the reader says is for those who use it.
    throw new Error('This text is too intricate to print.', { cause });
  }
}

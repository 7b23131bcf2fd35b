import workerAddress from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import { tell } from './tell.ts';

/**
 * Shows the PDF file whose address stands behind the "#" of the page's own. The file, what reads it and what draws it come at the
 * same time.
 */

/** In the sandbox, a worker can only begin as a piece of text, and that only loads its code. It says when it can be asked. */
async function startWorker(): Promise<Worker> {
  const start = new Blob([`import(${JSON.stringify(new URL(workerAddress, location.href).href)})`], { type: 'text/javascript' });
  const worker = new Worker(URL.createObjectURL(start));
  await new Promise((resolve) => worker.addEventListener('message', resolve, { once: true }));
  return worker;
}

async function read(file: string): Promise<ArrayBuffer> {
  const answer = await fetch(file);
  return answer.arrayBuffer();
}

Promise.all([import('./viewer.ts'), read(location.hash.slice(1)), startWorker()])
  .then(([{ drawPdf }, data, worker]) => drawPdf(data, worker))
  .catch(() => tell({ type: 'zelu:pdf-failed' }));

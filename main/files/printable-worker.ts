import { parentPort, workerData } from 'node:worker_threads';
import { buildMarkdownPdfHtml } from './printable.ts';

parentPort?.postMessage(buildMarkdownPdfHtml(workerData.markdown, workerData.title));

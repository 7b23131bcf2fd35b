import { DocumentTooLarge } from '../../../common/documents/too-large.ts';
import { withTimeLimit } from '../../../common/time.ts';

/**
 * Work on documents that takes seconds and hundreds of megabytes happens in a worker of its own, which ends afterwards:
 * the page goes on, and gets all of its memory back.
 */

type Answer<Result> = { readonly result: Result } | { readonly failure: string; readonly isTooLarge: boolean };

/** In a worker: answers its one request. */
export function answerWith<Request, Result>(work: (request: Request) => Result | Promise<Result>): void {
  self.onmessage = async ({ data }: MessageEvent<Request>) => {
    const answer = (answer: Answer<Result>) => self.postMessage(answer);
    try {
      answer({ result: await work(data) });
    } catch (error) {
      answer({ failure: String(error), isTooLarge: error instanceof DocumentTooLarge });
    }
  };
}

export interface DocumentRequest {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly kind?: string;
}

/** A document can be made to keep its reader busy for hours. */
const PATIENCE_MS = 60_000;

/** In the page: sends a request with bytes, which go over to the worker. Fails with `DocumentTooLarge` where they unpack to too much. */
export async function askWorker<Result>(worker: Worker, request: DocumentRequest): Promise<Result> {
  try {
    const answered = new Promise<Answer<Result>>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message || 'The worker did not start'));
      worker.postMessage(request, [request.bytes.buffer]);
    });
    const answer = await withTimeLimit(answered, PATIENCE_MS, () => new Error('The worker takes too long'));
    if ('failure' in answer) throw answer.isTooLarge ? new DocumentTooLarge(answer.failure) : new Error(answer.failure);
    return answer.result;
  } finally {
    worker.terminate();
  }
}

import { createHash } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import { createLogger } from '../../common/logger.ts';
import type { StreamEvent } from '../../common/service.ts';
import { type ResourceDownloadChunk, ResourceError } from '../../common/services/resource/resource.ts';
import type { ZeluClient } from '../native/client.ts';

const logger = createLogger('resource');

/** The most that is read into memory at once. */
export const RESOURCE_READ_MAX_BYTES = 512 * 1024 * 1024;

type DownloadFailure = 'unavailable' | 'not-found' | 'invalid' | 'rejected' | 'too-large';

export class ResourceDownloadError extends Error {
  readonly reason: DownloadFailure;

  constructor(reason: DownloadFailure, message: string) {
    super(message);
    this.name = 'ResourceDownloadError';
    this.reason = reason;
  }
}

const REJECTED = ['rejected', 'the download was refused'] as const;
const FAILURES: Readonly<Record<number, readonly [DownloadFailure, string]>> = {
  [ResourceError.RESOURCE_ERROR_INVALID_INPUT]: ['invalid', 'the resource id is invalid'],
  [ResourceError.RESOURCE_ERROR_NOT_FOUND]: ['not-found', 'the resource was not found'],
  [ResourceError.RESOURCE_ERROR_UNAVAILABLE]: ['unavailable', 'the resource could not be reached'],
};

function chunkFailure({ error, errorMessage }: ResourceDownloadChunk): ResourceDownloadError | undefined {
  if (error === ResourceError.RESOURCE_ERROR_UNSPECIFIED || error === ResourceError.RESOURCE_ERROR_OK) return undefined;
  const [reason, message] = FAILURES[error] ?? REJECTED;
  return new ResourceDownloadError(reason, errorMessage || message);
}

const unavailable = (message: string) => new ResourceDownloadError('unavailable', message);
const cancelled = () => unavailable('the download was cancelled');
const tooLarge = (maxBytes: number) => new ResourceDownloadError('too-large', `the resource is larger than ${maxBytes} bytes`);

export interface DownloadOptions {
  readonly maxBytes?: number;
  readonly signal?: AbortSignal;
}

interface DownloadHeaders {
  readonly contentType: string;
  /** Missing where the service doesn't know it. */
  readonly totalSize?: number;
}

interface ResourceDownload {
  readonly headers: Promise<DownloadHeaders>;
  /** For one reader, once. What has come before a failure is handed out first. */
  readonly chunks: AsyncIterable<Uint8Array>;
}

/** What has come of a file and waits for its reader. */
class Arrivals {
  readonly headers: Promise<DownloadHeaders>;
  readonly #maxBytes: number;
  readonly #waiting: Uint8Array[] = [];
  #received = 0;
  #hasBegun = false;
  #end: { readonly failure: Error | undefined } | undefined;
  #resolveHeaders = (_: DownloadHeaders) => {};
  #rejectHeaders = (_: Error) => {};
  #wakeReader = () => {};

  constructor(maxBytes: number) {
    this.#maxBytes = maxBytes;
    this.headers = new Promise((resolve, reject) => {
      this.#resolveHeaders = resolve;
      this.#rejectHeaders = reject;
    });
    this.headers.catch(() => {}); // Not everybody asks for them.
  }

  take(event: StreamEvent<ResourceDownloadChunk>): void {
    if (this.#end) return;
    if (event.type === 'failed') this.end(unavailable(describeError(event.error)));
    else if (event.type === 'completed') this.end(unavailable('the download ended early'));
    else this.#add(event.value);
  }

  /** Only the first end counts. */
  end(failure?: Error): void {
    if (this.#end) return;
    this.#end = { failure };
    if (failure) this.#rejectHeaders(failure);
    this.#wakeReader();
  }

  async *read(): AsyncGenerator<Uint8Array> {
    while (true) {
      const next = this.#waiting.shift();
      if (next) yield next;
      else if (this.#end?.failure) throw this.#end.failure;
      else if (this.#end) return;
      else
        await new Promise<void>((resolve) => {
          this.#wakeReader = resolve;
        });
    }
  }

  #add(chunk: ResourceDownloadChunk): void {
    const { data, totalSize, contentType, done } = chunk;
    if (!this.#hasBegun) {
      this.#hasBegun = true;
      if ((totalSize ?? 0) > this.#maxBytes) return this.end(tooLarge(this.#maxBytes));
      this.#resolveHeaders({ contentType, ...(totalSize !== undefined && { totalSize }) });
    }
    this.#received += data.length;
    const failure = chunkFailure(chunk) ?? (this.#received > this.#maxBytes ? tooLarge(this.#maxBytes) : undefined);
    if (failure) return this.end(failure);
    if (data.length > 0) this.#waiting.push(data);
    if (done) this.end();
    else this.#wakeReader();
  }
}

/** Opens the contents of a stored file. The service isn't held back: what nobody has taken yet waits in memory. */
export function openResourceDownload(
  { resource }: Pick<ZeluClient, 'resource'>,
  resourceId: string,
  { maxBytes = Infinity, signal }: DownloadOptions = {},
): ResourceDownload {
  const arrivals = new Arrivals(maxBytes);
  const stream = new Disposers();
  stream.add(resource.downloadResource({ resourceId }, (event) => arrivals.take(event)));
  const cancel = () => {
    arrivals.end(cancelled());
    stream.dispose();
  };
  signal?.addEventListener('abort', cancel, { once: true });
  stream.add(() => signal?.removeEventListener('abort', cancel));
  if (signal?.aborted) cancel();

  async function* chunks(): AsyncGenerator<Uint8Array> {
    try {
      yield* arrivals.read();
    } finally {
      arrivals.end();
      stream.dispose();
    }
  }
  return { headers: arrivals.headers, chunks: chunks() };
}

/** The whole contents of a stored file. */
export async function readResourceBytes(
  client: Pick<ZeluClient, 'resource'>,
  resourceId: string,
  { maxBytes = RESOURCE_READ_MAX_BYTES, signal }: DownloadOptions = {},
): Promise<{ data: Uint8Array; contentType: string }> {
  const { headers, chunks } = openResourceDownload(client, resourceId, { maxBytes, signal });
  const parts: Uint8Array[] = [];
  // To digest all at once would hold this process up.
  const digest = createHash('sha256');
  for await (const part of chunks) {
    parts.push(part);
    digest.update(part);
  }
  const { contentType } = await headers;
  const data = await join(parts);
  if (signal?.aborted) throw cancelled();
  logger.info(`resource body read id=${resourceId} bytes=${data.length} sha256=${digest.digest('hex')}`);
  return { data, contentType };
}

/** Lets others have their turn after each part: a large file is long to copy. */
async function join(parts: readonly Uint8Array[]): Promise<Uint8Array> {
  const data = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let at = 0;
  for (const part of parts) {
    data.set(part, at);
    at += part.length;
    await setImmediate();
  }
  return data;
}

import { createHash } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import { describeError } from '../../common/describe-error.ts';
import { Disposers } from '../../common/disposers.ts';
import { createLogger } from '../../common/logger.ts';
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

/** Opens the contents of a stored file. The service isn't held back: what nobody has taken yet waits in memory. */
export function openResourceDownload(
  { resource }: Pick<ZeluClient, 'resource'>,
  resourceId: string,
  { maxBytes = Infinity, signal }: DownloadOptions = {},
): ResourceDownload {
  let resolveHeaders = (_: DownloadHeaders) => {};
  let rejectHeaders = (_: Error) => {};
  const headers = new Promise<DownloadHeaders>((resolve, reject) => {
    resolveHeaders = resolve;
    rejectHeaders = reject;
  });
  headers.catch(() => {}); // Not everybody asks for them.
  const stream = new Disposers();
  const queue: Uint8Array[] = [];
  let received = 0;
  let outcome: { readonly failure?: Error } | undefined;
  let wake = () => {};

  const settle = (failure?: Error) => {
    if (outcome) return;
    outcome = { failure };
    if (failure) rejectHeaders(failure);
    wake();
  };
  const take = (chunk: ResourceDownloadChunk, isFirst: boolean) => {
    const { data, totalSize, contentType, done } = chunk;
    if (isFirst) {
      if ((totalSize ?? 0) > maxBytes) return settle(tooLarge(maxBytes));
      resolveHeaders({ contentType, ...(totalSize !== undefined && { totalSize }) });
    }
    const failure = chunkFailure(chunk);
    if (failure) return settle(failure);
    received += data.length;
    if (received > maxBytes) return settle(tooLarge(maxBytes));
    if (data.length > 0) queue.push(data);
    if (done) settle();
    else wake();
  };

  let isFirst = true;
  stream.add(
    resource.downloadResource({ resourceId }, (event) => {
      if (outcome) return;
      if (event.type === 'failed') return settle(unavailable(describeError(event.error)));
      if (event.type === 'completed') return settle(unavailable('the download ended early'));
      take(event.value, isFirst);
      isFirst = false;
    }),
  );
  const cancel = () => {
    settle(unavailable('the download was cancelled'));
    stream.dispose();
  };
  signal?.addEventListener('abort', cancel, { once: true });
  stream.add(() => signal?.removeEventListener('abort', cancel));
  if (signal?.aborted) cancel();

  async function* chunks(): AsyncGenerator<Uint8Array> {
    try {
      while (true) {
        const next = queue.shift();
        if (next) yield next;
        else if (outcome?.failure) throw outcome.failure;
        else if (outcome) return;
        else
          await new Promise<void>((resolve) => {
            wake = resolve;
          });
      }
    } finally {
      settle();
      stream.dispose();
    }
  }
  return { headers, chunks: chunks() };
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

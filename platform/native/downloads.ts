import { setImmediate } from 'node:timers/promises';
import { pathSegment, urlOf } from '../../common/server/url.ts';
import type { Implementation } from '../../common/service-host.ts';
import { type Resource, ResourceDownloadChunk, ResourceError } from '../../common/services/resource/resource.ts';
import type { Session } from './session.ts';

const CHUNK_BYTES = 256 * 1024;

export interface DownloadOptions {
  readonly fetch: typeof fetch;
  readonly session: Pick<Session, 'accessToken' | 'refresh'>;
  readonly agentServer: () => string;
}

const ERRORS: Readonly<Record<number, number>> = {
  400: ResourceError.RESOURCE_ERROR_INVALID_INPUT,
  404: ResourceError.RESOURCE_ERROR_NOT_FOUND,
};

/** Brings stored files by a request of its own for each, so that none of them holds up the line to the service. */
export function downloadMethods(options: DownloadOptions): Implementation<typeof Resource, void> {
  return {
    downloadResource({ resourceId }, emit, _, end) {
      const stop = new AbortController();
      const deliver = (chunk: Partial<ResourceDownloadChunk>) => {
        if (!stop.signal.aborted) emit(ResourceDownloadChunk.create(chunk));
      };
      void request(options, resourceId, stop.signal)
        .then((response) => passOn(response, deliver, stop.signal))
        // What `fetch` says of a lost connection would tell nobody anything.
        .catch(() => deliver({ error: ResourceError.RESOURCE_ERROR_UNAVAILABLE }))
        .then(end);
      return () => stop.abort();
    },
  };
}

/** A refused token is replaced once. */
async function request({ fetch, session, agentServer }: DownloadOptions, id: string, signal: AbortSignal): Promise<Response> {
  const ask = (token: string) =>
    fetch(urlOf(agentServer(), `/agent/resource/${pathSegment(id)}`), {
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      signal,
    });
  const { accessToken } = await session.accessToken();
  const response = await ask(accessToken);
  if (response.status !== 401) return response;
  const fresh = await session.refresh(accessToken);
  return fresh.accessToken ? ask(fresh.accessToken) : response;
}

async function passOn(response: Response, deliver: (chunk: Partial<ResourceDownloadChunk>) => void, signal: AbortSignal): Promise<void> {
  const { status, headers, body } = response;
  if (!response.ok) {
    const { message } = (await response.json().catch(() => ({}))) as { message?: unknown };
    const error = status >= 500 ? ResourceError.RESOURCE_ERROR_UNAVAILABLE : (ERRORS[status] ?? ResourceError.RESOURCE_ERROR_REJECTED);
    return deliver({ error, errorMessage: typeof message === 'string' ? message : '' });
  }
  const length = headers.get('Content-Length');
  const totalSize = length === null ? undefined : Number(length);
  let offset = 0;
  const contentType = () => (offset === 0 ? (headers.get('Content-Type') ?? '') : '');
  for await (const part of body ?? []) {
    for (let at = 0; at < part.length; at += CHUNK_BYTES) {
      const data = part.subarray(at, at + CHUNK_BYTES);
      deliver({ data, offset, totalSize, contentType: contentType() });
      offset += data.length;
      // Others have their turn, and a reader that is slower than the network can catch up.
      await setImmediate();
      if (signal.aborted) return;
    }
  }
  deliver({ offset, totalSize, contentType: contentType(), done: true });
}

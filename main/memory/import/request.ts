import { toAsciiSafeClientInfoHeader } from '../../../common/client-info.ts';
import { isRecord, type JsonRecord, parseRecord } from '../../../common/loose-values.ts';
import { ERR_TOKEN_INVALID } from '../../../common/server/errors.ts';
import { createRequestSignal } from '../../../common/server/http-client.ts';
import { urlOf } from '../../../common/server/url.ts';
import type { AuthManager } from '../../sign-in/manager.ts';

/** How each step of a memory import reaches the agent server. */

const PATHS = {
  config: 'agent/memory-import-config',
  start: 'agent/memory-import-agent-start',
  manifest: 'agent/memory-import-agent-manifest',
  submit: 'agent/memory-import-submit',
  status: 'agent/memory-import-status',
  cancel: 'agent/memory-import-cancel',
} as const;

const REQUEST_TIMEOUT_MS = 60_000;

/** Sends one step, and answers the server's data. */
export type MemoryImportRequest = (step: keyof typeof PATHS, body: JsonRecord, signal: AbortSignal) => Promise<JsonRecord>;

/** A refused step, in words for the agent or the user. */
export class MemoryImportApiError extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.name = 'MemoryImportApiError';
    this.status = status;
  }
}

/** The agent server could not be reached. */
export class MemoryImportConnectionError extends Error {
  constructor(cause: unknown) {
    super('Could not reach the Zelu server.', { cause });
    this.name = 'MemoryImportConnectionError';
  }
}

interface Reply {
  readonly status: number;
  /** Nothing where the body is no JSON object. */
  readonly envelope: JsonRecord | undefined;
}

export function createMemoryImportRequest(
  baseUrl: string,
  auth: Pick<AuthManager, 'getAccessToken' | 'refreshAccessToken'>,
  clientInfo: () => object | undefined,
  fetch: typeof globalThis.fetch,
): MemoryImportRequest {
  return async (step, body, caller) => {
    const { signal, release } = createRequestSignal(caller, REQUEST_TIMEOUT_MS);
    const info = clientInfo();
    const headers = {
      Accept: 'application/json',
      'Content-Type': 'application/json',
      ...(info && { 'Zelu-Client-Info': toAsciiSafeClientInfoHeader(info) }),
    };

    const post = async (token: string): Promise<Reply> => {
      const response = await fetch(urlOf(baseUrl, PATHS[step]), {
        method: 'POST',
        headers: { ...headers, Authorization: `Bearer ${token}` },
        body: JSON.stringify(body),
        // The token is for this server alone.
        redirect: 'error',
        signal,
      });
      return { status: response.status, envelope: parseRecord(await response.text()) };
    };

    /** Whatever keeps an answer from coming, also half-way, counts as no connection, unless the caller has given up. */
    const connected = async <T>(run: () => Promise<T>): Promise<T> => {
      caller.throwIfAborted();
      try {
        return await run();
      } catch (failure) {
        caller.throwIfAborted();
        throw new MemoryImportConnectionError(failure);
      }
    };

    const send = async (token: string | null): Promise<Reply> => {
      if (token === null) throw new MemoryImportApiError(401, 'Sign in to Zelu to import memory.');
      return connected(async () => {
        if (!token) throw new Error('There is no access token to be had just now');
        return post(token);
      });
    };

    try {
      const token = await connected(() => auth.getAccessToken());
      const first = await send(token);
      if (!isTokenRefused(first)) return dataOf(first);
      return dataOf(await send(await connected(() => auth.refreshAccessToken(token ?? undefined))));
    } finally {
      release();
    }
  };
}

const isTokenRefused = ({ status, envelope }: Reply) => status === 401 || envelope?.code === ERR_TOKEN_INVALID;

function dataOf(reply: Reply): JsonRecord {
  const { status, envelope } = reply;
  if (isTokenRefused(reply) || status === 403) throw new MemoryImportApiError(401, 'Zelu could not authenticate the import.');
  if (status === 400 || status === 422) throw new MemoryImportApiError(400, 'The Zelu server rejected this import step.');
  if (status >= 200 && status < 300 && envelope?.code === 0 && isRecord(envelope.data)) return envelope.data;
  throw new MemoryImportApiError(502, 'The Zelu server could not complete this import step.');
}

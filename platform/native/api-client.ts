import { isApiError, type ZeluApiError } from '../../common/server/errors.ts';
import type { RequestOptions, TokenProvider } from '../../common/server/http-client.ts';
import { createZeluServerSdk, type ZeluServerSdk } from '../../common/server/sdk.ts';

/** What a request to the API server came to. */
export type Outcome<T> =
  | { readonly kind: 'answered'; readonly data: T }
  | { readonly kind: 'refused'; readonly code: number; readonly status: number; readonly message: string; readonly data: unknown }
  /** Without `wasSent` the server can't know of the request. */
  | { readonly kind: 'unavailable'; readonly message: string; readonly wasSent: boolean };

export interface ApiClientOptions {
  readonly fetch: typeof fetch;
  readonly clientInfo: () => object;
  readonly tokenProvider?: TokenProvider;
  readonly onFailure: (kind: 'refused' | 'unavailable') => void;
}

/** The sign-in page waits 15 seconds for an answer, so a request must give up before. */
export const TIMEOUT_MS = 10_000;

/** Failures of a connection that was never made. */
const NOT_CONNECTED = new Set(['ECONNREFUSED', 'ENOTFOUND', 'EAI_AGAIN', 'EHOSTUNREACH', 'ENETUNREACH', 'UND_ERR_CONNECT_TIMEOUT']);

/** Asks the API server, and answers refusals and outages as values. */
export class ApiClient {
  readonly #options: ApiClientOptions;
  #sdk: ZeluServerSdk | undefined;

  constructor(options: ApiClientOptions) {
    this.#options = options;
  }

  setServer(baseUrl: string): void {
    const { fetch, clientInfo, tokenProvider } = this.#options;
    this.#sdk = createZeluServerSdk({ baseUrl, fetch, clientInfo, tokenProvider });
  }

  async ask<T>(request: (server: ZeluServerSdk, options: RequestOptions) => Promise<T>): Promise<Outcome<T>> {
    if (!this.#sdk) return { kind: 'unavailable', message: 'no server has been set', wasSent: false };
    try {
      return { kind: 'answered', data: await request(this.#sdk, { timeoutMs: TIMEOUT_MS }) };
    } catch (failure) {
      const outcome = classify(failure);
      this.#options.onFailure(outcome.kind);
      return outcome;
    }
  }
}

function classify(failure: unknown): Exclude<Outcome<never>, { kind: 'answered' }> {
  const { message, cause } = failure as Error & { cause?: { code?: string } };
  if (!isApiError(failure)) return { kind: 'unavailable', message, wasSent: !NOT_CONNECTED.has(cause?.code ?? '') };
  const { status, code, data } = failure as ZeluApiError;
  return status >= 500 ? { kind: 'unavailable', message, wasSent: true } : { kind: 'refused', code, status, message, data };
}

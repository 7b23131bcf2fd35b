import { toAsciiSafeClientInfoHeader } from '../client-info.ts';
import { type Reading, readBinary, readEnvelope, readRaw } from './answers.ts';
import type { ZeluApiError } from './errors.ts';
import { pathOf, type Query, urlOf, withQuery } from './url.ts';

/** Where a client gets its access token from. */
export interface TokenProvider {
  /**
   * Asked before every request. Null and the empty text mean one without "Authorization": null because nobody is signed in,
   * and such a request is never repeated for whoever signs in meanwhile; the empty text because there is no token yet.
   */
  getAccessToken?(): string | null | undefined | Promise<string | null | undefined>;
  /**
   * Answers a fresh token in place of the refused one, so that many refused requests cost one refresh. Nothing means that
   * the refusal stands; where a fresh token just can't be had now, this fails, and the request as if it had got no answer.
   */
  refreshAccessToken?(refusedToken?: string): Promise<string | null | undefined>;
  /** Told when the server refuses the fresh token too. */
  onAuthFailure?(error: ZeluApiError): unknown;
}

export type Fetch = (url: string, init: RequestInit) => Promise<Response>;
type HeaderFields = RequestInit['headers'];

export interface HttpClientOptions {
  readonly baseUrl: string;
  readonly fetch: Fetch;
  readonly tokenProvider?: TokenProvider;
  readonly clientInfo?: () => object | null | undefined | Promise<object | null | undefined>;
  readonly defaultHeaders?: HeaderFields;
}

/** The last argument of every server operation. */
export interface RequestOptions {
  readonly signal?: AbortSignal;
  /** Covers the whole operation with its refresh and repetition, up to the answer; not the later reading of a raw body. */
  readonly timeoutMs?: number;
  /** These win over every other header. */
  readonly headers?: HeaderFields;
}

const JSON_TYPE = 'application/json';

/** The operations that sign in, sign out or refresh themselves: a refused token there is the answer. */
function allowsAccessTokenRefresh(address: string): boolean {
  const path = pathOf(address);
  return (
    !path.startsWith('/user/login_') &&
    !['/user/send_email_code', '/auth/refresh', '/auth/logout', '/auth/pair/complete', '/auth/pair/request', '/auth/pair/status'].includes(
      path,
    )
  );
}

interface Exchange<T> {
  readonly method: 'GET' | 'POST' | 'DELETE';
  readonly path: string;
  readonly body?: RequestInit['body'];
  readonly headers: Readonly<Record<string, string>>;
  readonly read: (response: Response) => Promise<Reading<T>>;
}

/** The one road to a server: URL, headers, a token refreshed once, and the answer or its failure. */
export class HttpClient {
  readonly #options: HttpClientOptions;

  constructor(options: HttpClientOptions) {
    this.#options = options;
  }

  url(path: string): string {
    return urlOf(this.#options.baseUrl, path);
  }

  urlWithQuery(path: string, query: Query = {}): string {
    return withQuery(this.url(path), query);
  }

  post<T>(path: string, body?: unknown, options?: RequestOptions): Promise<T> {
    return this.#request({ ...jsonPost(path, body), read: readEnvelope<T> }, options);
  }

  get<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.#request({ ...withoutBody('GET', this.urlWithQuery(path, query)), read: readEnvelope<T> }, options);
  }

  delete<T>(path: string, query?: Query, options?: RequestOptions): Promise<T> {
    return this.#request({ ...withoutBody('DELETE', this.urlWithQuery(path, query)), read: readEnvelope<T> }, options);
  }

  /** The transport itself names the content type of a form, with its boundary. */
  postMultipart<T>(path: string, form: FormData, options?: RequestOptions): Promise<T> {
    return this.#request({ method: 'POST', path, body: form, headers: {}, read: readEnvelope<T> }, options);
  }

  /** Answers the response with its body unread, whatever its status. */
  postRaw(path: string, body?: unknown, options?: RequestOptions): Promise<Response> {
    return this.#request(anyAnswer(jsonPost(path, body)), options);
  }

  getRaw(path: string, query?: Query, options?: RequestOptions): Promise<Response> {
    return this.#request(anyAnswer(withoutBody('GET', this.urlWithQuery(path, query))), options);
  }

  async postBinary(path: string, body?: unknown, options?: RequestOptions): Promise<Blob> {
    return readBinary(await this.postRaw(path, body, options));
  }

  /** Opens a stream of server-sent events; answers like `postRaw`. */
  stream(path: string, body?: unknown, options?: RequestOptions): Promise<Response> {
    const request = jsonPost(path, body);
    const headers = { ...request.headers, Accept: 'text/event-stream', 'Cache-Control': 'no-cache' };
    return this.#request({ ...request, headers, read: readRaw }, options);
  }

  async #request<T>({ method, path, body, headers: own, read }: Exchange<T>, options: RequestOptions = {}): Promise<T> {
    const { fetch, tokenProvider } = this.#options;
    const given = await tokenProvider?.getAccessToken?.();
    const token = given || undefined;
    const headers = await this.#headers(token, own, options.headers);
    const { signal, release } = createRequestSignal(options.signal, options.timeoutMs);
    const attempt = async () => read(await fetch(this.url(path), { method, body, headers, signal }));
    try {
      const first = await attempt();
      if (!first.refusal || given === null || !allowsAccessTokenRefresh(path)) return first.outcome();
      const fresh = await tokenProvider?.refreshAccessToken?.(token);
      if (!fresh) return first.outcome();
      headers.set('Authorization', `Bearer ${fresh}`);
      const second = await attempt();
      if (second.refusal) await tokenProvider?.onAuthFailure?.(second.refusal);
      return second.outcome();
    } finally {
      release();
    }
  }

  async #headers(token: string | undefined, own: Exchange<unknown>['headers'], callers: HeaderFields): Promise<Headers> {
    const headers = new Headers(this.#options.defaultHeaders);
    headers.set('Accept', JSON_TYPE);
    if (token) headers.set('Authorization', `Bearer ${token}`);
    const info = await this.#options.clientInfo?.();
    if (info) headers.set('Zelu-Client-Info', toAsciiSafeClientInfoHeader(info));
    for (const fields of [own, callers]) for (const [name, value] of new Headers(fields)) headers.set(name, value);
    return headers;
  }
}

const withoutBody = (method: 'GET' | 'DELETE', path: string) => ({ method, path, headers: { 'Content-Type': JSON_TYPE } });

const jsonPost = (path: string, body: unknown) => ({
  method: 'POST' as const,
  path,
  body: JSON.stringify(body ?? {}),
  headers: { 'Content-Type': JSON_TYPE },
});

const anyAnswer = (request: Omit<Exchange<unknown>, 'read'>): Exchange<Response> => ({
  ...request,
  headers: { ...request.headers, Accept: '*/*' },
  read: readRaw,
});

/** Joins the caller's signal and a time-out. `release` must be called when the request has ended. */
export function createRequestSignal(signal?: AbortSignal, timeoutMs = 0): { signal?: AbortSignal; release: () => void } {
  if (!(timeoutMs > 0)) return { signal, release: () => {} };
  const controller = new AbortController();
  const abort = () => controller.abort(signal?.reason);
  if (signal?.aborted) abort();
  signal?.addEventListener('abort', abort, { once: true });
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  return {
    signal: controller.signal,
    release: () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', abort);
    },
  };
}

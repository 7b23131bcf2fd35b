import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { SECRET_HEADER } from '../common/gateway.ts';

/** A refusal with the code that the client knows. */
export class ApiFailure extends Error {
  readonly code: number;
  readonly status: number;
  readonly data: unknown;

  constructor(code: number, message: string, { status = 200, data = null }: { status?: number; data?: unknown } = {}) {
    super(message);
    this.name = 'ApiFailure';
    this.code = code;
    this.status = status;
    this.data = data;
  }
}

export const NOT_IMPLEMENTED = 50100;
const INVALID_REQUEST = 40000;
const SERVER_FAILURE = 50000;

export interface ApiRequest {
  readonly query: URLSearchParams;
  readonly body: Readonly<Record<string, unknown>>;
  readonly headers: IncomingMessage['headers'];
  /** The bearer token, or empty. */
  readonly accessToken: string;
}

/** What a handler answers when it isn't a JSON record of data. */
export interface Page {
  readonly html: string;
}

export type Handler = (request: ApiRequest) => unknown;

/** A request with its outcome, for the log. It names no tokens and no contents. */
export interface AnsweredRequest {
  readonly route: string;
  readonly status: number;
  readonly code: number;
  readonly time: number;
}

const MAX_BODY_BYTES = 64 * 1024 * 1024;

/** What a browser wants to know before it lets a page of another origin ask. */
const PREFLIGHT_ANSWER = {
  'Access-Control-Allow-Methods': 'GET, POST, DELETE',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type, Cache-Control, Zelu-Client-Info, X-Refresh-Token',
  'Access-Control-Max-Age': '7200',
};

export interface ApiServerOptions {
  /** Programs that know it are the application's own. */
  readonly secret: string;
  /** The pages' origin, the only one that may ask without the secret. */
  readonly origin: string;
  readonly onFailure: (failure: unknown) => void;
  /** Sees each request before its handler, and refuses it by throwing. */
  readonly onRequest?: (route: string) => void;
  readonly onAnswered?: (request: AnsweredRequest) => void;
}

/** A loopback HTTP server whose answers have the form {code, message, data}. */
export class ApiServer {
  readonly http: Server;
  readonly #options: ApiServerOptions;
  readonly #handlers = new Map<string, Handler>();
  readonly #private = new Set<string>();

  constructor(options: ApiServerOptions) {
    this.#options = options;
    this.http = createServer((request, response) => {
      // An address that can't even be read must not end the service.
      this.#answer(request, response).catch(() => response.destroy());
    });
  }

  /**
   * Adds the handler of a path such as "POST /user/info". A route with a host, such as "GET www.zelu.localhost/terms",
   * belongs to a web site that the service plays, and every browser may open it.
   */
  on(route: string, handler: Handler): this {
    this.#handlers.set(route, handler);
    return this;
  }

  /** Adds a handler that pages can't reach, only programs that know the secret. */
  onPrivate(route: string, handler: Handler): this {
    this.#private.add(route);
    return this.on(route, handler);
  }

  /** Whether a request comes from a program that knows the secret. A browser can only put it into the address. */
  isPrivate({ headers, url }: IncomingMessage): boolean {
    const given = headers[SECRET_HEADER] ?? new URL(url ?? '/', 'http://service').searchParams.get('secret');
    return this.#isForHere(headers) && headers.origin === undefined && given === this.#options.secret;
  }

  #isForHere({ host }: IncomingMessage['headers']): boolean {
    return host === `127.0.0.1:${(this.http.address() as AddressInfo).port}`;
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://service');
    const site = siteOf(request.headers);
    const route = `${request.method} ${site}${pathname}`;
    const fromPage = this.#isForHere(request.headers) && request.headers.origin === this.#options.origin;
    if (fromPage) {
      response.setHeader('Access-Control-Allow-Origin', this.#options.origin).setHeader('Access-Control-Expose-Headers', 'Retry-After');
      if (request.method === 'OPTIONS') return void response.writeHead(204, PREFLIGHT_ANSWER).end();
    }
    if (!site && !this.isPrivate(request) && (!fromPage || this.#private.has(route))) return void response.writeHead(403).end();
    const answer = (status: number, code: number, message: string, data: unknown) => {
      sendJson(response, status, { code, message, data });
      this.#options.onAnswered?.({ route, status, code, time: Date.now() });
    };
    try {
      this.#options.onRequest?.(route);
      const handler = this.#handlers.get(route);
      if (!handler) throw new ApiFailure(NOT_IMPLEMENTED, 'not implemented', { status: 501 });
      const { headers } = request;
      const accessToken = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';
      const data = await handler({ query: searchParams, body: await readBody(request), headers, accessToken });
      if (isPage(data)) return void response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(data.html);
      answer(200, 0, '', data ?? null);
    } catch (failure) {
      if (!(failure instanceof ApiFailure)) this.#options.onFailure(failure);
      const { status, code, message, data } =
        failure instanceof ApiFailure ? failure : new ApiFailure(SERVER_FAILURE, 'internal failure', { status: 500 });
      answer(status, code, message, data);
    }
  }
}

/** The web site that a browser asks for. Pages of other origins get nothing from it. */
function siteOf({ host = '', origin }: IncomingMessage['headers']): string {
  const site = /^(\w+\.zelu\.localhost)(:\d+)?$/.exec(host)?.[1] ?? '';
  return origin === undefined || origin === `http://${host}` ? site : '';
}

const isPage = (data: unknown): data is Page => typeof data === 'object' && data !== null && 'html' in data;

function sendJson(response: ServerResponse, status: number, content: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' }).end(JSON.stringify(content));
}

async function readBody(request: IncomingMessage): Promise<Readonly<Record<string, unknown>>> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BODY_BYTES) throw new ApiFailure(INVALID_REQUEST, 'the request is too large', { status: 413 });
    chunks.push(chunk);
  }
  if (size === 0) return {};
  try {
    const body: unknown = JSON.parse(Buffer.concat(chunks).toString('utf8'));
    if (typeof body === 'object' && body !== null) return body as Record<string, unknown>;
  } catch {}
  throw new ApiFailure(INVALID_REQUEST, 'the request is no JSON object', { status: 400 });
}

import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type GenericSchema, type InferOutput, safeParse } from 'valibot';
import { SECRET_HEADER } from '../common/gateway.ts';
import { ERROR_INVALID_FIELD, ERROR_NOT_FOUND } from '../common/server/errors.ts';
import {
  isByteStream,
  isBytes,
  isEventStream,
  isPage,
  ProtocolAnswer,
  sendByteStream,
  sendBytes,
  sendEvents,
  sendJson,
  sendPage,
  sendProtocolAnswer,
} from './answers.ts';
import { readFields, UnreadableBody } from './body.ts';
import { speakAsAsked } from './i18n/spoken-language.ts';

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

export const NOT_FOUND = ERROR_NOT_FOUND;
export const NOT_IMPLEMENTED = 50100;
const INVALID_REQUEST = 40000;
const SERVER_FAILURE = 50000;

type Fields = Readonly<Record<string, unknown>>;

export interface ApiRequest<Body = Fields> {
  /** The parts of the path that the route names, such as "id" in "GET /agent/resource/:id". */
  readonly params: Readonly<Record<string, string>>;
  readonly query: URLSearchParams;
  readonly body: Body;
  readonly headers: IncomingMessage['headers'];
}

/** A request whose body is a file. */
export interface SentFile extends Pick<ApiRequest, 'query'> {
  readonly content: AsyncIterable<Buffer>;
  /** Ends once nobody waits for the answer any more. */
  readonly signal: AbortSignal;
}

/** Who asks, as a valid access token says it. */
export interface SignedIn {
  readonly account: number;
  readonly session: string;
}

/** A request with its outcome, for the log. It names no tokens and no contents. */
export interface AnsweredRequest {
  readonly route: string;
  readonly status: number;
  readonly code: number;
  readonly time: number;
}

/** More than any record of fields needs. A route that takes files names its own limit. */
const MAX_BODY_BYTES = 1024 * 1024;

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
  /** Whose access token it is. Refuses every token that isn't valid. */
  readonly authenticate: (accessToken: string) => SignedIn;
  readonly onFailure: (failure: unknown) => void;
  /** Sees each request before its handler, and refuses it by throwing. */
  readonly onRequest?: (route: string) => void;
  /** The same once its handler has done its work. */
  readonly onDone?: (route: string) => void;
  readonly onAnswered?: (request: AnsweredRequest) => void;
}

/**
 * Who may ask for a route: the signed-in user, the application whoever uses it, programs that know the secret, every browser, or
 * every program on this computer.
 */
type Access = 'user' | 'application' | 'secret' | 'everybody' | 'program';

interface Route {
  readonly access: Access;
  /** Its handler reads the body itself. */
  readonly isStreamed?: boolean;
  readonly input?: GenericSchema;
  readonly maxBytes: number;
  readonly handler: (request: never) => unknown;
}

/**
 * Adds the handler of a path such as "POST /user/edit" or "GET /agent/resource/:id", with the fields of its body where it
 * has any. What it answers is the data of a JSON answer, unless it is a page, bytes or a stream of events.
 */
interface AddRoute<Asker> {
  (route: string, handler: (request: ApiRequest & Asker) => unknown): ApiServer;
  <S extends GenericSchema>(
    route: string,
    input: S,
    handler: (request: ApiRequest<InferOutput<S>> & Asker) => unknown,
    maxBytes?: number,
  ): ApiServer;
}

/** A loopback HTTP server whose answers usually have the form {code, message, data}. */
export class ApiServer {
  readonly http: Server;
  readonly #options: ApiServerOptions;
  readonly #routes = new Map<string, Route>();
  readonly #patterns: [RegExp, Route][] = [];

  /** For the signed-in user, from pages too: each request needs a valid access token. */
  readonly on: AddRoute<SignedIn> = this.#adder('user');
  /** For the application, from its pages too, and also while nobody is signed in. */
  readonly onApplication: AddRoute<unknown> = this.#adder('application');
  /** For programs that know the secret. Neither pages nor programs that pretend to be one can reach it. */
  readonly onPrivate: AddRoute<unknown> = this.#adder('secret');
  /** For a web site that the service plays, such as "GET www.zelu.localhost/terms". Every browser may open it. */
  readonly onSite: AddRoute<unknown> = this.#adder('everybody');
  /** For every program on this computer, which has to prove itself to the handler. No page of any web site gets there. */
  readonly onProgram: AddRoute<unknown> = this.#adder('program');

  constructor(options: ApiServerOptions) {
    this.#options = options;
    this.http = createServer((request, response) => {
      // An address that can't even be read must not end the service.
      speakAsAsked(languageOf(request.headers), () => this.#answer(request, response)).catch(() => response.destroy());
    });
  }

  /** For a file from a page of such a site, which its handler takes as it comes: in a form, a large one would hold up everybody. */
  onSiteFile(name: string, handler: (request: SentFile) => unknown): this {
    this.#routes.set(name, { access: 'everybody', isStreamed: true, maxBytes: Infinity, handler });
    return this;
  }

  #adder(access: Access): AddRoute<never> {
    return (name: string, first: GenericSchema | Route['handler'], second?: Route['handler'], maxBytes = MAX_BODY_BYTES) => {
      const route = second ? { input: first as GenericSchema, handler: second } : { handler: first as Route['handler'] };
      const entry: Route = { access, maxBytes, ...route };
      if (name.includes('/:')) this.#patterns.push([new RegExp(`^${name.replace(/:(\w+)/g, '(?<$1>[\\w-]+)')}$`), entry]);
      else this.#routes.set(name, entry);
      return this;
    };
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
    // Browsers would keep what they show of an account, also when that is deleted.
    response.setHeader('Cache-Control', 'no-store');
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://service');
    const site = siteOf(request.headers);
    const name = `${request.method} ${site}${pathname}`;
    const { route, params } = this.#find(name);
    const fromPage = this.#isForHere(request.headers) && request.headers.origin === this.#options.origin;
    if (fromPage) {
      response.setHeader('Access-Control-Allow-Origin', this.#options.origin).setHeader('Access-Control-Expose-Headers', 'Retry-After');
      if (request.method === 'OPTIONS') return void response.writeHead(204, PREFLIGHT_ANSWER).end();
    }
    const isAllowed =
      route?.access === 'program'
        ? this.#isForHere(request.headers) && request.headers.origin === undefined
        : site || this.isPrivate(request) || (fromPage && route?.access !== 'secret');
    if (!isAllowed) return void response.writeHead(403).end();
    const answer = (status: number, code: number, message: string, data: unknown) => {
      sendJson(response, status, { code, message, data });
      this.#options.onAnswered?.({ route: name, status, code, time: Date.now() });
    };
    try {
      this.#options.onRequest?.(name);
      if (!route) throw new ApiFailure(NOT_IMPLEMENTED, 'not implemented', { status: 501 });
      const data = await this.#run(route, request, response, params, searchParams);
      this.#options.onDone?.(name);
      if (data instanceof ProtocolAnswer) return sendProtocolAnswer(response, data);
      if (isPage(data)) return sendPage(response, data);
      if (isBytes(data)) return sendBytes(response, data);
      if (isByteStream(data)) return sendByteStream(response, data);
      if (isEventStream(data)) return sendEvents(response, data);
      answer(200, 0, '', data ?? null);
    } catch (failure) {
      if (response.headersSent) return void response.destroy();
      const { status, code, message, data } = this.#refusalFor(failure);
      answer(status, code, message, data);
    }
  }

  /** The route of that name, or the one whose named parts match it. */
  #find(name: string): { readonly route?: Route; readonly params: Readonly<Record<string, string>> } {
    const route = this.#routes.get(name);
    if (route) return { route, params: {} };
    for (const [pattern, candidate] of this.#patterns) {
      const match = pattern.exec(name);
      if (match) return { route: candidate, params: { ...match.groups } };
    }
    return { params: {} };
  }

  #refusalFor(failure: unknown): ApiFailure {
    if (failure instanceof ApiFailure) return failure;
    if (failure instanceof UnreadableBody) return new ApiFailure(INVALID_REQUEST, failure.message, { status: failure.status });
    this.#options.onFailure(failure);
    return new ApiFailure(SERVER_FAILURE, 'internal failure', { status: 500 });
  }

  /** Checks the access token before it reads the body. */
  async #run(
    { access, input, isStreamed, maxBytes, handler }: Route,
    request: IncomingMessage,
    response: ServerResponse,
    params: ApiRequest['params'],
    query: URLSearchParams,
  ): Promise<unknown> {
    const { headers } = request;
    if (isStreamed) {
      const left = new AbortController();
      response.on('close', () => left.abort());
      try {
        return await handler({ query, content: request.iterator({ destroyOnReturn: false }), signal: left.signal } as never);
      } catch (failure) {
        throw left.signal.aborted ? new ApiFailure(INVALID_REQUEST, 'nobody waits for the answer') : failure;
      } finally {
        // A request that is refused half-way must still get its answer.
        request.resume();
      }
    }
    const accessToken = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';
    const identify = () => (access === 'user' ? this.#options.authenticate(accessToken) : {});
    identify();
    const fields = await readFields(request, maxBytes);
    // While the body came, the user may have signed out, or deleted the account.
    const asker = identify();
    return handler({ ...asker, params, query, headers, body: input ? check(input, fields) : fields } as never);
  }
}

/** The language of the pages that ask, as they say it with each request. */
function languageOf({ 'zelu-client-info': info }: IncomingMessage['headers']): unknown {
  try {
    return JSON.parse(String(info ?? '{}')).language;
  } catch {
    return undefined;
  }
}

/** The web site that a browser asks for. Pages of other origins get nothing from it. */
function siteOf({ host = '', origin }: IncomingMessage['headers']): string {
  const site = /^(\w+\.zelu\.localhost)(:\d+)?$/.exec(host)?.[1] ?? '';
  return origin === undefined || origin === `http://${host}` ? site : '';
}

function check(input: GenericSchema, fields: Fields): unknown {
  const { issues, output } = safeParse(input, fields, { abortEarly: true });
  if (!issues) return output;
  const [{ message, path }] = issues;
  throw new ApiFailure(ERROR_INVALID_FIELD, message.replace('%s', String(path?.at(-1)?.key)));
}

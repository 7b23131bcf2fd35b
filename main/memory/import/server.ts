import { randomBytes, randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { JsonRecord } from '../../../common/loose-values.ts';
import type { MemoryImportAgent } from '../../../common/memory-import.ts';
import { MemoryImportApiError, type MemoryImportRequest } from './request.ts';
import { type ImportStep, importStep, manifestItems, pathOfStep, readBody, STEPS, submission } from './steps.ts';

/**
 * Lets an agent on this computer hand over what it knows about the user: a loopback server that relays its steps to the
 * agent server, and is there only while an import needs it.
 */

const HOST = '127.0.0.1';
const IDLE_TIMEOUT_MS = 30 * 60 * 1000;
const REQUEST_LIMITS = {
  requestTimeout: 60_000,
  headersTimeout: 15_000,
  // Node looks for requests that take too long only so often.
  connectionsCheckingInterval: 5000,
};

const INVALID_TOKEN = 'Invalid or expired import token.';

interface ImportSession {
  readonly batchId: string;
  readonly agent: MemoryImportAgent;
  readonly entry: string;
  /** A step is being relayed. */
  busy: boolean;
  /** The agent server has accepted what the agent handed over. */
  submitted: boolean;
  /** The user has started the import. It outlives idle times until it is submitted. */
  keepAlive: boolean;
}

export type ImportSessionState = 'open' | 'receiving' | 'submitted' | 'closed';

export interface ImportSessionHandle {
  readonly port: number;
  readonly token: string;
  readonly batchId: string;
  readonly startUrl: string;
  readonly state: ImportSessionState;
  keepAlive(): void;
  /** The session's addresses stop working at once. */
  discard(): void;
}

interface Reply {
  readonly status: number;
  /** A text is sent as it is, a record as JSON. */
  readonly content: string | JsonRecord;
  readonly headers?: Readonly<Record<string, string>>;
}

const refusal = (status: number, error: string, headers?: Reply['headers']): Reply => ({ status, content: { error }, headers });

export class LocalMemoryImportServer {
  readonly #request: MemoryImportRequest;
  #listener: Listener | undefined;

  constructor(request: MemoryImportRequest) {
    this.#request = request;
  }

  async createSession(agent: MemoryImportAgent, entry = 'memory'): Promise<ImportSessionHandle> {
    this.#listener ??= new Listener(this.#request, (closed) => {
      if (this.#listener === closed) this.#listener = undefined;
    });
    return this.#listener.createSession(agent, entry);
  }

  /** What the agent server says of each import whose addresses are valid. */
  async getStatus() {
    const listener = this.#listener;
    const sessions = await listener?.statuses();
    return sessions && listener === this.#listener ? { port: listener?.port, sessions } : { sessions: [] };
  }

  stop(): void {
    this.#listener?.close({ force: true });
  }
}

/** One opened port, with the sessions that are reached through it. A closed one is never used again. */
class Listener {
  port: number | undefined;
  readonly #request: MemoryImportRequest;
  readonly #onClose: (listener: Listener) => void;
  readonly #server: Server;
  readonly #abort = new AbortController();
  /** By their tokens. */
  readonly #sessions = new Map<string, ImportSession>();
  readonly #ready: Promise<number>;
  #inFlight = 0;
  /** None once it has fired. */
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(request: MemoryImportRequest, onClose: (listener: Listener) => void) {
    this.#request = request;
    this.#onClose = onClose;
    this.#server = createServer(REQUEST_LIMITS, (incoming, response) => {
      // Nobody is there any more for an answer that can't be sent.
      this.#handle(incoming, response).catch(() => response.destroy());
    });
    this.#ready = this.#listen();
    this.#ready.catch(() => this.close({ force: true }));
  }

  #listen(): Promise<number> {
    return new Promise((resolve, reject) => {
      this.#abort.signal.addEventListener('abort', () => reject(this.#abort.signal.reason), { once: true });
      this.#server.on('error', reject);
      this.#server.listen(0, HOST, () => {
        const address = this.#server.address();
        if (typeof address !== 'object' || !address) return reject(new Error('The Memory Import listener has no TCP address.'));
        this.port = address.port;
        resolve(address.port);
      });
    });
  }

  async createSession(agent: MemoryImportAgent, entry: string): Promise<ImportSessionHandle> {
    const port = await this.#ready;
    const { signal } = this.#abort;
    signal.throwIfAborted();
    const token = randomBytes(32).toString('base64url');
    const session: ImportSession = { batchId: randomUUID(), agent, entry, busy: false, submitted: false, keepAlive: false };
    const sessions = this.#sessions;
    sessions.set(token, session);
    this.#restartIdleTimer();
    return {
      port,
      token,
      batchId: session.batchId,
      startUrl: this.#urlOf('start', token),
      get state() {
        if (session.submitted) return 'submitted';
        if (!sessions.has(token)) return 'closed';
        return session.busy ? 'receiving' : 'open';
      },
      keepAlive() {
        session.keepAlive = true;
      },
      discard: () => {
        sessions.delete(token);
        this.#closeIfIdle();
      },
    };
  }

  statuses() {
    return Promise.all(
      [...this.#sessions.values()].map(async ({ batchId, agent, submitted }) => {
        const answer = await this.#request('status', { batch_id: batchId }, this.#abort.signal).catch(() => undefined);
        return { batchId, agent, submitted, state: typeof answer?.state === 'string' ? answer.state : 'unavailable' };
      }),
    );
  }

  close({ force = false } = {}): void {
    if (this.#abort.signal.aborted) return;
    this.#onClose(this);
    clearTimeout(this.#idleTimer);
    this.#sessions.clear();
    this.#abort.abort();
    this.#server.close();
    if (force) this.#server.closeAllConnections();
  }

  #urlOf(step: ImportStep, token: string): string {
    return `http://${HOST}:${this.port}${pathOfStep(step)}?token=${token}`;
  }

  async #handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { status, content, headers } = await this.#answer(request);
    if (response.destroyed) return;
    const isText = typeof content === 'string';
    response.writeHead(status, {
      'Content-Type': `${isText ? 'text/plain' : 'application/json'}; charset=utf-8`,
      'Cache-Control': 'no-store',
      'Referrer-Policy': 'no-referrer',
      'X-Content-Type-Options': 'nosniff',
      Connection: 'close',
      ...headers,
    });
    response.end(isText ? content : JSON.stringify(content));
  }

  /** No web page gets further than the first check, and nobody learns from the later ones whether a token is valid but who has it. */
  async #answer(request: IncomingMessage): Promise<Reply> {
    const { host, origin } = request.headers;
    const own = `${HOST}:${this.port}`;
    if (this.port === undefined || host !== own || origin !== undefined) {
      return refusal(403, 'Use the loopback URL supplied by Zelu.');
    }
    const url = URL.canParse(request.url ?? '', `http://${own}`) ? new URL(request.url ?? '', `http://${own}`) : undefined;
    const step = url?.host === own && url.protocol === 'http:' ? importStep(url.pathname) : undefined;
    if (!url || !step) return refusal(404, 'Unknown import step.');
    const token = url.searchParams.get('token') ?? '';
    const session = this.#sessions.get(token);
    if (!session) return refusal(401, INVALID_TOKEN);
    const { method } = STEPS[step];
    if (request.method !== method) return refusal(405, `Use ${method} for this import step.`, { Allow: method });
    if (session.submitted) return refusal(409, 'This batch has already been submitted.');
    if (session.busy) return refusal(409, 'An import step is already in progress.');

    this.#restartIdleTimer();
    session.busy = true;
    this.#inFlight++;
    try {
      return { status: 200, content: await this.#forward(step, token, session, request) };
    } catch (failure) {
      if (failure instanceof MemoryImportApiError) return refusal(failure.status, failure.message);
      return refusal(502, 'Could not reach the Zelu server. Retry this step.');
    } finally {
      session.busy = false;
      this.#inFlight--;
      this.#closeIfIdle();
    }
  }

  async #forward(step: ImportStep, token: string, session: ImportSession, request: IncomingMessage): Promise<Reply['content']> {
    const { batchId, agent, entry } = session;
    const fields = await fieldsOf(step, { agent, entry }, request);
    // The user may have given the import up while the body came.
    if (!this.#sessions.has(token)) throw new MemoryImportApiError(401, INVALID_TOKEN);
    const answer = await this.#request(step, { batch_id: batchId, ...fields }, this.#abort.signal);
    const isOwn = answer.batch_id === batchId;
    if (step === 'submit') {
      const { status, state, reason, max_chars } = answer;
      if (status === 'accepted' && isOwn && typeof state === 'string') {
        session.submitted = true;
        return { status, batch_id: batchId, state };
      }
      if (status === 'rejected' && typeof reason === 'string') {
        return { status, reason, ...(typeof max_chars === 'number' && { max_chars }) };
      }
    } else if (isOwn && typeof answer.instructions === 'string') {
      return answer.instructions.replaceAll('{next_url}', this.#urlOf(STEPS[step].next, token));
    }
    throw new MemoryImportApiError(502, 'The Zelu server returned an invalid import response.');
  }

  #restartIdleTimer(): void {
    clearTimeout(this.#idleTimer);
    this.#idleTimer = setTimeout(() => {
      this.#idleTimer = undefined;
      this.#closeIfIdle();
    }, IDLE_TIMEOUT_MS).unref();
  }

  /** Drops what nobody will use any more, once the listener has been idle, and closes with the last session. */
  #closeIfIdle(): void {
    if (this.#idleTimer || this.#inFlight > 0) return;
    for (const [token, { keepAlive, submitted }] of this.#sessions) {
      if (!keepAlive || submitted) this.#sessions.delete(token);
    }
    if (this.#sessions.size === 0) this.close();
  }
}

async function fieldsOf(step: ImportStep, from: Pick<ImportSession, 'agent' | 'entry'>, request: IncomingMessage): Promise<JsonRecord> {
  if (step === 'start') return from;
  const body = await readBody(request);
  return step === 'manifest' ? { items: manifestItems(body) } : { ...submission(body), method: 'agent', ...from };
}

/** What the user gives to the agent. */
export const createAgentImportPrompt = (startUrl: string): string =>
  [
    'Please help me bring what you know about me into Zelu, my assistant.',
    `Send an HTTP GET to ${startUrl} and follow the instructions in the plain text response.`,
    'For the next two steps, send POST requests with Content-Type: application/json and the JSON bodies described in the instructions.',
    'The final response is JSON. Confirm how many entries you handed back only if its status is "accepted". Zelu will report how many entries were written.',
  ].join('\n');

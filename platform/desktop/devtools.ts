import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

interface Incoming {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
  sessionId?: string;
}

interface Waiting {
  sessionId: string;
  method: string;
  resolve: (result: never) => void;
  reject: (failure: Error) => void;
}

/** One attached target (or, with an empty id, the browser itself) on the DevTools pipe. */
export class DevToolsSession {
  readonly id: string;
  /** Of a page, this is the name of its main frame as well. */
  readonly targetId: string;
  readonly #pipe: DevToolsPipe;
  readonly #listeners = new Map<string, Listeners<[never]>>();

  constructor(pipe: DevToolsPipe, id: string, targetId: string) {
    this.#pipe = pipe;
    this.id = id;
    this.targetId = targetId;
  }

  send<M extends keyof Commands>(method: M, ...[params]: Commands[M]['paramsType']): Promise<Commands[M]['returnType']> {
    return this.#pipe.send(this.id, method, params);
  }

  on<M extends keyof Events>(method: M, listener: (params: Events[M][0]) => void): Disposer {
    let listeners = this.#listeners.get(method);
    if (!listeners) {
      listeners = new Listeners(this.#pipe.onListenerFailure);
      this.#listeners.set(method, listeners);
    }
    return listeners.add(listener as (params: never) => void);
  }

  /** The session of a target within this one. */
  inner(id: string, targetId: string): DevToolsSession {
    return this.#pipe.session(id, targetId);
  }

  /** Called by the pipe for each event of this target. */
  deliver(method: string, params: unknown): void {
    this.#listeners.get(method)?.emit(params as never);
  }
}

/** Speaks DevTools with Chromium over two pipes: messages are JSON texts that end with a zero byte. */
export class DevToolsPipe {
  readonly browser: DevToolsSession;
  readonly onListenerFailure: (failure: unknown) => void;
  readonly #output: Writable;
  readonly #sessions = new Map<string, DevToolsSession>();
  readonly #waiting = new Map<number, Waiting>();
  #nextId = 1;
  #closed = false;

  constructor(output: Writable, input: Readable, onListenerFailure: (failure: unknown) => void) {
    this.#output = output;
    this.onListenerFailure = onListenerFailure;
    this.browser = this.session('');
    let parts: Buffer[] = [];
    input.on('data', (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        parts.push(chunk.subarray(start, end));
        this.#receive(JSON.parse(Buffer.concat(parts).toString('utf8')) as Incoming);
        parts = [];
        start = end + 1;
      }
      if (start < chunk.length) parts.push(chunk.subarray(start));
    });
    input.on('close', () => this.#close());
    input.on('error', () => this.#close());
    output.on('error', () => this.#close());
  }

  session(id: string, targetId = ''): DevToolsSession {
    let session = this.#sessions.get(id);
    if (!session) {
      session = new DevToolsSession(this, id, targetId);
      this.#sessions.set(id, session);
    }
    return session;
  }

  send(sessionId: string, method: string, params: unknown): Promise<never> {
    if (this.#closed) return Promise.reject(new Error(`Chromium has ended (${method})`));
    const id = this.#nextId++;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { sessionId, method, resolve, reject });
      this.#output.write(`${JSON.stringify({ id, method, params, ...(sessionId && { sessionId }) })}\0`);
    });
  }

  #receive({ id, method, params, result, error, sessionId = '' }: Incoming): void {
    if (id === undefined) {
      this.#sessions.get(sessionId)?.deliver(method ?? '', params);
      if (method === 'Target.detachedFromTarget') this.#detach((params as { sessionId: string }).sessionId);
      return;
    }
    const waiting = this.#waiting.get(id);
    if (!waiting) return;
    this.#waiting.delete(id);
    if (error) waiting.reject(new Error(`${waiting.method}: ${error.message}`));
    else waiting.resolve(result as never);
  }

  #detach(sessionId: string): void {
    this.#sessions.delete(sessionId);
    this.#rejectWaiting('The page has gone', (waiting) => waiting.sessionId === sessionId);
  }

  #close(): void {
    this.#closed = true;
    this.#rejectWaiting('Chromium has ended', () => true);
  }

  #rejectWaiting(reason: string, concerned: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.#waiting) {
      if (!concerned(waiting)) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error(`${reason} (${waiting.method})`));
    }
  }
}

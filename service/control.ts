import { Status } from '../common/service.ts';
import { StatusError } from '../common/service-host.ts';
import type { Page } from './answers.ts';
import { type AnsweredRequest, ApiFailure, type ApiServer } from './http.ts';
import { escapeHtml, sitePage } from './site-page.ts';

export interface Letter {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly time: number;
}

const MAX_LETTERS = 100;
const MAX_REQUESTS = 5000;

/** The value of the switch "refuse": the next requests of that route fail with the code, or with the status of a native call. */
interface Refusal {
  /** "POST /agent/todo-list", or a native method such as "Routine.listRoutines". */
  readonly route: string;
  readonly code: number;
  readonly status?: number;
  /** How many requests are refused; one where nothing is said. */
  readonly times?: number;
}

/**
 * What the operators of the service see: the letters that it sent, and switches that make it misbehave in tests.
 * Everything here asks for the launcher's secret, also from the application's own pages.
 */
export class Control {
  #letters: Letter[] = [];
  #requests: AnsweredRequest[] = [];
  /** How often each method was called. */
  readonly #nativeCalls = new Map<string, number>();
  readonly #switches = new Map<string, unknown>();
  readonly #sections: ((secret: string) => string)[] = [];

  /** Adds the control paths. The log holds the requests of all servers that call `log`, except these and reports. */
  serve(server: ApiServer): void {
    server
      .onPrivate('GET /control/requests', () => this.#requests)
      .onPrivate('GET /control/native-calls', () => Object.fromEntries(this.#nativeCalls))
      .onPrivate('GET /control/outbox', () => this.#letters)
      .onPrivate('GET /control/mail', ({ query }) => this.#outboxPage(query.get('secret') ?? ''))
      .onPrivate('POST /control/switch', ({ body }) => {
        for (const [name, value] of Object.entries(body)) this.#switches.set(name, value);
      });
  }

  /** Keeps a letter in memory only, newest first: it may hold a code. */
  send(to: string, subject: string, text: string): void {
    this.#letters = [{ to, subject, text, time: Date.now() }, ...this.#letters].slice(0, MAX_LETTERS);
  }

  /** Adds a section to the page with the letters, as HTML. Its links need the secret. */
  showAlso(section: (secret: string) => string): void {
    this.#sections.push(section);
  }

  readonly log = (request: AnsweredRequest): void => {
    // What Zelu reports would soon leave no room for anything else.
    if (/ \/(control|analytics)\//.test(request.route)) return;
    this.#requests.push(request);
    if (this.#requests.length > MAX_REQUESTS) this.#requests = this.#requests.slice(-MAX_REQUESTS / 2);
  };

  readonly refuse = (route: string): void => {
    const refusal = this.#refusalOf(route);
    if (refusal) throw new ApiFailure(refusal.code, 'refused by the control interface', { status: refusal.status });
  };

  /** For a route that is to do its work and then answer with an error, once: the client can't know what has happened. */
  readonly loseAnswer = (route: string): void => {
    if (this.get('loseAnswer') !== route) return;
    this.take('loseAnswer');
    throw new ApiFailure(50000, 'lost by the control interface', { status: 500 });
  };

  /** For the calls and streams of the native services. */
  readonly receiveNative = (method: string): void => {
    this.#nativeCalls.set(method, (this.#nativeCalls.get(method) ?? 0) + 1);
    const refusal = this.#refusalOf(method);
    if (refusal) throw new StatusError(refusal.status ?? Status.FAILED);
  };

  #refusalOf(route: string): Refusal | undefined {
    const refusal = this.get<Refusal>('refuse');
    if (refusal?.route !== route) return undefined;
    const { times = 1 } = refusal;
    if (times > 1) this.#switches.set('refuse', { ...refusal, times: times - 1 });
    else this.take('refuse');
    return refusal;
  }

  /** Takes the value of a test switch, which then is off again. */
  take<T>(name: string): T | undefined {
    const value = this.#switches.get(name);
    this.#switches.delete(name);
    return value as T | undefined;
  }

  /** For a switch whose value says how often it counts: whether it still does. */
  takeOne(name: string): boolean {
    const left = Number(this.#switches.get(name) ?? 0);
    if (left > 0) this.#switches.set(name, left - 1);
    return left > 0;
  }

  /** The value of a lasting test switch. */
  get<T>(name: string): T | undefined {
    return this.#switches.get(name) as T | undefined;
  }

  #outboxPage(secret: string): Page {
    const letters = this.#letters.map(
      ({ to, subject, text, time }) =>
        `<h1>${escapeHtml(subject)}</h1><p>${escapeHtml(to)} · ${new Date(time).toLocaleTimeString('en')}<br>${escapeHtml(text)}</p>`,
    );
    const outbox = letters.join('') || '<h1>Outbox</h1><p>No letters yet. Reload this page when one is on its way.</p>';
    return sitePage('Outbox', outbox + this.#sections.map((section) => section(secret)).join(''));
  }
}

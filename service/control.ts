import { type AnsweredRequest, ApiFailure, type ApiServer } from './http.ts';

export interface Letter {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly time: number;
}

const MAX_LETTERS = 100;
const MAX_REQUESTS = 5000;

/** The value of the switch "refuse": the next request of that route fails with the code. */
interface Refusal {
  readonly route: string;
  readonly code: number;
  readonly status?: number;
}

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * What the people at the service see: the letters that it sent, and switches that make it misbehave in tests.
 * Everything here asks for the launcher's secret, also from the application's own pages.
 */
export class Control {
  #letters: Letter[] = [];
  #requests: AnsweredRequest[] = [];
  readonly #switches = new Map<string, unknown>();

  /** Adds the control paths. The log holds the requests of all servers that call `log`, except these. */
  serve(server: ApiServer): void {
    server
      .onPrivate('GET /control/requests', () => this.#requests)
      .onPrivate('GET /control/outbox', () => this.#letters)
      .onPrivate('GET /control/mail', () => ({ html: this.#outboxPage() }))
      .onPrivate('POST /control/switch', ({ body }) => {
        for (const [name, value] of Object.entries(body)) this.#switches.set(name, value);
      });
  }

  /** Keeps a letter in memory only, newest first: it may hold a code. */
  send(to: string, subject: string, text: string): void {
    this.#letters = [{ to, subject, text, time: Date.now() }, ...this.#letters].slice(0, MAX_LETTERS);
  }

  readonly log = (request: AnsweredRequest): void => {
    if (request.route.includes(' /control/')) return;
    this.#requests.push(request);
    if (this.#requests.length > MAX_REQUESTS) this.#requests = this.#requests.slice(-MAX_REQUESTS / 2);
  };

  readonly refuse = (route: string): void => {
    const refusal = this.get<Refusal>('refuse');
    if (refusal?.route !== route) return;
    this.take('refuse');
    throw new ApiFailure(refusal.code, 'refused by the control interface', { status: refusal.status });
  };

  /** Takes the value of a test switch, which then is off again. */
  take<T>(name: string): T | undefined {
    const value = this.#switches.get(name);
    this.#switches.delete(name);
    return value as T | undefined;
  }

  /** The value of a lasting test switch. */
  get<T>(name: string): T | undefined {
    return this.#switches.get(name) as T | undefined;
  }

  #outboxPage(): string {
    const rows = this.#letters.map(
      ({ to, subject, text, time }) =>
        `<article><h2>${escapeHtml(subject)}</h2><small>${escapeHtml(to)} · ${new Date(time).toLocaleTimeString('en')}</small><p>${escapeHtml(text)}</p></article>`,
    );
    return `<!doctype html><meta charset="utf-8"><title>Outbox</title><style>
      body { font: 15px/1.5 system-ui; max-width: 40em; margin: 3em auto; color: #211e1b; background: #f9f7f5 }
      article { background: #fff; border-radius: 12px; padding: 1em 1.4em; margin: 1em 0 } h2 { font-size: 16px; margin: 0 } small { color: #5f5954 }
    </style><h1>Outbox</h1>${rows.join('') || '<p>No letters yet.</p>'}`;
  }
}

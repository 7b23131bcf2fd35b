import type { ApiServer } from './http.ts';

export interface Letter {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly time: number;
}

const MAX_LETTERS = 100;

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * What the people at the service see: the letters that it sent, and switches that make it misbehave in tests.
 * Everything here asks for the launcher's secret, also from the application's own pages.
 */
export class Control {
  #letters: Letter[] = [];
  readonly #switches = new Map<string, unknown>();

  constructor(server: ApiServer) {
    server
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

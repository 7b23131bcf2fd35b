import { isThisComputer } from '../addresses.ts';
import { finalizeDesktopAnalyticsProperties, type Properties } from './properties.ts';

/** The name of the application in every report. */
export const ANALYTICS_APP_NAME = 'zelu-desktop';
/** Names the project that reports of pages belong to. It opens nothing. */
export const ANALYTICS_PROJECT_KEY = 'zlu_VD8SV06GhMLpBEqU3RvCJxkJPXXYhcIUEg3vdfYMlmXm';

/** More reports than that never wait: the oldest are dropped. */
const MAX_WAITING = 2000;
const ANSWER_PATIENCE_MS = 5000;
/** A browser refuses more than 64 KB that is to outlive its page. */
const MAX_LASTING_LENGTH = 30_000;

export interface Report {
  /** Whom or which device the report is about. */
  readonly distinctId: string;
  readonly event: string;
  readonly properties: Properties;
}

export interface AnalyticsClientOptions {
  /** The API server. Only one on this computer gets reports. */
  readonly baseUrl: string;
  readonly fetch?: typeof fetch;
  /** Further properties of every report, which no rule drops. */
  readonly ownProperties?: Properties;
}

/**
 * Sends reports one after another, each as soon as the one before has arrived. One that can't be delivered is dropped,
 * and nobody hears of it.
 */
export class AnalyticsClient {
  readonly #baseUrl: string | undefined;
  readonly #fetch: typeof fetch;
  readonly #ownProperties: Properties;
  #waiting: (Report & { readonly time: number })[] = [];
  #sending: Promise<void> | undefined;

  constructor({ baseUrl, fetch = (url, init) => globalThis.fetch(url, init), ownProperties = {} }: AnalyticsClientOptions) {
    this.#baseUrl = isThisComputer(baseUrl) ? baseUrl : undefined;
    this.#fetch = fetch;
    this.#ownProperties = ownProperties;
  }

  capture(report: Report): void {
    if (this.#baseUrl === undefined) return;
    this.#waiting.push({ ...report, time: Date.now() });
    if (this.#waiting.length > MAX_WAITING) this.#waiting.shift();
    this.#sending ??= this.#sendAll();
  }

  captureException(error: unknown, distinctId: string, properties: Properties): void {
    const { name, message, stack } = error instanceof Error ? error : { name: typeof error, message: String(error), stack: undefined };
    const exception = { $exception_type: name, $exception_message: message, $exception_stack: stack };
    this.capture({ distinctId, event: '$exception', properties: { ...exception, ...properties } });
  }

  /** Resolves when nothing waits any more. */
  async flush(): Promise<void> {
    await this.#sending;
  }

  /** Sends at once all that still waits: the page is about to end. */
  sendRest(): void {
    for (const report of this.#waiting.splice(0)) this.#send(report).catch(() => {});
  }

  /** What is tried out with this user; nothing when the service can't say. */
  async readFeatureFlags(distinctId: string): Promise<Readonly<Record<string, unknown>>> {
    if (this.#baseUrl === undefined) return {};
    try {
      const answer = await this.#fetch(`${this.#baseUrl}analytics/flags?distinct_id=${encodeURIComponent(distinctId)}`, {
        signal: AbortSignal.timeout(ANSWER_PATIENCE_MS),
      });
      const { data } = (await answer.json()) as { data?: { flags?: Record<string, unknown> } };
      return data?.flags ?? {};
    } catch {
      return {};
    }
  }

  async #sendAll(): Promise<void> {
    for (let report = this.#waiting.shift(); report; report = this.#waiting.shift()) {
      try {
        await this.#send(report);
      } catch {
        // Nobody is there, so the others have nowhere to go either.
        this.#waiting = [];
      }
    }
    this.#sending = undefined;
  }

  async #send({ distinctId, event, properties, time }: Report & { readonly time: number }): Promise<void> {
    const body = JSON.stringify({
      distinct_id: distinctId,
      event,
      properties: { ...finalizeDesktopAnalyticsProperties(properties, event), ...this.#ownProperties },
      time,
    });
    const answer = await this.#fetch(`${this.#baseUrl}analytics/events`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      keepalive: body.length < MAX_LASTING_LENGTH,
      signal: AbortSignal.timeout(ANSWER_PATIENCE_MS),
    });
    await answer.text();
  }
}

import type { HomeCredential, HomeObservation } from '../../../common/home-feed.ts';
import { isRecord } from '../../../common/server/answers.ts';
import { isApiError, type ZeluApiError } from '../../../common/server/errors.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { homeFailureReason } from '../feed/failures.ts';

const MOST_ROWS = 64;
const MOST_SNAPSHOTS = 8;
const MOST_BYTES = 65_536;
const MOST_KEYS = 4096;
const MOST_RETRIES = 2;
const FIRST_RETRY_MS = 30_000;

const REFUSALS = ['feature_disabled', 'observations_disabled'];

interface Batch {
  readonly rows: readonly HomeObservation[];
  readonly attempts: number;
  /** It isn't sent before that. */
  readonly after: number;
}

type Send = (rows: readonly HomeObservation[], signal: AbortSignal) => Promise<unknown>;

const send: Send = (rows, signal) => zeluServerSdk.forYou.homeObservations(rows, { signal });

/** Tells the server which items of home the user has seen and pressed during one visit, each once. */
export class HomeObservations {
  readonly sessionID = crypto.randomUUID();
  readonly #send: Send;
  readonly #end = new AbortController();
  readonly #seen = new Set<string>();
  #rows: HomeObservation[] = [];
  #pending: Batch | undefined;
  #sending: Promise<void> | undefined;

  constructor(transport: Send = send) {
    this.#send = transport;
  }

  record({ snapshot_id, candidate_id, candidate_version }: HomeCredential, isClick: boolean): void {
    const key = `${candidate_id}:${candidate_version}:${isClick}`;
    if (!snapshot_id || this.#end.signal.aborted || this.#seen.has(key)) return;
    const time = Math.floor(Date.now() / 1000);
    const shown = { feed_session_id: this.sessionID, snapshot_id, candidate_id, candidate_version };
    const rows = [...this.#rows, { ...shown, ...(isClick ? { click_at: time } : { impression_at: time }) }];
    if (rows.length > MOST_ROWS || new Set(rows.map((row) => row.snapshot_id)).size > MOST_SNAPSHOTS) return;
    if (new TextEncoder().encode(JSON.stringify({ rows })).length > MOST_BYTES) return;
    this.#rows = rows;
    this.#seen.add(key);
    const [oldest] = this.#seen;
    if (oldest !== undefined && this.#seen.size > MOST_KEYS) this.#seen.delete(oldest);
  }

  /** Sends what waits, unless something is on its way. */
  flush(): Promise<void> {
    this.#sending ??= this.#sendNext().finally(() => {
      this.#sending = undefined;
    });
    return this.#sending;
  }

  /** Sends all that is left, and ends. What is on its way arrives first. */
  async finish(): Promise<void> {
    await this.#sending;
    await this.flush();
    this.stop();
  }

  stop(): void {
    this.#end.abort();
    this.#rows = [];
    this.#pending = undefined;
    this.#seen.clear();
  }

  async #sendNext(): Promise<void> {
    if (!this.#pending && this.#rows.length > 0) {
      this.#pending = { rows: this.#rows, attempts: 0, after: 0 };
      this.#rows = [];
    }
    const batch = this.#pending;
    if (!batch || Date.now() < batch.after) return;
    try {
      await this.#send(batch.rows, this.#end.signal);
      this.#pending = undefined;
    } catch (failure) {
      this.#pending = undefined;
      if (this.#end.signal.aborted) return;
      if (REFUSALS.includes(homeFailureReason(failure) ?? '')) this.stop();
      else if (isPassing(failure) && batch.attempts < MOST_RETRIES) this.#pending = retried(batch, failure);
    }
  }
}

const isPassing = (failure: unknown): boolean => !isApiError(failure) || [429, 503].includes((failure as ZeluApiError).status);

function retried({ rows, attempts }: Batch, failure: unknown): Batch {
  const wait = Math.max(FIRST_RETRY_MS * 2 ** attempts, hintOf(failure));
  return { rows, attempts: attempts + 1, after: Date.now() + wait };
}

/** How long the server wants to be left alone, in milliseconds. */
function hintOf(failure: unknown): number {
  const { data, retryAfter } = failure as Partial<ZeluApiError>;
  const told = (isRecord(data) ? data.retry_after_seconds : undefined) ?? retryAfter;
  const seconds = Number(told ?? 0);
  return Number.isNaN(seconds) ? Date.parse(String(told)) - Date.now() || 0 : seconds * 1000;
}

import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { parseKey, type QueryKey } from './query-keys.ts';

/**
 * What a page knows of the servers, by the key of each query. Data stays until newer data is there: a read never
 * empties an entry. Reads are numbered, so that an answer which comes late replaces only what is older than itself.
 * A read that fails without an answer of the server is repeated for as long as somebody shows the query.
 */

const logger = createLogger('query');

/** Reads of one key within this time share a request. */
const SHARED_MS = 2000;
/** The user's return to the window reads a query again at most this often. */
const FOCUS_MS = 5000;
const NETWORK_RETRY_BASE_MS = 1000;
const NETWORK_RETRY_MAX_MS = 5000;

/** How one query is kept current; these hold in addition to its revalidation by events. */
export interface CacheSettings {
  /** Shows the data of the previous arguments until that of the new ones is there. On by default. */
  readonly keepPreviousData?: boolean;
  /** On by default. Turn it off where many queries are on screen at once. */
  readonly revalidateOnFocus?: boolean;
  /** On by default. */
  readonly revalidateOnMount?: boolean;
  /** Reads again at this interval while the page is visible. */
  readonly refreshInterval?: number;
}

export interface QueryState {
  readonly data: unknown;
  readonly error: unknown;
  /** There is no data yet, and the server hasn't refused to give it. */
  readonly isLoading: boolean;
  readonly isValidating: boolean;
  /** Rises with each clearing: nothing of an earlier epoch may be shown. */
  readonly epoch: number;
}

/** A query on screen. */
export interface MountedQuery {
  fetch(): unknown;
  settings(): CacheSettings;
  onChange(): void;
}

interface Read {
  /** Rises with each read of the page. */
  readonly number: number;
  readonly startedAt: number;
  /** How many changes on the servers were known when it began. */
  readonly changes: number;
  readonly result: Promise<unknown>;
  failed: boolean;
}

interface Entry {
  state: QueryState;
  readonly mounted: Set<MountedQuery>;
  /** The newest read, unless data was put in place or cleared after it began. It alone says how the entry is doing. */
  read?: Read;
  /** Answers to reads up to this number are older than what is shown. */
  shown: number;
  retries: number;
  retryTimer?: ReturnType<typeof setTimeout>;
  focusedAt: number;
}

/**
 * True for a failure that a server has answered, and for other errors that take its name to be treated alike. What was asked of
 * outside agents has an error of its own, which says where there was no answer.
 */
export function isZeluApiError(error: unknown): boolean {
  const { name, reason } = (error ?? {}) as { name?: unknown; reason?: unknown };
  return name === 'ZeluApiError' || (name === 'ExternalAgentError' && reason !== 'unavailable');
}

export class QueryCache {
  readonly #entries = new Map<string, Entry>();
  #reads = 0;
  /** Counts the changes on the servers that the page has heard of. */
  #changes = 0;
  #initial: QueryState = { data: undefined, error: undefined, isLoading: true, isValidating: false, epoch: 0 };

  stateOf(id: string): QueryState {
    return this.#entries.get(id)?.state ?? this.#initial;
  }

  get epoch(): number {
    return this.#initial.epoch;
  }

  /** Adds a query on screen and reads it, unless its settings say no. */
  mount(id: string, query: MountedQuery): () => void {
    const entry = this.#entry(id);
    entry.mounted.add(query);
    if (query.settings().revalidateOnMount !== false) this.readShared(id, query.fetch);
    else if (!entry.read) this.#set(entry, { isLoading: false });
    return () => {
      entry.mounted.delete(query);
      if (entry.mounted.size > 0) return;
      clearTimeout(entry.retryTimer);
      entry.retries = 0;
    };
  }

  /** Starts a new read and answers its own outcome. Nobody has to wait for it. */
  read(id: string, fetch: () => unknown): Promise<unknown> {
    const entry = this.#entry(id);
    clearTimeout(entry.retryTimer);
    const result = (async () => fetch())();
    const read: Read = { number: ++this.#reads, startedAt: performance.now(), changes: this.#changes, result, failed: false };
    entry.read = read;
    this.#set(entry, { isValidating: true, isLoading: entry.state.data === undefined });
    result.then(
      (data) => this.#succeed(entry, read, data),
      (failure) => {
        read.failed = true;
        if (entry.read === read) this.#fail(id, entry, failure);
      },
    );
    return result;
  }

  /** Joins a read that has just begun or is still under way, or starts one. */
  readShared(id: string, fetch: () => unknown): Promise<unknown> {
    const { read, state } = this.#entry(id);
    const isCurrent = read && !read.failed && read.changes === this.#changes;
    const isShared = isCurrent && (state.isValidating || performance.now() - read.startedAt < SHARED_MS);
    return isShared ? read.result : this.read(id, fetch);
  }

  /** Something has changed on the servers. Reads that began earlier may lack the change, so no query joins them any more. */
  noteChange(): void {
    this.#changes++;
  }

  /** Puts data in place without a read. What a read under way brings is older, and is dropped. */
  write(id: string, data: unknown): void {
    const entry = this.#entry(id);
    this.#outdateReads(entry);
    this.#set(entry, { data, error: undefined, isLoading: false, isValidating: false });
  }

  /** All data that is there, what was read last first. */
  dataByAge(): { readonly id: string; readonly data: unknown }[] {
    return [...this.#entries]
      .filter(([, { state }]) => state.data !== undefined)
      .sort(([, one], [, other]) => other.shown - one.shown)
      .map(([id, { state }]) => ({ id, data: state.data }));
  }

  /** Puts data of an earlier page where there is none. Queries on screen are left alone, so that this can happen while others are drawn. */
  restore(id: string, data: unknown): void {
    const entry = this.#entry(id);
    if (entry.mounted.size === 0 && entry.state.data === undefined) entry.state = { ...entry.state, data, isLoading: false };
  }

  /** Changes the data of all queries that have some and whose key `fits`, without a read. Answers their keys. */
  patch(fits: (key: QueryKey) => boolean, change: (data: unknown) => unknown): QueryKey[] {
    return [...this.#entries].flatMap(([id, { state }]) => {
      const key = parseKey(id);
      if (state.data === undefined || !fits(key)) return [];
      this.write(id, change(state.data));
      return [key];
    });
  }

  /** Forgets everything and reads nothing. */
  clear(): void {
    this.#initial = { ...this.#initial, epoch: this.epoch + 1 };
    for (const [id, entry] of this.#entries) {
      clearTimeout(entry.retryTimer);
      this.#outdateReads(entry);
      entry.retries = 0;
      if (entry.mounted.size === 0) this.#entries.delete(id);
      else this.#set(entry, { ...this.#initial, isLoading: false });
    }
  }

  /** Reads everything on screen that `wants` it. */
  readMounted(wants: (settings: CacheSettings) => boolean = () => true): void {
    for (const [id, { mounted }] of this.#entries) {
      const query = [...mounted].find((query) => wants(query.settings()));
      if (query) this.readShared(id, query.fetch);
    }
  }

  /** The user has come back to the window. */
  readFocused(): void {
    const now = performance.now();
    for (const [id, entry] of this.#entries) {
      const query = [...entry.mounted].find((query) => query.settings().revalidateOnFocus !== false);
      if (!query || now - entry.focusedAt < FOCUS_MS) continue;
      entry.focusedAt = now;
      this.readShared(id, query.fetch);
    }
  }

  #entry(id: string): Entry {
    let entry = this.#entries.get(id);
    if (!entry) {
      entry = { state: this.#initial, mounted: new Set(), shown: 0, retries: 0, focusedAt: -FOCUS_MS };
      this.#entries.set(id, entry);
    }
    return entry;
  }

  #set(entry: Entry, change: Partial<QueryState>): void {
    entry.state = { ...entry.state, ...change };
    for (const query of [...entry.mounted]) query.onChange();
  }

  /** What the reads under way bring is older than what the entry holds from now on. */
  #outdateReads(entry: Entry): void {
    entry.read = undefined;
    entry.shown = this.#reads;
  }

  #succeed(entry: Entry, read: Read, data: unknown): void {
    if (read.number <= entry.shown) return;
    entry.shown = read.number;
    // The same data stays the same object, so that nothing is drawn again for it.
    const news = isEqual(data, entry.state.data) ? entry.state.data : data;
    if (entry.read !== read) return this.#set(entry, { data: news, isLoading: false });
    entry.retries = 0;
    this.#set(entry, { data: news, error: undefined, isLoading: false, isValidating: false });
  }

  #fail(id: string, entry: Entry, error: unknown): void {
    const isFinal = isZeluApiError(error);
    const isNew = String(error) !== String(entry.state.error);
    this.#set(entry, { error, isLoading: !isFinal && entry.state.data === undefined, isValidating: false });
    if (isFinal) {
      entry.shown = this.#reads;
      entry.retries = 0;
      return;
    }
    // To the user, a mistake in our own code looks like a lost connection. The log must tell the difference.
    if (isNew) logger.warn(`Reading ${id} failed, trying again:`, error);
    const wait = Math.min(NETWORK_RETRY_MAX_MS, NETWORK_RETRY_BASE_MS * 2 ** entry.retries++);
    entry.retryTimer = setTimeout(() => {
      const [query] = entry.mounted;
      if (query) this.read(id, query.fetch);
    }, wait);
  }
}

/** The one cache of this page. */
export const queryCache = new QueryCache();

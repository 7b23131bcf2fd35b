import type { Broker } from '../../broker.ts';
import { migrate, now, type Store } from '../../store.ts';
import type { AboutYou } from '../about-you.ts';
import { readReply } from './read-reply.ts';
import { SOURCE_LABELS } from './texts.ts';

const MIGRATIONS = [
  `CREATE TABLE memory_import (
    account INTEGER NOT NULL,
    batch TEXT NOT NULL,
    source TEXT NOT NULL,
    state TEXT NOT NULL,
    changed_at INTEGER NOT NULL,
    content TEXT NOT NULL DEFAULT '',
    is_complete INTEGER NOT NULL DEFAULT 1,
    written TEXT NOT NULL DEFAULT '{}',
    failure TEXT NOT NULL DEFAULT '',
    PRIMARY KEY (account, batch)
  ) STRICT`,
];

/** An agent that is silent for so long has stopped. */
const STALLED_SECONDS = 15 * 60;
/** What was handed over is kept no longer than this while it can't be written. */
const CONTENT_SECONDS = 24 * 60 * 60;
/** Nobody asks for an old import again. */
const KEPT_SECONDS = 30 * 24 * 60 * 60;

export type ImportSource = keyof typeof SOURCE_LABELS;

type ImportState =
  'started' | 'reading' | 'processing' | 'written' | 'partial' | 'nothing_new' | 'unrecognized' | 'stalled' | 'failed' | 'cancelled';

export interface MemoryImport {
  readonly account: number;
  readonly batch: string;
  readonly source: ImportSource;
  readonly state: ImportState;
  /** In seconds. */
  readonly changed_at: number;
  /** What was handed over, until it is written. */
  readonly content: string;
  /** 0: the tool has more than it could hand over. */
  readonly is_complete: number;
  /** JSON: how many facts were new, by section. */
  readonly written: string;
  /** Empty for none. */
  readonly failure: string;
}

/** An agent has begun it, and has yet to hand anything over. One that was silent for long may still do so. */
export const isBegun = ({ state }: Pick<MemoryImport, 'state'>): boolean =>
  state === 'started' || state === 'reading' || state === 'stalled';

type Change = Pick<MemoryImport, 'state'> & Partial<Pick<MemoryImport, 'content' | 'is_complete'>>;
type Outcome = Pick<MemoryImport, 'state'> & Partial<Pick<MemoryImport, 'written' | 'failure'>>;

const UNCHANGED = { content: '', is_complete: 1 };

/** Where tests can stop an import: before it writes, while it can be cancelled, or when it can't be any more. */
export type HeldStage = 'processing' | 'writing';

/** What other tools hand over about the users, on its way into the documents about them. */
export class MemoryImports {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #aboutYou: Pick<AboutYou, 'addImported'>;
  readonly #writing = new Set<string>();
  #held: HeldStage | undefined;
  #waiting: (() => void)[] = [];

  constructor(store: Store, broker: Broker, aboutYou: Pick<AboutYou, 'addImported'>) {
    migrate(store, 'memory_import', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#aboutYou = aboutYou;
  }

  find(account: number, batch: string): MemoryImport | undefined {
    const found = this.#store
      .prepare<[number, string], MemoryImport>('SELECT * FROM memory_import WHERE account = ? AND batch = ?')
      .get(account, batch);
    const isSilent = (found?.state === 'started' || found?.state === 'reading') && found.changed_at < now() - STALLED_SECONDS;
    return found && isSilent ? { ...found, state: 'stalled' } : found;
  }

  /** Puts an import into a state, and begins it where it isn't known. */
  put(account: number, batch: string, source: ImportSource, change: Change): void {
    const row = { ...UNCHANGED, ...this.find(account, batch), ...change, account, batch, source, changed_at: now() };
    this.#store.transaction(() => {
      this.#store.prepare('DELETE FROM memory_import WHERE account = ? AND changed_at < ?').run(account, now() - KEPT_SECONDS);
      this.#store
        .prepare(
          `INSERT OR REPLACE INTO memory_import (account, batch, source, state, changed_at, content, is_complete, written, failure)
          VALUES (@account, @batch, @source, @state, @changed_at, @content, @is_complete, '{}', '')`,
        )
        .run(row);
    })();
  }

  /** Takes what a tool has handed over. It is written once the tool has its answer. */
  submit(account: number, batch: string, source: ImportSource, content: string, isComplete: boolean): void {
    this.put(account, batch, source, { state: 'processing', content, is_complete: Number(isComplete) });
    this.#organizeSoon(account, batch);
  }

  /** Answers the state in which that leaves the import: what is being written can't be taken back. */
  cancel(account: number, batch: string): ImportState {
    const found = this.find(account, batch);
    const isWriting = this.#writing.has(keyOf(account, batch));
    if (found && (isWriting || !(isBegun(found) || found.state === 'processing'))) return found.state;
    this.put(account, batch, found?.source ?? 'paste', { state: 'cancelled', content: '' });
    return 'cancelled';
  }

  /** Goes on with what the end of the service has interrupted. */
  resume(): void {
    const rows = this.#store.prepare<[], MemoryImport>("SELECT * FROM memory_import WHERE state = 'processing'").all();
    for (const { account, batch } of rows) this.#organizeSoon(account, batch);
  }

  // For tests

  hold(stage: HeldStage | undefined): void {
    this.#held = stage;
    for (const goOn of this.#waiting.splice(0)) goOn();
  }

  /** Makes what waits to be written too old for it. */
  expire(): void {
    this.#store.prepare("UPDATE memory_import SET changed_at = 0 WHERE state = 'processing'").run();
  }

  #organizeSoon(account: number, batch: string): void {
    setImmediate(() => void this.#organize(account, batch));
  }

  async #organize(account: number, batch: string): Promise<void> {
    await this.#reach('processing');
    const key = keyOf(account, batch);
    const found = this.find(account, batch);
    if (found?.state !== 'processing' || this.#writing.has(key)) return;
    this.#writing.add(key);
    try {
      await this.#reach('writing');
      // Both are stored, or neither.
      this.#broker.commit(() => this.#settle(found, this.#write(found)));
    } catch {
      this.#settle(found, { state: 'failed', failure: 'organize_failed' });
    } finally {
      this.#writing.delete(key);
    }
  }

  async #reach(stage: HeldStage): Promise<void> {
    while (this.#held === stage) await new Promise<void>((goOn) => this.#waiting.push(goOn));
  }

  /** What was handed over goes. The import of an account that was deleted meanwhile isn't there any more. */
  #settle({ account, batch }: MemoryImport, { state, written = '{}', failure = '' }: Outcome): void {
    this.#store
      .prepare("UPDATE memory_import SET state = ?, written = ?, failure = ?, content = '', changed_at = ? WHERE account = ? AND batch = ?")
      .run(state, written, failure, now(), account, batch);
  }

  #write({ account, source, content, is_complete, changed_at }: MemoryImport): Outcome {
    if (changed_at < now() - CONTENT_SECONDS) return { state: 'failed', failure: 'content_expired' };
    const facts = readReply(content);
    if (facts.length === 0) return { state: content.trim() ? 'unrecognized' : 'nothing_new' };
    const written = this.#aboutYou.addImported(account, facts, SOURCE_LABELS[source]);
    if (Object.keys(written).length === 0) return { state: 'nothing_new' };
    return { state: is_complete ? 'written' : 'partial', written: JSON.stringify(written) };
  }
}

const keyOf = (account: number, batch: string) => `${account} ${batch}`;

import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import type { Broker } from '../broker.ts';
import { migrate, type Store } from '../store.ts';
import type { Files, StoredFile } from './files.ts';

const MIGRATIONS = [
  `CREATE TABLE resource_draft (
    resource TEXT PRIMARY KEY REFERENCES resource ON DELETE CASCADE,
    account INTEGER NOT NULL,
    chat TEXT,
    base_version INTEGER NOT NULL,
    started_at INTEGER NOT NULL,
    turns INTEGER NOT NULL DEFAULT 0,
    text TEXT
  ) STRICT`,
];

export interface Draft {
  /** The chat that owns it. */
  readonly chat: string | null;
  /** The version that was shown when it was opened. */
  readonly base_version: number;
  readonly started_at: number;
  /** How often its text was replaced. */
  readonly turns: number;
  /** Nothing as long as it says what the version says. */
  readonly text: string | null;
}

/**
 * What is being written in the files: one draft for each, which nobody else sees until it is committed. All editors of a
 * file share it. Who writes after another one has committed begins a new draft, so that both texts become versions.
 */
export class Drafts {
  readonly #files: Files;
  readonly #store: Store;
  readonly #broker: Broker;
  /** What is written while a draft is being committed belongs to the next one. */
  readonly #changing = new SerialQueues<string>();

  constructor({ files, store, broker }: { files: Files; store: Store; broker: Broker }) {
    migrate(store, 'file-drafts', MIGRATIONS);
    this.#files = files;
    this.#store = store;
    this.#broker = broker;
  }

  /** Finds only drafts of that account. */
  find(account: number, id: string): Draft | undefined {
    return this.#store.prepare<[number, string], Draft>('SELECT * FROM resource_draft WHERE account = ? AND resource = ?').get(account, id);
  }

  /** Answers nothing where there is no such file. A draft that is already open stays as it is. */
  start(account: number, id: string, chat?: string): Promise<Draft | undefined> {
    return this.#changing.run(id, () => this.#broker.commit(() => this.find(account, id) ?? this.#open(account, id, chat)));
  }

  /** Replaces the whole text, and opens a draft where there is none. */
  write(account: number, id: string, text: string): Promise<Draft | undefined> {
    return this.#changing.run(id, () =>
      this.#broker.commit(() => {
        const draft = this.find(account, id) ?? this.#open(account, id);
        if (!draft) return undefined;
        const turns = draft.turns + 1;
        this.#store.prepare('UPDATE resource_draft SET turns = ?, text = ? WHERE resource = ?').run(turns, text, id);
        this.#broker.emit(account, 'editor', 'draftChanged', id, { resourceId: id, turnSeq: turns, cause: 'user_edit' });
        return { ...draft, turns, text };
      }),
    );
  }

  /** Makes the draft the next version of its file. Answers nothing where there is none. */
  commit(account: number, id: string): Promise<{ file: StoredFile; turns: number } | undefined> {
    return this.#changing.run(id, async () => {
      const [draft, base] = [this.find(account, id), this.#files.find(account, id)];
      if (!draft || !base) return undefined;
      const { chat, turns, text } = draft;
      const content = text === null ? await this.#files.read(account, { ...base, version: draft.base_version }) : Buffer.from(text);
      const origin = { cause: chat === null ? 'user_edit' : 'accepted_from_draft', turns, chat } as const;
      const file = await this.#files.publish(account, id, content, origin, () => void this.#remove(account, id));
      return file && { file, turns };
    });
  }

  /** Answers whether there was one. */
  discard(account: number, id: string): Promise<boolean> {
    return this.#changing.run(id, () =>
      this.#broker.commit(() => {
        const isDiscarded = this.#remove(account, id);
        if (isDiscarded) this.#broker.emit(account, 'editor', 'draftDiscarded', id, { resourceId: id });
        return isDiscarded;
      }),
    );
  }

  #open(account: number, id: string, chat?: string): Draft | undefined {
    const version = this.#files.find(account, id)?.version;
    if (version === undefined) return undefined;
    this.#store
      .prepare('INSERT INTO resource_draft (resource, account, chat, base_version, started_at) VALUES (?, ?, ?, ?, ?)')
      .run(id, account, chat ?? null, version, Math.floor(Date.now() / 1000));
    this.#broker.emit(account, 'editor', 'draftStarted', id, { resourceId: id, ownerChatId: chat, baseVersion: version });
    return this.find(account, id);
  }

  #remove(account: number, id: string): boolean {
    return this.#store.prepare('DELETE FROM resource_draft WHERE account = ? AND resource = ?').run(account, id).changes > 0;
  }
}

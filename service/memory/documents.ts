import type { Broker } from '../broker.ts';
import { migrate, now, prepareWrite, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE memory_document (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    subject TEXT NOT NULL,
    rev INTEGER NOT NULL DEFAULT 0,
    updated_at INTEGER NOT NULL,
    line_order TEXT NOT NULL DEFAULT '[]',
    portrait TEXT NOT NULL DEFAULT '',
    portrait_rev INTEGER NOT NULL DEFAULT 0,
    UNIQUE (account, subject)
  ) STRICT;
  CREATE TABLE memory_line (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    document INTEGER NOT NULL,
    is_heading INTEGER NOT NULL,
    key TEXT NOT NULL,
    markdown TEXT NOT NULL,
    text TEXT NOT NULL,
    date INTEGER NOT NULL,
    source TEXT NOT NULL,
    source_label TEXT NOT NULL,
    message TEXT NOT NULL
  ) STRICT;
  CREATE INDEX memory_line_document ON memory_line (document);
  CREATE TABLE memory_proposal (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    document INTEGER NOT NULL,
    line INTEGER NOT NULL,
    text TEXT NOT NULL,
    date INTEGER NOT NULL,
    source TEXT NOT NULL,
    source_label TEXT NOT NULL,
    message TEXT NOT NULL,
    is_rejected INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX memory_proposal_document ON memory_proposal (document)`,
];

export const HANDWRITTEN = 'handwritten';
/** Of lines that follow the account's settings. They are never stored. */
export const SETTINGS = 'settings';

/** Where something that is known comes from, and since when, in seconds. */
export interface Origin {
  readonly date: number;
  readonly source: string;
  readonly source_label: string;
  /** The message that told it; empty where none did. */
  readonly message: string;
}

/** A heading or a fact. Each fact belongs to the heading above it. */
export interface DocumentLine extends Origin {
  /** 0 until it is stored. */
  readonly id: number;
  readonly is_heading: number;
  /** What the service calls the section of a heading, whatever its title is. Empty for those of the user, and for facts. */
  readonly key: string;
  /** Without the signs before it. */
  readonly markdown: string;
  /** As it is read. */
  readonly text: string;
}

/** What contradicts a line that the user has written. */
export interface Proposal extends Origin {
  readonly id: number;
  readonly line: number;
  readonly text: string;
  /** The user has kept their line. It stays as a mark, so that it isn't proposed again. */
  readonly is_rejected: number;
}

export interface Portrait {
  /** Empty where too little is known. */
  readonly text: string;
  readonly highlights: readonly string[];
}

export interface StoredDocument {
  /** 0 until it is stored. */
  readonly id: number;
  readonly account: number;
  /** Whom it is about: empty for the user. */
  readonly subject: string;
  /** Rises with each change of the lines, and with nothing else. */
  readonly rev: number;
  readonly updated_at: number;
  readonly portrait: Portrait;
  /** The lines for which the portrait was written. */
  readonly portrait_rev: number;
}

const NO_PORTRAIT: Portrait = { text: '', highlights: [] };

const isSame = (one: DocumentLine, other: DocumentLine | undefined): boolean =>
  one.id === other?.id && one.markdown === other.markdown && one.key === other.key;

export const areSame = (lines: readonly DocumentLine[], others: readonly DocumentLine[]): boolean =>
  lines.length === others.length && lines.every((line, place) => isSame(line, others[place]));

/** The documents of memory: what is known about the users of all accounts, and about others, line by line. */
export class MemoryDocuments {
  readonly #store: Store;
  readonly #broker: Broker;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'memory documents', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
  }

  /** One that nobody has written yet is empty, and as old as `since`. */
  find(account: number, subject: string, since: number): StoredDocument {
    const find = this.#store.prepare<[number, string], StoredDocument & { readonly portrait: string }>(
      'SELECT * FROM memory_document WHERE account = ? AND subject = ?',
    );
    const found = find.get(account, subject);
    if (!found) return { id: 0, account, subject, rev: 0, updated_at: since, portrait: NO_PORTRAIT, portrait_rev: 0 };
    return { ...found, portrait: found.portrait ? JSON.parse(found.portrait) : NO_PORTRAIT };
  }

  lines({ id }: StoredDocument): DocumentLine[] {
    const find = this.#store.prepare<[number], DocumentLine>(
      'SELECT id, is_heading, key, markdown, text, date, source, source_label, message FROM memory_line WHERE document = ?',
    );
    const order = this.#store.prepare<[number], string>('SELECT line_order FROM memory_document WHERE id = ?').pluck().get(id);
    const lines = new Map(find.all(id).map((line) => [line.id, line]));
    return (JSON.parse(order ?? '[]') as number[]).flatMap((line) => lines.get(line) ?? []);
  }

  hasFacts({ id }: StoredDocument): boolean {
    return this.#store.prepare('SELECT 1 FROM memory_line WHERE document = ? AND is_heading = 0').get(id) !== undefined;
  }

  /** Gives a document these lines, of which those with an id are kept. */
  write(document: StoredDocument, lines: readonly DocumentLine[]): StoredDocument {
    const old = this.lines(document);
    if (areSame(lines, old)) return document;
    return this.#broker.commit(() => {
      const stored = this.#raise(document);
      const gone = new Map(old.map((line) => [line.id, line]));
      const insert = this.#store.prepare<[object]>(
        `INSERT INTO memory_line (account, document, is_heading, key, markdown, text, date, source, source_label, message)
         VALUES (:account, :document, :is_heading, :key, :markdown, :text, :date, :source, :source_label, :message)`,
      );
      const change = this.#store.prepare<[object]>('UPDATE memory_line SET key = :key, markdown = :markdown, text = :text WHERE id = :id');
      const order = lines.map((line) => {
        const before = gone.get(line.id);
        gone.delete(line.id);
        if (!before) return insert.run({ ...line, account: stored.account, document: stored.id }).lastInsertRowid;
        if (!isSame(line, before)) change.run(line);
        return line.id;
      });
      // One row for the order, or a new line at the top would change all below it.
      this.#store.prepare('UPDATE memory_document SET line_order = ? WHERE id = ?').run(JSON.stringify(order), stored.id);
      const remove = this.#store.prepare<[number]>('DELETE FROM memory_line WHERE id = ?');
      const withdraw = this.#store.prepare<[number]>('DELETE FROM memory_proposal WHERE line = ? AND is_rejected = 0');
      for (const id of gone.keys()) {
        remove.run(id);
        withdraw.run(id);
      }
      return stored;
    });
  }

  /** Leaves nothing of it. */
  remove({ id }: StoredDocument): void {
    for (const table of ['memory_line', 'memory_proposal']) this.#store.prepare(`DELETE FROM ${table} WHERE document = ?`).run(id);
    this.#store.prepare('DELETE FROM memory_document WHERE id = ?').run(id);
  }

  #raise({ account, subject, updated_at }: StoredDocument): StoredDocument {
    const insert = prepareWrite<[object], { readonly id: number }>(
      this.#store,
      `INSERT INTO memory_document (account, subject, rev, updated_at) VALUES (:account, :subject, 1, :time)
       ON CONFLICT (account, subject) DO UPDATE SET rev = rev + 1, updated_at = :time RETURNING id`,
    );
    insert({ account, subject, time: this.#later(updated_at) });
    return this.find(account, subject, 0);
  }

  /** Who has seen a document at a time hasn't seen what was changed within the same second. */
  #later(updated_at: number): number {
    return Math.max(now(), updated_at + 1);
  }

  /** Those that wait for the user, and those that were rejected. */
  proposals({ id }: StoredDocument): Proposal[] {
    return this.#store.prepare<[number], Proposal>('SELECT * FROM memory_proposal WHERE document = ? ORDER BY id').all(id);
  }

  /** Proposes something in place of a line, and no longer what was proposed for it before. */
  propose(document: StoredDocument, line: number, text: string, origin: Origin): void {
    const { id, account, updated_at } = document;
    this.#broker.commit(() => {
      this.withdraw(line);
      this.#store
        .prepare<[object]>(
          `INSERT INTO memory_proposal (account, document, line, text, date, source, source_label, message)
           VALUES (:account, :id, :line, :text, :date, :source, :source_label, :message)`,
        )
        .run({ ...origin, account, id, line, text });
      this.#store.prepare('UPDATE memory_document SET updated_at = ? WHERE id = ?').run(this.#later(updated_at), id);
    });
  }

  /** Proposes nothing any more in place of a line. */
  withdraw(line: number): void {
    this.#store.prepare('DELETE FROM memory_proposal WHERE line = ? AND is_rejected = 0').run(line);
  }

  reject({ id }: Proposal): void {
    this.#store.prepare('UPDATE memory_proposal SET is_rejected = 1, date = ? WHERE id = ?').run(now(), id);
  }

  /** Leaves no mark of it. */
  drop({ id }: Proposal): void {
    this.#store.prepare('DELETE FROM memory_proposal WHERE id = ?').run(id);
  }

  /** Keeps the portrait that was written for the lines as they are. */
  keepPortrait({ id, rev }: StoredDocument, portrait: Portrait): void {
    const keep = this.#store.prepare('UPDATE memory_document SET portrait = ?, portrait_rev = ? WHERE id = ?');
    keep.run(JSON.stringify(portrait), rev, id);
  }
}

import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../../common/logger.ts';
import { migrate, type Store, writeIfRoom } from '../../store.ts';
import type { StoredFile } from '../files.ts';
import { LARGEST_TEXT } from '../texts.ts';
import { documentKindOf } from './kind.ts';
import { type DocumentPage, type DocumentText, orderPage, orderText, type Unread } from './order.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE document_text (
    resource TEXT PRIMARY KEY REFERENCES resource ON DELETE CASCADE,
    account INTEGER NOT NULL,
    version INTEGER NOT NULL,
    tries INTEGER NOT NULL DEFAULT 0,
    text TEXT,
    unread TEXT
  ) STRICT`,
];

/** A document that the service hasn't outlived so often isn't tried again. */
const MOST_TRIES = 3;

interface Row {
  readonly tries: number;
  readonly text: string | null;
  readonly unread: Unread | null;
}

interface Options {
  readonly pathOf: (account: number, file: StoredFile) => string;
  /** Lets searches find a text, in the write that `also` is part of. Not where the file has changed or gone meanwhile. */
  readonly publish: (account: number, file: StoredFile, text: string, also: () => void) => void;
}

/** What documents of other programs say. It is read once they are stored, one after the other. */
export class Documents {
  readonly #store: Store;
  readonly #options: Options;
  readonly #reading = new SerialQueue();

  constructor(store: Store, options: Options) {
    migrate(store, 'document texts', MIGRATIONS);
    this.#store = store;
    this.#options = options;
  }

  /** Waits until the document has been read. Nothing where it can't be. */
  async read(account: number, file: StoredFile): Promise<string | undefined> {
    const row = this.#settled(file) ?? (await this.#reading.run(() => this.#settled(file) ?? this.#read(account, file)));
    return row?.text ?? undefined;
  }

  /** Why there is no text of a document that was tried. */
  unreadBecause(file: StoredFile): Unread | undefined {
    return this.#settled(file)?.unread ?? undefined;
  }

  /** The document as people see it. Nothing where it can't be shown. */
  page(account: number, file: StoredFile): Promise<DocumentPage | undefined> {
    const kind = documentKindOf(file);
    return this.#reading.run(() => kind && orderPage(this.#options.pathOf(account, file), kind));
  }

  /** Reads what was stored before documents were read, and what the end of the service has kept from being read. */
  async catchUp(): Promise<void> {
    if (!this.#store.open) return;
    const unread = this.#store.prepare<[], StoredFile & { account: number }>(
      `SELECT resource.* FROM resource LEFT JOIN document_text ON resource = id AND document_text.version = resource.version
       WHERE text IS NULL AND unread IS NULL ORDER BY updated_at DESC`,
    );
    for (const { account, ...file } of unread.all()) if (documentKindOf(file)) await this.read(account, file);
  }

  #settled({ id, version }: StoredFile): Row | undefined {
    if (!this.#store.open) return undefined;
    const find = this.#store.prepare<[string, number], Row>(
      'SELECT * FROM document_text WHERE resource = ? AND version = ? AND (text IS NOT NULL OR unread IS NOT NULL)',
    );
    return find.get(id, version);
  }

  async #read(account: number, file: StoredFile): Promise<Row | undefined> {
    const kind = documentKindOf(file);
    if (!kind || !this.#store.open) return undefined;
    try {
      const tries = this.#countTry(account, file);
      const path = this.#options.pathOf(account, file);
      const read: DocumentText = tries > MOST_TRIES ? { unread: 'broken' } : await orderText(path, kind, LARGEST_TEXT);
      if (!this.#store.open) return undefined;
      const { text = null, unread = null } = read as Partial<Row>;
      const keep = this.#store.prepare('UPDATE document_text SET text = ?, unread = ? WHERE resource = ? AND version = ?');
      this.#options.publish(account, file, text ?? '', () => keep.run(text, unread, file.id, file.version));
    } catch (failure) {
      // Such as a full disk, or a file that was deleted meanwhile. That isn't the document's fault.
      logger.warn('The text of a document could not be read:', failure);
      if (this.#store.open) writeIfRoom(() => this.#store.prepare('UPDATE document_text SET tries = 0 WHERE resource = ?').run(file.id));
    }
    return this.#settled(file);
  }

  #countTry(account: number, { id, version }: StoredFile): number {
    const count = this.#store.prepare<[object], number>(
      `INSERT INTO document_text (resource, account, version, tries) VALUES (:id, :account, :version, 1)
       ON CONFLICT (resource) DO UPDATE SET tries = iif(version = :version, tries + 1, 1), version = :version, text = NULL, unread = NULL
       RETURNING tries`,
    );
    return count.pluck().all({ id, account, version })[0] ?? 1;
  }
}

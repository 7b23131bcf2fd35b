import { randomBytes } from 'node:crypto';
import { createWriteStream, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { createLogger } from '../../common/logger.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Broker } from '../broker.ts';
import type { Connectors } from '../connectors/connectors.ts';
import { migrate, type Store } from '../store.ts';
import { Archive, type FoundMessage } from './archive.ts';
import type { ArchiveKind, Correspondent } from './message.ts';
import { readArchive } from './read-archive.ts';

const logger = createLogger('service');

/** The user allows an app right after its archive was read. What they have left alone by then goes. */
const WAITING_MS = 10 * 60_000;

const MIGRATIONS = [
  // Until the user has allowed it, an archive belongs to the attempt to connect its app.
  `CREATE TABLE app_archive (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    app TEXT NOT NULL,
    attempt TEXT
  ) STRICT;
  CREATE INDEX app_archive_owner ON app_archive (account, app)`,
];

interface Row {
  readonly id: string;
  readonly account: number;
  readonly app: string;
}

export interface AppCorrespondent extends Correspondent {
  /** The name of the app in which the user has answered them. */
  readonly app: string;
}

export interface AppFinding extends FoundMessage {
  readonly app: string;
}

export interface NewArchive extends Omit<Row, 'id'> {
  readonly attempt: string;
  readonly kind: ArchiveKind;
  readonly content: AsyncIterable<Buffer>;
  /** Nobody waits for it any more. */
  readonly signal?: AbortSignal;
}

/** The mails and messages that connected apps have brought. */
export class Correspondence {
  readonly #directory: string;
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #accounts: Accounts;
  readonly #open = new Map<string, Archive>();

  constructor(directory: string, store: Store, broker: Broker, accounts: Accounts, connectors: Connectors) {
    migrate(store, 'correspondence', MIGRATIONS);
    this.#directory = directory;
    this.#store = store;
    this.#broker = broker;
    this.#accounts = accounts;
    connectors.forgetAlso((account, app) => this.#remove(this.#rows(account).filter((row) => row.app === app)));
    accounts.forgetAlso((account) => {
      for (const id of this.#open.keys()) if (!this.#find(id)) this.#close(id);
      return rm(join(directory, String(account)), { recursive: true, force: true });
    });
    this.#clear();
  }

  /** Reads an archive that counts once its app is connected. Fails with `NoArchive` for a file that is none. */
  async read({ account, app, attempt, kind, content, signal }: NewArchive): Promise<void> {
    const id = randomBytes(12).toString('hex');
    const path = this.#path({ id, account });
    const received = `${path}.received`;
    mkdirSync(join(this.#directory, String(account)), { recursive: true, mode: 0o700 });
    try {
      await pipeline(content, createWriteStream(received, { mode: 0o600 }));
      await readArchive({ kind, from: received, to: path, email: this.#accounts.profile(account).email }, signal);
      const file = await open(path, 'r+');
      await file.sync().finally(() => file.close());
      // Fails where the account was deleted meanwhile.
      this.#accounts.profile(account);
      this.#store.prepare('INSERT INTO app_archive VALUES (?, ?, ?, ?)').run(id, account, app, attempt);
      setTimeout(() => this.#giveUp(id, path), WAITING_MS).unref();
    } catch (failure) {
      await rm(path, { force: true });
      throw failure;
    } finally {
      await rm(received, { force: true });
    }
  }

  /** Has what was read for an attempt count, in place of what the same apps had brought before. Within the write that connects them. */
  keep(attempt: string): void {
    const find = this.#store.prepare<[string], Row>('SELECT id, account, app FROM app_archive WHERE attempt = ?');
    for (const { id, account, app } of find.all(attempt)) {
      this.#remove(this.#rows(account).filter((row) => row.app === app));
      this.#store.prepare('UPDATE app_archive SET attempt = NULL WHERE id = ?').run(id);
      this.#broker.emit(account, 'connector', 'scheduleRun', app, { schedule: 'messages', outcome: 'updated' });
    }
  }

  isThere(account: number): boolean {
    return this.#rows(account).length > 0;
  }

  /** The names of the apps that have brought any. */
  sources(account: number): string[] {
    return [...new Set(this.#rows(account).map(({ app }) => app))];
  }

  /** Messages that hold any of the words, the best of each app first. */
  search(account: number, words: readonly string[], limit: number): AppFinding[] {
    if (words.length === 0) return [];
    return this.#each(account, (archive, app) => archive.search(words, limit).map((found) => ({ ...found, app })));
  }

  /** The last messages of each app, the newest first. */
  newest(account: number, limit: number, from?: number, to?: number): AppFinding[] {
    return this.#each(account, (archive, app) => archive.newest(limit, from, to).map((found) => ({ ...found, app })));
  }

  /** Who has written to the user and was answered, in each app: the last one first. */
  answered(account: number): AppCorrespondent[] {
    return this.#each(account, (archive, app) => archive.answered().map((each) => ({ ...each, app })));
  }

  #each<T>(account: number, read: (archive: Archive, app: string) => T[]): T[] {
    return this.#rows(account).flatMap((row) => {
      try {
        const archive = this.#open.get(row.id) ?? new Archive(this.#path(row));
        this.#open.set(row.id, archive);
        return read(archive, row.app);
      } catch (failure) {
        // Such as a damaged disk. All else that the user has can still be found.
        logger.error(`What ${row.app} has brought can't be read:`, failure);
        return [];
      }
    });
  }

  #rows(account: number): Row[] {
    return this.#store
      .prepare<[number], Row>('SELECT id, account, app FROM app_archive WHERE account = ? AND attempt IS NULL ORDER BY rowid')
      .all(account);
  }

  #find(id: string): Row | undefined {
    return this.#store.prepare<[string], Row>('SELECT id, account, app FROM app_archive WHERE id = ?').get(id);
  }

  #path({ id, account }: Pick<Row, 'id' | 'account'>): string {
    return join(this.#directory, String(account), `${id}.db`);
  }

  #remove(rows: readonly Row[]): void {
    for (const row of rows) {
      this.#store.prepare('DELETE FROM app_archive WHERE id = ?').run(row.id);
      this.#broker.afterCommit(() => {
        this.#close(row.id);
        // What is left over goes at the next start.
        void rm(this.#path(row), { force: true }).catch(() => {});
      });
    }
  }

  #giveUp(id: string, path: string): void {
    if (!this.#store.open) return;
    try {
      const { changes } = this.#store.prepare('DELETE FROM app_archive WHERE id = ? AND attempt IS NOT NULL').run(id);
      if (changes > 0) rmSync(path, { force: true });
    } catch (failure) {
      // It goes at the next start.
      logger.warn('An archive that nobody wanted could not be removed:', failure);
    }
  }

  #close(id: string): void {
    this.#open.get(id)?.close();
    this.#open.delete(id);
  }

  /** Removes what was being read when the service ended, and files that nothing names any more. */
  #clear(): void {
    this.#store.prepare('DELETE FROM app_archive WHERE attempt IS NOT NULL').run();
    mkdirSync(this.#directory, { recursive: true, mode: 0o700 });
    for (const name of readdirSync(this.#directory, { recursive: true, encoding: 'utf8' })) {
      const id = /([0-9a-f]{24})\.db(?:\.received)?$/.exec(name)?.[1];
      if (id && (name.endsWith('.received') || !this.#find(id))) rmSync(join(this.#directory, name), { force: true });
    }
  }
}

import { promisify } from 'node:util';
import { gunzip, gzip } from 'node:zlib';
import { createLogger } from '../../common/logger.ts';
import { DAY_SECONDS } from '../../common/wall-clock.ts';
import { readCalendarFile } from '../../platform/calendars/reader.ts';
import { migrate, now, type Store } from '../store.ts';
import type { Calendars } from './calendars.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE calendar_file (
    account INTEGER NOT NULL,
    source TEXT NOT NULL,
    content BLOB NOT NULL,
    read_at INTEGER NOT NULL,
    PRIMARY KEY (account, source)
  ) STRICT`,
];

/** Meetings are known a year ahead. So often, those that have come nearer are added. */
const READ_AGAIN_SECONDS = 7 * DAY_SECONDS;
const LOOK_MS = 60 * 60 * 1000;

const tellOfFailure = (failure: unknown) => logger.error('A calendar could not be read again:', failure);

interface StoredFile {
  readonly account: number;
  readonly source: string;
}

/** The calendar files that users have chosen for the apps that they connect. */
export class CalendarFiles {
  readonly #store: Store;
  readonly #calendars: Calendars;

  constructor(store: Store, calendars: Calendars) {
    migrate(store, 'calendar-file', MIGRATIONS);
    this.#store = store;
    this.#calendars = calendars;
  }

  /** Reads a file, in place of the one before. `finish` is called once it is known to be a calendar, and can still refuse it. */
  async take(account: number, source: string, file: Uint8Array, finish: () => boolean): Promise<boolean> {
    const content = await promisify(gzip)(file);
    const calendar = this.#calendars.begin({ account, source, device: '' });
    try {
      for await (const entries of readCalendarFile(file)) calendar.add(entries);
    } catch (failure) {
      calendar.discard();
      throw failure;
    }
    return calendar.finish(() => {
      if (!finish()) return false;
      this.#store.prepare('INSERT OR REPLACE INTO calendar_file VALUES (?, ?, ?, ?)').run(account, source, content, now());
      return true;
    });
  }

  remove(account: number, source: string): void {
    this.#store.prepare('DELETE FROM calendar_file WHERE account = ? AND source = ?').run(account, source);
    this.#calendars.remove({ account, source, device: '' });
  }

  /** Keeps the meetings of all files a year ahead. */
  keepCurrent(): void {
    const readAgain = () => this.#readAgain().catch(tellOfFailure);
    void readAgain();
    setInterval(readAgain, LOOK_MS).unref();
  }

  async #readAgain(): Promise<void> {
    if (!this.#store.open) return;
    const find = this.#store.prepare<[number], StoredFile>('SELECT account, source FROM calendar_file WHERE read_at < ?');
    await this.#readEach(find.all(now() - READ_AGAIN_SECONDS));
  }

  /** Reads all files of an account once more. */
  async readAgain(account: number): Promise<void> {
    await this.#readEach(
      this.#store.prepare<[number], StoredFile>('SELECT account, source FROM calendar_file WHERE account = ?').all(account),
    );
  }

  async #readEach(files: readonly StoredFile[]): Promise<void> {
    for (const each of files) {
      // One that can't be read any more must not keep the others from it.
      await this.#readOne(each).catch(tellOfFailure);
    }
  }

  async #readOne({ account, source }: StoredFile): Promise<void> {
    const find = this.#store
      .prepare<[number, string], Buffer>('SELECT content FROM calendar_file WHERE account = ? AND source = ?')
      .pluck();
    const content = find.get(account, source);
    // The user may have disconnected the app, or chosen another file meanwhile.
    const isCurrent = () => content !== undefined && find.get(account, source)?.equals(content) === true;
    if (content) await this.take(account, source, await promisify(gunzip)(content), isCurrent);
  }
}

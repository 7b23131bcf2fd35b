import { createLogger } from '../../common/logger.ts';
import type { PeopleDiscoveryAnswer } from '../../common/server/api/people.ts';
import { APPS } from '../connectors/apps.ts';
import type { ServiceContext } from '../context.ts';
import { migrate, now } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE people_discovery (
    account INTEGER NOT NULL,
    app TEXT NOT NULL,
    completed_at INTEGER NOT NULL,
    PRIMARY KEY (account, app)
  ) STRICT, WITHOUT ROWID`,
];

type Sources = Pick<ServiceContext, 'store' | 'languages' | 'connectors' | 'calendar' | 'correspondence' | 'guests' | 'personDocuments'>;

/** How far the search for people is in the apps that users have connected. What nobody can read counts as searched. */
export class PeopleDiscovery {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    migrate(sources.store, 'people discovery', MIGRATIONS);
    this.#sources = sources;
    const forget = sources.store.prepare('DELETE FROM people_discovery WHERE account = ? AND app = ?');
    sources.connectors.forgetAlso((account, name) => forget.run(account, name));
    sources.guests.onRead((account) => {
      // The app was connected in a browser, which names no language.
      const complete = sources.languages.speakTo(account, async () => {
        await sources.personDocuments.updateAll(account);
        this.#complete(account);
      });
      complete.catch((failure) => logger.error('People could not be found:', failure));
    });
  }

  of(account: number): PeopleDiscoveryAnswer {
    const { store, connectors, guests } = this.#sources;
    const connected = APPS.filter((app) => connectors.isConnected(account, app)).map(({ name }) => name);
    if (connected.length === 0) return { state: 'no_apps' };
    const rows = store.prepare<[number], { readonly app: string; readonly completed_at: number }>(
      'SELECT app, completed_at FROM people_discovery WHERE account = ? ORDER BY completed_at',
    );
    const searched = new Map(rows.all(account).map(({ app, completed_at }) => [app, completed_at]));
    const readable = this.#readable(account).filter((app) => connected.includes(app));
    const unread = readable.filter((app) => !searched.has(app));
    if (unread.length > 0) return { state: 'searching', apps: unread };
    const found_count = guests.countListed(account);
    // Without anybody there is nothing to tell of.
    const completed_at = found_count > 0 ? Math.max(...searched.values()) : null;
    return { state: 'done', apps: readable.length > 0 ? readable : connected, completed_at, found_count };
  }

  /** The apps that have brought something. */
  #readable(account: number): string[] {
    const { calendar, correspondence } = this.#sources;
    const calendars = calendar.sources(account).filter(({ device }) => device === '');
    return [...new Set([...calendars.map(({ source }) => source), ...correspondence.sources(account)])];
  }

  #complete(account: number): void {
    const { store } = this.#sources;
    if (!store.open) return;
    const add = store.prepare('INSERT OR IGNORE INTO people_discovery VALUES (?, ?, ?)');
    for (const app of this.#readable(account)) add.run(account, app, now());
  }
}

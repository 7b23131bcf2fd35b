import { fileAddress } from '../assistant/links.ts';
import { addressOf } from '../recaps/recaps.ts';
import { migrate, now, type Store } from '../store.ts';

const MIGRATIONS = [
  // What was deleted before this was kept counts as well.
  `CREATE TABLE lost_source (
    account INTEGER NOT NULL,
    address TEXT NOT NULL,
    lost_at INTEGER NOT NULL,
    PRIMARY KEY (account, address)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO lost_source
    SELECT account, 'zelu://listening/recap?listening_chat_id=' || id, unixepoch() FROM chat
    WHERE type = 'listening_chat' AND NOT EXISTS (SELECT 1 FROM listening WHERE listening.chat = chat.id);
  INSERT OR IGNORE INTO lost_source
    SELECT account, 'zelu://resource?id=' || resource, unixepoch() FROM prepared_from
    WHERE NOT EXISTS (SELECT 1 FROM listening WHERE listening.chat = prepared_from.chat)`,
];

/** Whoever was at work when a session was deleted has told by then what they had read of it. */
const PATIENCE_SECONDS = 60 * 60;

const PAGE = 'zelu://resource?';

/** Links say more about what they open, such as its title. */
const beginOf = (address: string): string => address.split('&', 1)[0] ?? '';

/** The addresses of deleted sessions, and of the pages that told of them, as long as something may quote these. */
export class LostSources {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'lost sources', MIGRATIONS);
    this.#store = store;
  }

  /** Within the write that deletes the session of a chat. */
  add(account: number, chat: number, pages: readonly string[]): void {
    const write = this.#store.prepare('INSERT OR REPLACE INTO lost_source (account, address, lost_at) VALUES (?, ?, ?)');
    const addresses = [addressOf({ chat, id: '' }), ...pages.map((id) => fileAddress({ id, name: '' }))];
    for (const address of addresses) write.run(account, beginOf(address), now());
  }

  accounts(): number[] {
    return this.#store.prepare<[], number>('SELECT DISTINCT account FROM lost_source').pluck().all();
  }

  /** Says whether what was told at some time tells of them, if it links to that address. */
  of(account: number): (address: string, toldAt: number) => boolean {
    const rows = this.#store.prepare<[number], [string, number]>('SELECT address, lost_at FROM lost_source WHERE account = ?');
    const lost = new Map(rows.raw().all(account));
    return (address, toldAt) => {
      const lostAt = lost.get(beginOf(address));
      // Pages are written anew, and may be quoted from then on.
      return lostAt !== undefined && (toldAt <= lostAt || !address.startsWith(PAGE));
    };
  }

  /** Once nothing quotes those any more that were lost until then. */
  forget(account: number, until: number): void {
    this.#store.prepare('DELETE FROM lost_source WHERE account = ? AND lost_at < ?').run(account, until - PATIENCE_SECONDS);
  }
}

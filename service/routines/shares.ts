import { createHash, randomUUID } from 'node:crypto';
import { addShareLink, renewShareLink, type ShareLink } from '../sharing/links.ts';
import { migrate, type Store } from '../store.ts';
import type { SharedCopy } from './shared-copy.ts';

const MIGRATIONS = [
  `CREATE TABLE routine_copy (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    routine INTEGER NOT NULL REFERENCES routine ON DELETE CASCADE,
    content TEXT NOT NULL,
    basis TEXT NOT NULL
  ) STRICT;
  CREATE INDEX routine_copy_by_routine ON routine_copy (routine);
  CREATE INDEX routine_copy_by_account ON routine_copy (account);
  CREATE TABLE routine_copy_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    routine_copy TEXT NOT NULL REFERENCES routine_copy ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX routine_copy_link_by_copy ON routine_copy_link (routine_copy);
  CREATE TABLE routine_from_copy (
    account INTEGER NOT NULL,
    copy TEXT NOT NULL,
    routine INTEGER NOT NULL REFERENCES routine ON DELETE CASCADE,
    chat INTEGER NOT NULL,
    PRIMARY KEY (account, copy)
  ) STRICT`,
];

/** A copy of a routine that was prepared for others. */
export interface PreparedCopy {
  readonly id: string;
  /** The owner. */
  readonly account: number;
  readonly routine: number;
  readonly content: SharedCopy;
}

interface Row extends Omit<PreparedCopy, 'content'> {
  readonly content: string;
  readonly basis: string;
}

/** What somebody has made of a copy. */
interface Received {
  readonly routine: number;
  /** The one in which its words are asked for; 0 where it had all that it needs. */
  readonly chat: number;
}

/** What a copy was made from, so that it can be told whether that has changed since. */
export type Basis = readonly string[];

const digest = (basis: Basis) => createHash('sha256').update(JSON.stringify(basis)).digest('base64');
const toCopy = ({ id, account, routine, content }: Row): PreparedCopy => ({ id, account, routine, content: JSON.parse(content) });

/** The copies of routines that users give away, their links, and what others have made of them. */
export class RoutineShares {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'shared routines', MIGRATIONS);
    this.#store = store;
  }

  /** Those of the account's routines to which a link leads. */
  sharedOf(account: number, now = Date.now()): ReadonlySet<number> {
    const find = this.#store.prepare<[number, number], number>(
      `SELECT routine FROM routine_copy JOIN routine_copy_link ON routine_copy = id
       WHERE routine_copy.account = ? AND expires_at > ?`,
    );
    return new Set(find.pluck().all(account, now));
  }

  /** The copy that others see, with the newest link to it. */
  linked(routine: string, now = Date.now()): { readonly copy: PreparedCopy; readonly key: string } | undefined {
    const find = this.#store.prepare<[string, number], Row & { key: string }>(
      `SELECT routine_copy.*, key FROM routine_copy JOIN routine_copy_link ON routine_copy = id
       WHERE routine = ? AND expires_at > ? ORDER BY expires_at DESC LIMIT 1`,
    );
    const row = find.get(routine, now);
    return row && { copy: toCopy(row), key: row.key };
  }

  /** Keeps a copy for the link that may follow. Those to which no link leads go. */
  prepare(account: number, routine: string, content: SharedCopy, basis: Basis): PreparedCopy {
    const row = { id: randomUUID(), account, routine: Number(routine), content: JSON.stringify(content), basis: digest(basis) };
    const known = this.#store.prepare<[object], Row>(
      'SELECT * FROM routine_copy WHERE routine = :routine AND content = :content AND basis = :basis',
    );
    const same = known.get(row);
    if (same) return toCopy(same);
    this.#store.transaction(() => {
      this.#store
        .prepare('DELETE FROM routine_copy WHERE routine = ? AND id NOT IN (SELECT routine_copy FROM routine_copy_link)')
        .run(routine);
      this.#store.prepare('INSERT INTO routine_copy VALUES (:id, :account, :routine, :content, :basis)').run(row);
    })();
    return toCopy(row);
  }

  /** A copy of the account's own, unless its routine has changed since, which `basisOf` tells. */
  find(account: number, id: string, basisOf: (routine: string) => Basis | undefined): PreparedCopy | undefined {
    const row = this.#store.prepare<[string, number], Row>('SELECT * FROM routine_copy WHERE id = ? AND account = ?').get(id, account);
    const basis = row && basisOf(String(row.routine));
    return basis && digest(basis) === row.basis ? toCopy(row) : undefined;
  }

  link({ id, account }: PreparedCopy): ShareLink {
    return addShareLink(this.#store, 'routine_copy', account, id);
  }

  renew(key: string): void {
    renewShareLink(this.#store, 'routine_copy', key);
  }

  /** What a link shows. Nothing for a key that never was or isn't valid any more. */
  opened(key: string, now = Date.now()): PreparedCopy | undefined {
    const find = this.#store.prepare<[string, number], Row>(
      'SELECT routine_copy.* FROM routine_copy JOIN routine_copy_link ON routine_copy = id WHERE key = ? AND expires_at > ?',
    );
    const row = find.get(key, now);
    return row && toCopy(row);
  }

  /** Ends all links to a routine, also to one that was deleted. */
  stop(account: number, routine: string): void {
    this.#store
      .prepare('DELETE FROM routine_copy_link WHERE routine_copy IN (SELECT id FROM routine_copy WHERE account = ? AND routine = ?)')
      .run(account, routine);
  }

  received(account: number, { id }: PreparedCopy): Received | undefined {
    const find = this.#store.prepare<[number, string], Received>(
      'SELECT routine, chat FROM routine_from_copy WHERE account = ? AND copy = ?',
    );
    return find.get(account, id);
  }

  receive(account: number, { id }: PreparedCopy, received: Received): void {
    const write = this.#store.prepare('INSERT OR REPLACE INTO routine_from_copy VALUES (:account, :id, :routine, :chat)');
    write.run({ account, id, ...received });
  }
}

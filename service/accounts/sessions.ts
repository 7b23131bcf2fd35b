import { randomBytes, randomUUID } from 'node:crypto';
import type { DeviceSession } from '../../common/server/api/user.ts';
import { ERR_ACCOUNT_DELETED, ERR_TOKEN_INVALID, ERROR_UNAUTHORIZED } from '../../common/server/errors.ts';
import { ApiFailure, type SignedIn } from '../http.ts';
import { migrate, type Store, writeIfRoom } from '../store.ts';
import type { LoginMethod } from './accounts.ts';
import type { Signer } from './signer.ts';

const ACCESS_TOKEN_SECONDS = 15 * 60;
/** Counted from the last use of the refresh token. */
const SESSION_SECONDS = 90 * 24 * 60 * 60;

const MIGRATIONS = [
  `CREATE TABLE session (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    refresh_digest TEXT NOT NULL UNIQUE,
    login_method TEXT NOT NULL,
    device_type TEXT NOT NULL,
    device_name TEXT NOT NULL,
    device_model TEXT NOT NULL,
    os_version TEXT NOT NULL,
    app_version TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    last_active_at INTEGER NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX session_by_account ON session (account);
  CREATE INDEX session_by_end ON session (expires_at)`,
  'CREATE TABLE session_of_deleted (refresh_digest TEXT PRIMARY KEY, expires_at INTEGER NOT NULL) STRICT',
];

interface Row {
  readonly id: string;
  readonly account: number;
  readonly login_method: LoginMethod;
  readonly device_type: string;
  readonly device_name: string;
  readonly device_model: string;
  readonly os_version: string;
  readonly app_version: string;
  readonly created_at: number;
  readonly last_active_at: number;
  readonly expires_at: number;
}

/** What a device says about itself with each request. */
export type DeviceInfo = Readonly<Record<string, unknown>>;

function deviceColumns(info: DeviceInfo) {
  const text = (name: string) => (typeof info[name] === 'string' ? info[name].slice(0, 200) : '');
  return {
    device_type: text('device_type'),
    device_name: text('device_name'),
    device_model: text('device_model'),
    os_version: text('os_version'),
    app_version: text('app_version'),
  };
}

/** The devices that are signed in. A session that has ended is gone at once, and every token of it with it. */
export class Sessions {
  readonly #store: Store;
  readonly #signer: Signer;
  readonly #now: () => number;
  readonly #find;
  /** Access tokens name it, and those of an earlier one have expired. */
  #round = 0;

  constructor(store: Store, signer: Signer, now: () => number = Date.now) {
    migrate(store, 'sessions', MIGRATIONS);
    this.#store = store;
    this.#signer = signer;
    this.#now = () => Math.floor(now() / 1000);
    this.#find = store.prepare<[string], { account: number }>('SELECT account FROM session WHERE id = ?');
  }

  open(account: number, method: LoginMethod, device: DeviceInfo): { session: string; refreshToken: string } {
    const session = randomUUID();
    const refreshToken = randomBytes(32).toString('base64url');
    const time = this.#now();
    this.#removeExpired();
    this.#store
      .prepare(
        `INSERT INTO session VALUES (:session, :account, :digest, :method,
         :device_type, :device_name, :device_model, :os_version, :app_version, :time, :time, :end)`,
      )
      .run({
        ...deviceColumns(device),
        session,
        account,
        method,
        digest: this.#signer.digest(refreshToken),
        time,
        end: time + SESSION_SECONDS,
      });
    return { session, refreshToken };
  }

  /** Finds the session of a refresh token, which stays the same for the session's life, and notes its use. */
  use(refreshToken: string, device: DeviceInfo): SignedIn {
    this.#removeExpired();
    const find = this.#store.prepare<[string], SignedIn>('SELECT account, id AS session FROM session WHERE refresh_digest = ?');
    const digest = this.#signer.digest(refreshToken);
    const found = find.get(digest);
    if (!found) {
      const isDeleted = this.#store.prepare('SELECT 1 FROM session_of_deleted WHERE refresh_digest = ?').get(digest);
      if (isDeleted) throw new ApiFailure(ERR_ACCOUNT_DELETED, 'the account was deleted', { status: 401 });
      throw new ApiFailure(ERR_TOKEN_INVALID, 'the session has ended', { status: 401 });
    }
    this.#noteUse(found.session, device);
    return found;
  }

  #noteUse(session: string, device: DeviceInfo): void {
    const time = this.#now();
    const write = this.#store.prepare(
      `UPDATE session SET last_active_at = :time, expires_at = :end, device_name = :device_name, os_version = :os_version,
       app_version = :app_version WHERE id = :session`,
    );
    writeIfRoom(() => write.run({ ...deviceColumns(device), session, time, end: time + SESSION_SECONDS }));
  }

  /** A short-lived token for requests. Its random part makes each one different, also within a second. */
  accessToken(session: string, analyticsUserId: string): string {
    const claims = { sid: session, round: this.#round, jti: randomBytes(6).toString('base64url'), analytics_user_id: analyticsUserId };
    return this.#signer.sign('access', claims, ACCESS_TOKEN_SECONDS);
  }

  /** Refuses every token that isn't valid, and those of ended sessions. */
  check(accessToken: string): SignedIn {
    const claims = this.#signer.verify('access', accessToken);
    const session = String(claims?.sid ?? '');
    const found = this.#find.get(session);
    if (!found || claims?.round !== this.#round) throw new ApiFailure(ERROR_UNAUTHORIZED, 'sign in first', { status: 401 });
    return { account: found.account, session };
  }

  /** Lets all access tokens expire before their time. */
  expireAccessTokens(): void {
    this.#round++;
  }

  isOpen(session: string): boolean {
    return this.#find.get(session) !== undefined;
  }

  /** Ends a stream whose reader was signed out from elsewhere, before it tells them anything more. */
  whileOpen<T>(accessToken: string, emit: (message: T) => void, end: () => void): (message: T) => void {
    const { session } = this.check(accessToken);
    return (message) => (this.isOpen(session) ? emit(message) : end());
  }

  list({ account, session }: SignedIn): DeviceSession[] {
    this.#removeExpired();
    const rows = this.#store.prepare<[number], Row>('SELECT * FROM session WHERE account = ? ORDER BY last_active_at DESC, id');
    return rows.all(account).map((row) => ({
      session_id: row.id,
      device_type: row.device_type,
      device_name: row.device_name,
      device_model: row.device_model,
      os_version: row.os_version,
      app_version: row.app_version,
      login_method: row.login_method,
      last_active_time: row.last_active_at,
      created_at: row.created_at,
      expires_at: row.expires_at,
      is_active: true,
      is_current: row.id === session,
    }));
  }

  /** Ends a session of the account. One that isn't there has ended already. */
  end(account: number, session: string): void {
    this.#store.prepare('DELETE FROM session WHERE account = ? AND id = ?').run(account, session);
  }

  endOthers({ account, session }: SignedIn): number {
    return this.#store.prepare('DELETE FROM session WHERE account = ? AND id <> ?').run(account, session).changes;
  }

  /** Call it before the account is deleted. Its devices learn why their sessions have ended, and keep nothing of it either. */
  noteDeletion(account: number): void {
    const write = this.#store.prepare(
      'INSERT OR IGNORE INTO session_of_deleted SELECT refresh_digest, expires_at FROM session WHERE account = ?',
    );
    writeIfRoom(() => write.run(account));
  }

  endByToken(refreshToken: string): void {
    this.#store.prepare('DELETE FROM session WHERE refresh_digest = ?').run(this.#signer.digest(refreshToken));
  }

  #removeExpired(): void {
    for (const table of ['session', 'session_of_deleted'])
      this.#store.prepare(`DELETE FROM ${table} WHERE expires_at <= ?`).run(this.#now());
  }
}

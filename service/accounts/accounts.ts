import { randomBytes } from 'node:crypto';
import { createLogger } from '../../common/logger.ts';
import type { UserEditRequest, UserProfile } from '../../common/server/api/user.ts';
import { migrate, type Store } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE account (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    email TEXT NOT NULL UNIQUE,
    analytics_user_id TEXT NOT NULL,
    nickname TEXT NOT NULL,
    avatar TEXT,
    language TEXT NOT NULL,
    onboarding_ask INTEGER NOT NULL DEFAULT 1,
    notifications_enabled INTEGER NOT NULL DEFAULT 1,
    listening_recap_notifications_enabled INTEGER NOT NULL DEFAULT 1,
    has_google INTEGER NOT NULL DEFAULT 0,
    has_apple INTEGER NOT NULL DEFAULT 0,
    content_review INTEGER NOT NULL DEFAULT 0,
    content_review_language TEXT,
    content_review_at INTEGER,
    created_at INTEGER NOT NULL,
    last_login_at INTEGER NOT NULL
  ) STRICT`,
];

interface Row {
  readonly id: number;
  readonly email: string;
  readonly analytics_user_id: string;
  readonly nickname: string;
  readonly avatar: string | null;
  readonly language: string;
  readonly onboarding_ask: number;
  readonly notifications_enabled: number;
  readonly listening_recap_notifications_enabled: number;
  readonly has_google: number;
  readonly has_apple: number;
  readonly content_review: number;
  readonly content_review_language: string | null;
  readonly content_review_at: number | null;
  readonly created_at: number;
  readonly last_login_at: number;
}

const DEFAULT_LANGUAGE = 'en';

export type LoginMethod = 'email' | 'google' | 'apple';

/** Somebody who has proved to own the address. */
export interface Person {
  readonly email: string;
  readonly name?: string;
  readonly language?: string;
}

export const normalizeEmail = (email: string) => email.trim().toLowerCase();
export const isEmail = (text: string) => text.length <= 254 && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

const nameOf = (email: string) => email.slice(0, email.indexOf('@'));

function toProfile(row: Row): UserProfile {
  return {
    id: row.id,
    analytics_user_id: row.analytics_user_id,
    email: row.email,
    nickname: row.nickname,
    avatar: row.avatar,
    language: row.language,
    country: '',
    onboarding_ask: row.onboarding_ask,
    super_user: false,
    permissions: {
      notifications_enabled: row.notifications_enabled === 1,
      listening_recap_notifications_enabled: row.listening_recap_notifications_enabled === 1,
    },
    enabled_features: ['external_agent_memory'],
    has_google: row.has_google === 1,
    has_apple: row.has_apple === 1,
    create_time: row.created_at,
    last_login_time: row.last_login_at,
    privacy: { content_review: { enabled: row.content_review === 1, updated_at: row.content_review_at } },
  };
}

/** The people that this service knows. The same e-mail address is the same account, however its owner signs in. */
export class Accounts {
  readonly #store: Store;
  readonly #now: () => number;
  readonly #elsewhere: ((account: number) => unknown)[] = [];
  readonly #gifts: ((account: number) => unknown)[] = [];

  constructor(store: Store, now: () => number = Date.now) {
    migrate(store, 'accounts', MIGRATIONS);
    this.#store = store;
    this.#now = () => Math.floor(now() / 1000);
  }

  /** Finds the person's account, or makes one at the first sign-in. */
  enter({ email, name, language }: Person, method: LoginMethod): { account: number; isNewUser: boolean } {
    const found = this.#store.prepare<[string], { id: number }>('SELECT id FROM account WHERE email = ?').get(email);
    const time = this.#now();
    const account =
      found?.id ??
      Number(
        this.#store
          .prepare(
            `INSERT INTO account (email, analytics_user_id, nickname, language, created_at, last_login_at)
             VALUES (:email, :analytics, :nickname, :language, :time, :time)`,
          )
          .run({
            email,
            analytics: `au_${randomBytes(16).toString('hex')}`,
            nickname: name?.trim() || nameOf(email),
            language: language || DEFAULT_LANGUAGE,
            time,
          }).lastInsertRowid,
      );
    this.#write(account, { last_login_at: time, ...(method !== 'email' && { [`has_${method}`]: 1 }) });
    for (const give of this.#gifts) give(account);
    return { account, isNewUser: !found };
  }

  /** Whose reports stand under that name. */
  findByAnalyticsId(id: string): number | undefined {
    return this.#store.prepare<[string], number>('SELECT id FROM account WHERE analytics_user_id = ?').pluck().get(id);
  }

  profile(account: number): UserProfile {
    return toProfile(this.#row(account));
  }

  /** Changes what the request names; null brings a field's first value back. */
  edit(account: number, { avatar, language, nickname, onboarding_ask, permissions, privacy }: UserEditRequest): UserProfile {
    const { email } = this.#row(account);
    const flag = (value: boolean | null | undefined) => (value === undefined ? undefined : Number(value ?? true));
    const consent = privacy?.content_review;
    this.#write(account, {
      avatar: avatar === '' ? null : avatar,
      language: language === null ? DEFAULT_LANGUAGE : language,
      nickname: nickname === undefined ? undefined : nickname?.trim() || nameOf(email),
      onboarding_ask: onboarding_ask === null ? 1 : onboarding_ask,
      notifications_enabled: flag(permissions === null ? null : permissions?.notifications_enabled),
      listening_recap_notifications_enabled: flag(permissions === null ? null : permissions?.listening_recap_notifications_enabled),
      ...(consent?.enabled !== undefined && {
        content_review: Number(consent.enabled),
        content_review_language: consent.copy_language ?? null,
        content_review_at: this.#now(),
      }),
    });
    return this.profile(account);
  }

  /** For something that every account has. It is given to those who are there, and again at each sign-in, which must change nothing then. */
  giveToAll(give: (account: number) => unknown): void {
    this.#gifts.push(give);
    for (const account of this.#store.prepare<[], number>('SELECT id FROM account').pluck().all()) give(account);
  }

  /** For a feature that holds something of an account elsewhere than in rows with a column "account". */
  forgetAlso(forget: (account: number) => unknown): void {
    this.#elsewhere.push(forget);
  }

  /** Removes the account and every row of any feature that names it in a column "account". Nothing of it stays readable. */
  async delete(account: number): Promise<void> {
    const tables = this.#store
      .prepare<[], { name: string }>(
        `SELECT tables.name FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns
         WHERE tables.type = 'table' AND columns.name = 'account'`,
      )
      .all();
    this.#store.transaction(() => {
      for (const { name } of tables) this.#store.prepare(`DELETE FROM "${name}" WHERE account = ?`).run(account);
      this.#store.prepare('DELETE FROM account WHERE id = ?').run(account);
    })();
    await Promise.all(this.#elsewhere.map((forget) => forget(account)));
    try {
      this.#store.pragma('wal_checkpoint(TRUNCATE)');
    } catch (failure) {
      // The account has gone all the same. On a full disk, its last traces go once there is room.
      logger.warn('What was deleted could not be wiped yet:', failure);
    }
  }

  #row(account: number): Row {
    const row = this.#store.prepare<[number], Row>('SELECT * FROM account WHERE id = ?').get(account);
    if (!row) throw new Error(`There is no account ${account}`);
    return row;
  }

  #write(account: number, change: Partial<Row>): void {
    const named = Object.entries(change).filter(([, value]) => value !== undefined);
    if (named.length === 0) return;
    const columns = named.map(([column]) => `${column} = :${column}`).join(', ');
    this.#store.prepare(`UPDATE account SET ${columns} WHERE id = :account`).run({ ...Object.fromEntries(named), account });
  }
}

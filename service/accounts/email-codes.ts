import { randomInt } from 'node:crypto';
import { AUTH_ERROR_EXPIRED_CODE, AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE, AUTH_ERROR_TOO_FREQUENT } from '../../common/sign-in.ts';
import { ApiFailure } from '../http.ts';
import { migrate, type Store } from '../store.ts';
import type { Signer } from './signer.ts';

const LIFETIME_SECONDS = 10 * 60;
const MAX_TRIES = 5;
export const CODE_INTERVAL_SECONDS = 60;

const MIGRATIONS = [
  `CREATE TABLE email_code (
    email TEXT PRIMARY KEY,
    digest TEXT NOT NULL,
    tries INTEGER NOT NULL DEFAULT 0,
    sent_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX email_code_by_time ON email_code (sent_at)`,
];

interface Row {
  readonly digest: string;
  readonly tries: number;
  readonly sent_at: number;
}

/** The codes that prove who owns an address: six digits, good for one sign-in, and gone after five wrong tries. */
export class EmailCodes {
  readonly #store: Store;
  readonly #signer: Signer;
  readonly #now: () => number;

  constructor(store: Store, signer: Signer, now: () => number = Date.now) {
    migrate(store, 'email-codes', MIGRATIONS);
    this.#store = store;
    this.#signer = signer;
    this.#now = () => Math.floor(now() / 1000);
  }

  /** Makes the address's new code. One that nobody has signed in with must be as old as the interval says. */
  create(email: string, intervalSeconds = CODE_INTERVAL_SECONDS): string {
    const time = this.#now();
    const wait = (this.#find(email)?.sent_at ?? Number.NEGATIVE_INFINITY) + intervalSeconds - time;
    if (wait > 0) throw new ApiFailure(AUTH_ERROR_TOO_FREQUENT, 'a code was sent a moment ago', { data: { cooldown_seconds: wait } });
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.#store.prepare('DELETE FROM email_code WHERE sent_at <= ?').run(time - LIFETIME_SECONDS);
    this.#store
      .prepare('INSERT OR REPLACE INTO email_code (email, digest, sent_at) VALUES (?, ?, ?)')
      .run(email, this.#digest(email, code), time);
    return code;
  }

  /** Passes with the right code, which is then used up. */
  spend(email: string, code: string): void {
    const row = this.#find(email);
    if (!row || row.tries >= MAX_TRIES) throw new ApiFailure(AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE, 'the code is wrong');
    if (row.sent_at + LIFETIME_SECONDS <= this.#now()) throw new ApiFailure(AUTH_ERROR_EXPIRED_CODE, 'the code has expired');
    if (row.digest !== this.#digest(email, code)) {
      this.#store.prepare('UPDATE email_code SET tries = tries + 1 WHERE email = ?').run(email);
      throw new ApiFailure(AUTH_ERROR_INCORRECT_OR_EXPIRED_CODE, 'the code is wrong');
    }
    // A used code doesn't make the next one wait: somebody who signs out at once needs another, and has proved to own the address.
    this.#store.prepare('DELETE FROM email_code WHERE email = ?').run(email);
  }

  #find(email: string): Row | undefined {
    return this.#store.prepare<[string], Row>('SELECT * FROM email_code WHERE email = ?').get(email);
  }

  #digest(email: string, code: string): string {
    return this.#signer.digest(`code ${code} ${email}`);
  }
}

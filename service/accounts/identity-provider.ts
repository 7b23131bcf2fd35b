import { randomBytes, randomUUID } from 'node:crypto';
import { migrate, type Store } from '../store.ts';
import { isEmail, normalizeEmail, type Person } from './accounts.ts';
import type { Signer } from './signer.ts';

export type Provider = 'google' | 'apple';

/** The first three can be asked for, the last one ends a sign-in that nobody has finished. */
export type AttemptStatus = 'pending' | 'completed' | 'denied' | 'cancelled' | 'expired';

export interface AttemptState {
  readonly status: AttemptStatus;
  readonly idToken?: string;
  readonly grantId?: string;
  readonly person?: Person;
}

export const ATTEMPT_SECONDS = 10 * 60;
const ID_TOKEN_SECONDS = 5 * 60;

const MIGRATIONS = [
  `CREATE TABLE identity_attempt (
    id TEXT PRIMARY KEY,
    provider TEXT NOT NULL,
    poll_digest TEXT NOT NULL,
    status TEXT NOT NULL,
    email TEXT,
    name TEXT,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE identity_grant (id TEXT PRIMARY KEY, expires_at INTEGER NOT NULL) STRICT`,
];

interface Row {
  readonly id: string;
  readonly provider: Provider;
  readonly status: AttemptStatus;
  readonly email: string | null;
  readonly name: string | null;
  readonly expires_at: number;
}

/**
 * The sign-in of Google and Apple, played here: an application starts an attempt and polls it, while the user
 * says in the browser who signs in. An identity token is good for one sign-in with the provider it came from.
 */
export class IdentityProvider {
  readonly #store: Store;
  readonly #signer: Signer;
  readonly #now: () => number;

  constructor(store: Store, signer: Signer, now: () => number = Date.now) {
    migrate(store, 'identity-provider', MIGRATIONS);
    this.#store = store;
    this.#signer = signer;
    this.#now = () => Math.floor(now() / 1000);
  }

  start(provider: Provider): { id: string; pollToken: string } {
    const id = randomUUID();
    const pollToken = randomBytes(24).toString('base64url');
    const time = this.#now();
    for (const table of ['identity_attempt', 'identity_grant']) {
      this.#store.prepare(`DELETE FROM ${table} WHERE expires_at <= ?`).run(time);
    }
    this.#store
      .prepare("INSERT INTO identity_attempt (id, provider, poll_digest, status, expires_at) VALUES (?, ?, ?, 'pending', ?)")
      .run(id, provider, this.#signer.digest(pollToken), time + ATTEMPT_SECONDS);
    return { id, pollToken };
  }

  /** Answers the identity of a completed attempt once; the attempt is gone then. Undefined when there is none. */
  poll(id: string, pollToken: string): AttemptState | undefined {
    const attempt = this.#ownAttempt(id, pollToken);
    if (!attempt) return undefined;
    if (attempt.status === 'pending' && attempt.expires_at <= this.#now()) return { status: 'expired' };
    if (attempt.status !== 'completed' || !attempt.email) return { status: attempt.status };
    this.#store.prepare('DELETE FROM identity_attempt WHERE id = ?').run(id);
    const person = { email: attempt.email, name: attempt.name ?? '' };
    return { status: 'completed', person, ...this.#issue(attempt.provider, person) };
  }

  cancel(id: string, pollToken: string): AttemptState | undefined {
    if (!this.#ownAttempt(id, pollToken)) return undefined;
    this.#store.prepare("UPDATE identity_attempt SET status = 'cancelled' WHERE id = ?").run(id);
    return { status: 'cancelled' };
  }

  /** The provider of an attempt that still waits for its user. */
  waiting(id: string): Provider | undefined {
    const find = this.#store.prepare<[string, number], Row>(
      "SELECT * FROM identity_attempt WHERE id = ? AND status = 'pending' AND expires_at > ?",
    );
    return find.get(id, this.#now())?.provider;
  }

  /** What the user has chosen in the browser; nobody means "Deny". Answers false when it comes too late or names no address. */
  decide(id: string, person?: Person): boolean {
    const email = normalizeEmail(person?.email ?? '');
    if (!this.waiting(id) || (person && !isEmail(email))) return false;
    this.#store
      .prepare('UPDATE identity_attempt SET status = ?, email = ?, name = ? WHERE id = ?')
      .run(person ? 'completed' : 'denied', email, person?.name?.trim() ?? '', id);
    return true;
  }

  /** The person behind an identity token, which is then used up. */
  redeem(provider: Provider, idToken: string, grantId?: string): Person | undefined {
    const claims = this.#signer.verify(provider, idToken);
    if (!claims || (grantId !== undefined && grantId !== claims.jti)) return undefined;
    const { changes } = this.#store.prepare('DELETE FROM identity_grant WHERE id = ?').run(claims.jti);
    return changes === 1 ? { email: String(claims.email), name: String(claims.name) } : undefined;
  }

  #issue(provider: Provider, person: Person): { idToken: string; grantId: string } {
    const grantId = randomUUID();
    this.#store.prepare('INSERT INTO identity_grant VALUES (?, ?)').run(grantId, this.#now() + ID_TOKEN_SECONDS);
    return { grantId, idToken: this.#signer.sign(provider, { jti: grantId, ...person }, ID_TOKEN_SECONDS) };
  }

  #ownAttempt(id: string, pollToken: string): Row | undefined {
    const find = this.#store.prepare<[string, string], Row>('SELECT * FROM identity_attempt WHERE id = ? AND poll_digest = ?');
    return find.get(id, this.#signer.digest(pollToken));
  }
}

import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto';
import type { Signer } from '../accounts/signer.ts';
import { migrate, type Store } from '../store.ts';
import { type AgentConnections, LONGEST_NAME } from './connections.ts';

const MIGRATIONS = [
  `CREATE TABLE agent_client (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    uri TEXT,
    redirects TEXT NOT NULL
  ) STRICT;
  CREATE TABLE agent_sign_in (
    id INTEGER PRIMARY KEY,
    account INTEGER,
    status TEXT NOT NULL,
    name TEXT NOT NULL,
    client TEXT REFERENCES agent_client,
    handoff_digest TEXT UNIQUE,
    shown_digest TEXT UNIQUE,
    code_digest TEXT UNIQUE,
    challenge TEXT,
    redirect TEXT,
    state TEXT,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX agent_sign_in_by_account ON agent_sign_in (account)`,
  // Until then, a program can ask to be let in. Those that were stay.
  `ALTER TABLE agent_client ADD COLUMN expires_at INTEGER;
  UPDATE agent_client SET expires_at = unixepoch() + 30 * 86400
  WHERE id NOT IN (SELECT client_id FROM agent_connection WHERE client_id IS NOT NULL)`,
];

/** A program that has said what it is called, which nobody has checked. */
export interface Client {
  readonly id: string;
  readonly name: string;
  readonly uri: string | null;
  /** Where it may ask for the browser to be sent back to. */
  readonly redirects: readonly string[];
}

export interface SignIn {
  readonly id: number;
  /** Who has approved it. */
  readonly account: number | null;
  readonly status: 'waiting' | 'approved' | 'denied';
  readonly name: string;
  /** None where the user has invited the agent. */
  readonly client: string | null;
  /** What the program has to prove that it knows, when it collects its token. */
  readonly challenge: string | null;
  /** Where the browser goes back to; without it, the agent asks by itself whether it was let in. */
  readonly redirect: string | null;
  readonly state: string | null;
  readonly expires_at: number;
}

/** What names a sign-in that waits: in the link to Zelu, or as the code that the agent shows. */
type SignInName = { readonly handoff: string } | { readonly shown: string };

/** What an agent gets for its code: a token, or the reason in the words of the protocol. */
export type Collected = { readonly token: string } | { readonly error: 'authorization_pending' | 'access_denied' | 'invalid_grant' };

export const SIGN_IN_SECONDS = 10 * 60;
/** Who decides at the last moment still leaves the agent the time to come for its token. */
const COLLECT_SECONDS = 60;
/** So long a program is known that nobody has let in. */
const CLIENT_SECONDS = 30 * 24 * 60 * 60;
/** No vowels, so that they never spell a word. */
const SHOWN_LETTERS = 'BCDFGHJKLMNPQRSTVWXZ';
const SHOWN_LENGTH = 8;

const newCode = () => randomBytes(24).toString('base64url');
const newShownCode = () => Array.from({ length: SHOWN_LENGTH }, () => SHOWN_LETTERS[randomInt(SHOWN_LETTERS.length)]).join('');
const withDash = (code: string) => `${code.slice(0, SHOWN_LENGTH / 2)}-${code.slice(SHOWN_LENGTH / 2)}`;
/** Without what would end the quotation marks around it, or turn the words around it. Apostrophes are no quotation marks here. */
const shownName = (name: string) =>
  name
    .replace(/(?!['’])[\p{Format}\p{Quotation_Mark}]/gu, '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, LONGEST_NAME);
/** However the user has typed it. */
const lettersOf = (shown: string) => shown.toUpperCase().replace(/[\s-]/g, '');

/**
 * All sign-ins of outside agents, however they began: in the browser, with a code that the agent shows, or with one that
 * the user gives it, which is approved beforehand. Each is decided once, and gives one token. Codes are kept as digests.
 */
export class AgentSignIns {
  readonly #store: Store;
  readonly #signer: Signer;
  readonly #connections: AgentConnections;
  readonly #now: () => number;

  constructor(store: Store, signer: Signer, connections: AgentConnections, now: () => number = Date.now) {
    migrate(store, 'outside-agent-sign-ins', MIGRATIONS);
    this.#store = store;
    this.#signer = signer;
    this.#connections = connections;
    this.#now = () => Math.floor(now() / 1000);
  }

  register({ name, uri, redirects }: Omit<Client, 'id'>): Client {
    const client = { id: randomUUID(), name: shownName(name) || 'AI agent', uri, redirects };
    const time = this.#now();
    this.#store
      .prepare('DELETE FROM agent_client WHERE expires_at <= ? AND id NOT IN (SELECT client FROM agent_sign_in WHERE client IS NOT NULL)')
      .run(time);
    const add = this.#store.prepare(
      'INSERT INTO agent_client (id, name, uri, redirects, expires_at) VALUES (:id, :name, :uri, :redirects, :expires_at)',
    );
    add.run({ ...client, redirects: JSON.stringify(redirects), expires_at: time + CLIENT_SECONDS });
    return client;
  }

  client(id: string): Client | undefined {
    const row = this.#store.prepare<[string], Client & { redirects: string }>('SELECT * FROM agent_client WHERE id = ?').get(id);
    return row && { ...row, redirects: JSON.parse(row.redirects) };
  }

  /** Begins one in the browser, and answers what the page hands over to Zelu. */
  begin({ id: client, name }: Client, fields: { challenge: string; redirect: string; state: string | null }): string {
    const handoff = newCode();
    this.#add({ client, name, ...fields, handoff_digest: this.#digest('handoff', handoff) });
    return handoff;
  }

  /** Begins one of an agent that has no browser. The user types the code that it shows, or follows its link. */
  beginWithCode({ id: client, name }: Client): { code: string; shown: string; handoff: string } {
    const [code, handoff, shown] = [newCode(), newCode(), newShownCode()];
    this.#add({
      client,
      name,
      code_digest: this.#digest('code', code),
      handoff_digest: this.#digest('handoff', handoff),
      shown_digest: this.#digest('shown', shown),
    });
    return { code, handoff, shown: withDash(shown) };
  }

  /** Makes the one code that lets an agent in without asking. The one before it works no more. */
  invite(account: number, name: string): { code: string; expiresAt: number } {
    const code = newCode();
    const expiresAt = this.#store.transaction(() => {
      this.#store.prepare('DELETE FROM agent_sign_in WHERE account = ? AND client IS NULL').run(account);
      return this.#add({ account, name, status: 'approved', code_digest: this.#digest('code', code) });
    })();
    return { code, expiresAt };
  }

  #add(fields: { readonly name: string } & Readonly<Record<string, string | number | null>>): number {
    const time = this.#now();
    const nothing = { account: null, client: null, handoff_digest: null, shown_digest: null, code_digest: null };
    const row = { ...nothing, status: 'waiting', challenge: null, redirect: null, state: null, expires_at: time + SIGN_IN_SECONDS };
    this.#store.prepare('DELETE FROM agent_sign_in WHERE expires_at <= ?').run(time);
    this.#store
      .prepare(
        `INSERT INTO agent_sign_in (account, status, name, client, handoff_digest, shown_digest, code_digest, challenge, redirect, state, expires_at)
         VALUES (:account, :status, :name, :client, :handoff_digest, :shown_digest, :code_digest, :challenge, :redirect, :state, :expires_at)`,
      )
      .run({ ...row, ...fields });
    return row.expires_at;
  }

  /** One that nobody has decided yet. */
  waiting(name: SignInName): SignIn | undefined {
    const [column, digest] =
      'handoff' in name
        ? ['handoff_digest', this.#digest('handoff', name.handoff)]
        : ['shown_digest', this.#digest('shown', lettersOf(name.shown))];
    return this.#store
      .prepare<[string, number], SignIn>(`SELECT * FROM agent_sign_in WHERE ${column} = ? AND status = 'waiting' AND expires_at > ?`)
      .get(digest, this.#now());
  }

  /** Answers the address at which the agent waits for the browser, or nothing where it asks by itself. */
  decide({ id, redirect, state }: SignIn, account: number, isApproved: boolean): string {
    const code = redirect && isApproved ? newCode() : undefined;
    this.#store
      .prepare(
        `UPDATE agent_sign_in SET status = ?, account = ?, code_digest = coalesce(?, code_digest), expires_at = max(expires_at, ?)
         WHERE id = ?`,
      )
      .run(
        isApproved ? 'approved' : 'denied',
        isApproved ? account : null,
        code ? this.#digest('code', code) : null,
        this.#now() + COLLECT_SECONDS,
        id,
      );
    if (!redirect) return '';
    const address = new URL(redirect);
    if (code) address.searchParams.set('code', code);
    else address.searchParams.set('error', 'access_denied');
    if (state !== null) address.searchParams.set('state', state);
    return address.href;
  }

  /** Gives the agent its token, once. A program that can't prove to have begun the sign-in gets none. */
  collect({ code, client, verifier }: { code: string; client: string; verifier: string }): Collected {
    const find = this.#store.prepare<[string, number], SignIn>('SELECT * FROM agent_sign_in WHERE code_digest = ? AND expires_at > ?');
    const found = find.get(this.#digest('code', code), this.#now());
    const proof = createHash('sha256').update(verifier).digest('base64url');
    if (!found || (found.client ?? client) !== client || (found.challenge ?? proof) !== proof) return { error: 'invalid_grant' };
    if (found.status === 'waiting') return { error: 'authorization_pending' };
    return this.#store.transaction((): Collected => {
      this.#store.prepare('DELETE FROM agent_sign_in WHERE id = ?').run(found.id);
      if (found.status === 'denied' || found.account === null) return { error: 'access_denied' };
      const { name, client: client_id } = found;
      this.#store.prepare('UPDATE agent_client SET expires_at = NULL WHERE id = ?').run(client_id);
      const client_uri = client_id ? (this.client(client_id)?.uri ?? null) : null;
      return { token: this.#connections.connect(found.account, { name, client_id, client_uri }).secret };
    })();
  }

  /** Within the write that disconnects all agents of an account: those that were let in, but have no token yet, get none. */
  forget(account: number): void {
    this.#store.prepare('DELETE FROM agent_sign_in WHERE account = ?').run(account);
  }

  /** Lets all codes and sign-ins run out before their time. */
  expire(): void {
    this.#store.prepare('UPDATE agent_sign_in SET expires_at = 0').run();
  }

  #digest(use: string, code: string): string {
    return this.#signer.digest(`agent ${use} ${code}`);
  }
}

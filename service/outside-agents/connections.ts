/*
 * Keeps who may read an account's memory and what was read. A key that the user creates and an
 * agent that signed in become rows of one table, told apart by their kind, and both prove
 * themselves with a secret of which only a digest and a short hint are stored. A request finds its
 * connection by that digest and is then noted before it is answered. Ending a connection only sets
 * a time, so the row can still be shown; whether it works is worked out from its times whenever
 * somebody asks.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import {
  McpAccessRecord,
  McpConnection,
  McpConnectionKind,
  McpKey,
  McpKeyStatus,
} from '../../common/services/outside-agents/outside-agents.ts';
import type { Signer } from '../accounts/signer.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';
import { AgentRefusal } from './refusal.ts';

/**
 * The digest is unique because find expects at most one row for a secret. The accesses name their
 * connection without a foreign key, so they can outlast its row.
 */
const MIGRATIONS = [
  `CREATE TABLE agent_connection (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    kind TEXT NOT NULL,
    name TEXT NOT NULL,
    digest TEXT NOT NULL UNIQUE,
    hint TEXT NOT NULL,
    client_id TEXT,
    client_uri TEXT,
    created_at INTEGER NOT NULL,
    expires_at INTEGER,
    last_used_at INTEGER,
    ended_at INTEGER
  ) STRICT;
  CREATE INDEX agent_connection_by_account ON agent_connection (account);
  CREATE TABLE agent_access (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL,
    connection TEXT NOT NULL,
    operation TEXT NOT NULL,
    refs TEXT NOT NULL,
    result TEXT NOT NULL,
    item_count INTEGER NOT NULL,
    created_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX agent_access_by_account ON agent_access (account, created_at)`,
];

/** What can read an account's memory. */
export interface Connection {
  readonly id: string;
  readonly account: number;
  /**
   * Made by the user as a key, or by an agent that was let in.
   */
  readonly kind: 'key' | 'oauth';
  readonly name: string;
  /**
   * The end of the secret, by which users can tell their keys apart.
   */
  readonly hint: string;
  readonly client_id: string | null;
  readonly client_uri: string | null;
  readonly created_at: number;
  /** In seconds, as all times are. Without it, the connection works until somebody ends it. */
  readonly expires_at: number | null;
  /**
   * Null until the first noted use.
   */
  readonly last_used_at: number | null;
  /**
   * Set once and then kept. Null doesn't mean that it works, since it may have expired.
   */
  readonly ended_at: number | null;
}

/** One use of the memory. What was searched for is never kept. */
export interface Access {
  readonly operation: 'search' | 'get';
  /**
   * Kept as JSON text in the table and parsed again for the history.
   */
  readonly refs: readonly string[];
  readonly result: 'ok' | 'not_found';
  readonly itemCount: number;
}

export const SCOPE = 'memory.read';
const CAPABILITIES = ['search', 'get'];

const DAY_SECONDS = 24 * 60 * 60;
const KEY_DAYS = 30;
const MOST_KEY_DAYS = 3650;
export const LONGEST_NAME = 120;
/** So long the uses are told, and the agents that were disconnected. */
const HISTORY_SECONDS = 30 * DAY_SECONDS;
/**
 * Limits how many uses one answer tells, not how many are stored.
 */
const MOST_ACCESSES = 500;
const HINT_LENGTH = 4;
const ID = /^[\w-]{1,64}$/;

/** What an agent proves itself with. It is handed over once, and known here by its digest only. */
const newSecret = () => `zelu_${randomBytes(32).toString('base64url')}`;

/** The keys and the signed-in agents of all accounts, and what they have read. */
export class AgentConnections {
  readonly #store: Store;
  readonly #signer: Signer;
  readonly #now: () => number;
  readonly #end;

  constructor(store: Store, signer: Signer, now: () => number = Date.now) {
    migrate(store, 'outside-agents', MIGRATIONS);
    this.#store = store;
    this.#signer = signer;
    // Turns milliseconds into whole seconds, so the clock that is passed in has to count
    // milliseconds like Date.now.
    this.#now = () => Math.floor(now() / 1000);
    // coalesce does two things: it keeps the first end time when a connection is ended again, and
    // it lets a kind of null match both kinds. RETURNING gives the row back even if it had ended
    // before, so no row means that the account has no such connection.
    this.#end = prepareWrite<[object], Connection>(
      store,
      `UPDATE agent_connection SET ended_at = coalesce(ended_at, :time)
       WHERE id = :id AND account = :account AND kind = coalesce(:kind, kind) RETURNING *`,
    );
  }

  /** The newest first. */
  list(account: number): Connection[] {
    // Keys stay in the list after they were revoked, while signed-in agents leave it 30 days after
    // they ended. The rowid decides between connections made in the same second.
    const find = this.#store.prepare<[number, number], Connection>(
      `SELECT * FROM agent_connection WHERE account = ? AND (kind = 'key' OR ended_at IS NULL OR ended_at > ?)
       ORDER BY created_at DESC, rowid DESC`,
    );
    return find.all(account, this.#now() - HISTORY_SECONDS);
  }

  /** `days` is null for a key that lives until it is revoked. */
  createKey(account: number, givenName: string, days: number | null = KEY_DAYS): { connection: Connection; secret: string } {
    // Trimmed before it is measured, so a name of blanks counts as empty.
    const name = givenName.trim();
    if (name === '' || name.length > LONGEST_NAME)
      throw new AgentRefusal('INVALID_INPUT', `A key's name has 1 to ${LONGEST_NAME} characters.`);
    // Asks whether the days are within the range, not whether they are outside, so that NaN is
    // refused too.
    if (days !== null && !(days >= 1 && days <= MOST_KEY_DAYS))
      throw new AgentRefusal('INVALID_INPUT', `A key lives 1 to ${MOST_KEY_DAYS} days.`);
    // A key for 30 days ends 2592000 seconds from now. Null is stored as null, which statusOf
    // reads as no expiry.
    return this.#add(account, { kind: 'key', name, expires_at: days === null ? null : this.#now() + days * DAY_SECONDS });
  }

  /** For an agent that the user has let in. */
  connect(account: number, agent: Pick<Connection, 'name' | 'client_id' | 'client_uri'>): { connection: Connection; secret: string } {
    // Passes no expiry, so a signed-in agent stays connected until it is ended.
    return this.#add(account, { ...agent, kind: 'oauth' });
  }

  #add(account: number, fields: Pick<Connection, 'kind' | 'name'> & Partial<Connection>): { connection: Connection; secret: string } {
    const secret = newSecret();
    const add = prepareWrite<[object], Connection>(
      this.#store,
      `INSERT INTO agent_connection (id, account, kind, name, digest, hint, client_id, client_uri, created_at, expires_at)
       VALUES (:id, :account, :kind, :name, :digest, :hint, :client_id, :client_uri, :time, :expires_at) RETURNING *`,
    );
    const time = this.#now();
    // What stands before the fields is a default that they may replace. What stands after them is
    // set here in any case.
    const row = { client_id: null, client_uri: null, expires_at: null, ...fields, id: randomUUID(), account, time };
    // Clears away signed-in agents that list no longer shows. It compares with <= where list has
    // >, so no row is deleted while it would still be listed.
    this.#store
      .prepare("DELETE FROM agent_connection WHERE account = ? AND kind = 'oauth' AND ended_at <= ?")
      .run(account, time - HISTORY_SECONDS);
    // The plain secret goes no further than the return value, so it can't be shown a second time.
    const connection = add({ ...row, digest: this.#signer.digest(secret), hint: `…${secret.slice(-HINT_LENGTH)}` });
    if (!connection) throw new Error('The connection was not stored');
    return { connection, secret };
  }

  /** Ends a connection of the account, or one of that kind only. One that has ended stays as it is. */
  end(account: number, id: string, kind?: Connection['kind']): Connection {
    if (!ID.test(id)) throw new AgentRefusal('INVALID_INPUT', 'This names no connection.');
    // The account is part of the condition, so an id of somebody else's connection is answered
    // like an unknown one. So is a signed-in agent's id when only a key is asked for.
    const ended = this.#end({ id, account, kind: kind ?? null, time: this.#now() });
    if (!ended) throw new AgentRefusal('NOT_FOUND', 'There is no such connection.');
    return ended;
  }

  /** Ends what still works, all of it or nothing. `alsoWrite` belongs to the same write. */
  endAll(account: number, alsoWrite: () => void): readonly Connection[] {
    // transaction only wraps the function, and the call at the end runs it. If anything in it
    // throws, the writes of alsoWrite are undone as well.
    return this.#store.transaction(() => {
      alsoWrite();
      // Expired keys are left out: they get no end time, stay expired instead of revoked, and
      // don't count in the answer.
      const working = this.list(account).filter((each) => this.statusOf(each) === McpKeyStatus.MCP_KEY_STATUS_ACTIVE);
      return working.map(({ id }) => this.end(account, id));
    })();
  }

  /** Whose secret it is, as long as it works. */
  find(secret: string): Connection | undefined {
    const find = this.#store.prepare<[string], Connection>('SELECT * FROM agent_connection WHERE digest = ?');
    const found = find.get(this.#signer.digest(secret));
    // An unknown, an ended and an expired secret all give undefined, so the caller can't tell them
    // apart.
    return found && this.statusOf(found) === McpKeyStatus.MCP_KEY_STATUS_ACTIVE ? found : undefined;
  }

  /** To be called before the agent gets its answer: nothing is read without a trace, nor by one that was ended meanwhile. */
  note({ id, account }: Connection, { operation, refs, result, itemCount }: Access): void {
    const time = this.#now();
    this.#store.transaction(() => {
      this.#store.prepare('DELETE FROM agent_access WHERE account = ? AND created_at <= ?').run(account, time - HISTORY_SECONDS);
      // Checks the end once more, because the connection may have been ended after find returned
      // it.
      const { changes } = this.#store
        .prepare('UPDATE agent_connection SET last_used_at = ? WHERE id = ? AND ended_at IS NULL')
        .run(time, id);
      // Thrown inside the transaction, which leaves neither a trace nor a time of last use, and
      // restores the old accesses deleted above.
      if (changes === 0) throw new AgentRefusal('NOT_FOUND', 'The connection has ended.');
      this.#store
        .prepare(
          `INSERT INTO agent_access (account, connection, operation, refs, result, item_count, created_at)
           VALUES (?, ?, ?, ?, ?, ?, ?)`,
        )
        .run(account, id, operation, JSON.stringify(refs), result, itemCount, time);
    })();
  }

  /** The newest first. */
  history(account: number): McpAccessRecord[] {
    // Sorted by id and not by time, which keeps uses within the same second in order.
    const find = this.#store.prepare<
      [number, number, number],
      { connection: string; operation: string; refs: string; result: string; item_count: number; created_at: number }
    >('SELECT * FROM agent_access WHERE account = ? AND created_at > ? ORDER BY id DESC LIMIT ?');
    const rows = find.all(account, this.#now() - HISTORY_SECONDS, MOST_ACCESSES);
    // keyId holds the id of the connection for signed-in agents too.
    return rows.map(({ connection: keyId, operation, refs, result, item_count: itemCount, created_at: createdAt }) =>
      McpAccessRecord.create({ keyId, operation, refIds: JSON.parse(refs), result, itemCount, createdAt }),
    );
  }

  statusOf({ ended_at, expires_at }: Connection): number {
    // Comes before the expiry, so a key that was revoked and has since run out still counts as
    // revoked.
    if (ended_at !== null) return McpKeyStatus.MCP_KEY_STATUS_REVOKED;
    // The second of the expiry no longer counts: with an expiry of 1000, a key works at 999 and
    // not at 1000.
    const hasExpired = expires_at !== null && expires_at <= this.#now();
    return hasExpired ? McpKeyStatus.MCP_KEY_STATUS_EXPIRED : McpKeyStatus.MCP_KEY_STATUS_ACTIVE;
  }

  toKey(connection: Connection): McpKey {
    const { id: keyId, name, hint: keyHint } = connection;
    return McpKey.create({ keyId, name, keyHint, capabilities: CAPABILITIES, scope: SCOPE, ...this.#state(connection) });
  }

  toMessage(connection: Connection): McpConnection {
    const { id: connectionId, kind, name, hint, client_id, client_uri } = connection;
    const { MCP_CONNECTION_KIND_KEY: KEY, MCP_CONNECTION_KIND_OAUTH: SIGNED_IN } = McpConnectionKind;
    // Only a key shows its hint, and only a signed-in agent shows its client.
    return McpConnection.create({
      connectionId,
      name,
      scopes: [SCOPE],
      ...(kind === 'key'
        ? { kind: KEY, keyHint: hint }
        : { kind: SIGNED_IN, clientId: client_id ?? undefined, clientUri: client_uri ?? undefined }),
      ...this.#state(connection),
    });
  }

  #state(connection: Connection) {
    const { created_at: createdAt, expires_at, last_used_at } = connection;
    // The table has null where nothing is set, while the messages leave such a field undefined.
    return { status: this.statusOf(connection), createdAt, expiresAt: expires_at ?? undefined, lastUsedAt: last_used_at ?? undefined };
  }
}

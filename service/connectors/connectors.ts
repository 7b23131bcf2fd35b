import { randomBytes } from 'node:crypto';
import type { Disposer } from '../../common/disposers.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { ConnectorAuthType, ConnectorStatus } from '../../common/native-enumerations.ts';
import { ConnectorEntry } from '../../common/services/connector.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Broker } from '../broker.ts';
import { migrate, type Store } from '../store.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE connector (
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (account, name)
  ) STRICT;
  CREATE TABLE connector_attempt (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    expires_at INTEGER NOT NULL
  ) STRICT`,
];

/** The apps that can be connected, in the order in which they are listed. */
const APPS = [
  { name: 'outlook', displayName: 'Outlook', description: 'Mail and calendar', category: 'email' },
  { name: 'gmail', displayName: 'Gmail', description: 'Mail', category: 'email' },
  { name: 'googlecalendar', displayName: 'Google Calendar', description: 'Calendar', category: 'calendar' },
  { name: 'slack', displayName: 'Slack', description: 'Messages', category: 'messaging' },
];

const ATTEMPT_SECONDS = 10 * 60;

/** Somebody who was sent to the browser to allow an app. */
export interface Attempt {
  readonly id: string;
  readonly account: number;
  readonly name: string;
}

const now = () => Math.floor(Date.now() / 1000);

export const displayNameOf = ({ name }: Attempt): string => APPS.find((app) => app.name === name)?.displayName ?? name;

/** The apps of all accounts. Connecting one is remembered, but nothing is read from it. */
export class Connectors {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #accounts: Accounts;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A listener to connectors failed:', failure));

  constructor(store: Store, broker: Broker, accounts: Accounts) {
    migrate(store, 'connectors', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#accounts = accounts;
  }

  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Has all who follow the account's apps read them again. */
  announce(account: number): void {
    this.#changes.emit(account);
  }

  list(account: number): ConnectorEntry[] {
    const find = this.#store.prepare<[number], { name: string }>('SELECT name FROM connector WHERE account = ?');
    const connected = new Set(find.all(account).map(({ name }) => name));
    const { email } = this.#accounts.profile(account);
    return APPS.map((app) =>
      ConnectorEntry.create({
        ...app,
        shortDescription: app.description,
        authType: ConnectorAuthType.CONNECTOR_AUTH_TYPE_OAUTH2,
        configured: true,
        ...(connected.has(app.name)
          ? { status: ConnectorStatus.CONNECTOR_STATUS_ACTIVE, accountEmail: email }
          : { status: ConnectorStatus.CONNECTOR_STATUS_DISCONNECTED }),
      }),
    );
  }

  /** Answers the id by which the browser names what it decides; nothing for an unknown app. */
  begin(account: number, name: string): string | undefined {
    if (!APPS.some((app) => app.name === name)) return undefined;
    const id = randomBytes(24).toString('base64url');
    this.#store.prepare('DELETE FROM connector_attempt WHERE expires_at <= ?').run(now());
    this.#store.prepare('INSERT INTO connector_attempt VALUES (?, ?, ?, ?)').run(id, account, name, now() + ATTEMPT_SECONDS);
    return id;
  }

  waiting(id: string): Attempt | undefined {
    return this.#store.prepare<[string, number], Attempt>('SELECT * FROM connector_attempt WHERE id = ? AND expires_at > ?').get(id, now());
  }

  /** Takes what the user has decided, once. Answers false when it comes too late. */
  decide(id: string, isAllowed: boolean): boolean {
    const attempt = this.waiting(id);
    if (!attempt) return false;
    const { account, name } = attempt;
    this.#broker.commit(() => {
      this.#store.prepare('DELETE FROM connector_attempt WHERE id = ?').run(id);
      if (!isAllowed) return;
      this.#store.prepare('INSERT OR IGNORE INTO connector (account, name) VALUES (?, ?)').run(account, name);
      this.#broker.emit(account, 'connector', 'connected', name, { connector: name, authType: 'oauth2' });
      this.#broker.afterCommit(() => this.#changes.emit(account));
    });
    return true;
  }
}

import { randomBytes, randomInt } from 'node:crypto';
import { CONNECT_HOST } from '../../common/addresses.ts';
import { ConnectorStatus } from '../../common/native-enumerations.ts';
import { ConnectorEntry } from '../../common/services/connector.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Broker } from '../broker.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { migrate, now, type Store } from '../store.ts';
import { contentsOf, filesOf, namesOf } from './app-files.ts';
import { APPS, type App, describeApp, findApp, OTHER_APP, partsOf, TRIAL_APPS, TRIAL_BUNDLES } from './apps.ts';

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
  `ALTER TABLE connector_attempt ADD COLUMN step INTEGER NOT NULL DEFAULT 0;
  CREATE TABLE connector_offer (
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (account, name)
  ) STRICT;
  CREATE TABLE connector_binding (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    sender_hint TEXT NOT NULL,
    FOREIGN KEY (account, name) REFERENCES connector ON DELETE CASCADE
  ) STRICT`,
];

const ATTEMPT_SECONDS = 10 * 60;
const READING_SECONDS = 60 * 60;
const { CONNECTOR_STATUS_ACTIVE: ACTIVE, CONNECTOR_STATUS_DISCONNECTED: DISCONNECTED } = ConnectorStatus;

/** A user who is about to connect an app, in the browser or by a message. */
export interface Attempt {
  readonly id: string;
  readonly account: number;
  readonly name: string;
  /** The place of what is to be done next among the app's steps. */
  readonly step: number;
  readonly expires_at: number;
}

/** The code in a message that connects an app. The user may have to type it. */
const CODE_SIGNS = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';
const newCode = () => Array.from({ length: 8 }, () => CODE_SIGNS[randomInt(CODE_SIGNS.length)]).join('');
const CODE = new RegExp(`\\b[${CODE_SIGNS}]{8}\\b`);
export const messageOf = (code: string) => `Connect Zelu ${code}`;
/** The page with a prepared message sends it from no real number. */
const SENDER_HERE = '+15550123';

/** Where the user allows what an attempt is for, or sends its message. */
export const pageOf = (attempt: string) => `https://${CONNECT_HOST}/authorize?attempt=${attempt}`;

const authTypeWord = ({ key, steps, messaging }: App) => {
  if (key) return 'api_key';
  if (messaging) return 'messaging';
  if (!steps) return 'no_auth';
  return steps.length > 1 ? 'native' : 'oauth2';
};

/** What Zelu reads of an app, and what can be asked then: in English, as the assistant understands it. */
function detailsOf(app: App): Pick<ConnectorEntry, 'longDescription' | 'keyFeatures' | 'links'> {
  const files = filesOf(app);
  const [contents, name] = [contentsOf(files), app.displayName];
  const links = [...new Set(partsOf(app).flatMap(({ source }) => source ?? []))];
  if (files.length === 0) return { longDescription: say('app.readsNothing', { name }), keyFeatures: [], links };
  const examples = partsOf(app).flatMap(({ example }) => (example ? `“${example}”` : []));
  return {
    longDescription: say('app.reads', { contents, name, files: namesOf(files) }),
    keyFeatures: [
      { title: say('app.whatIsRead'), description: say('app.whatIsReadDescription', { contents }) },
      { title: say('app.askAbout'), description: new Intl.ListFormat(spokenLanguage()).format(examples) },
    ],
    links,
  };
}

/** The apps of all accounts. Connecting one is remembered; what it holds is known only from files that users choose. */
export class Connectors {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #accounts: Accounts;
  readonly #elsewhere: ((account: number, name: string) => void)[] = [];

  constructor(store: Store, broker: Broker, accounts: Accounts) {
    migrate(store, 'connectors', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#accounts = accounts;
  }

  /** Offers an account what others don't have. */
  offer(account: number, names: readonly string[]): void {
    const add = this.#store.prepare('INSERT OR IGNORE INTO connector_offer VALUES (?, ?)');
    this.#store.transaction(() => {
      for (const name of names) add.run(account, name);
    })();
  }

  /** Operators can make the list longer. */
  list(account: number, more = 0): ConnectorEntry[] {
    const others = Array.from({ length: more }, (_, at) => ({ ...OTHER_APP, name: `other${at}`, displayName: `App ${at + 1}` }));
    return [...APPS, ...this.#offered(account, TRIAL_APPS), ...others].map((app) => this.#entry(account, app));
  }

  bundles(account: number): ConnectorEntry[] {
    return this.#offered(account, TRIAL_BUNDLES).map((bundle) => this.#entry(account, bundle));
  }

  /** An app or a bundle that the account is offered. */
  find(account: number, name: string): App | undefined {
    return [...APPS, ...this.#offered(account, [...TRIAL_APPS, ...TRIAL_BUNDLES])].find((app) => app.name === name);
  }

  /** The entry with all that a page about the app shows. */
  detail(account: number, app: App, messageSeconds = ATTEMPT_SECONDS): ConnectorEntry {
    const entry = this.#entry(account, app);
    const about = detailsOf(app);
    if (!app.messaging || !entry.messaging || entry.status === ACTIVE) return { ...entry, ...about };
    const { id, expires_at: expiresAt } = this.#waitingFor(account, app.name) ?? this.begin(account, app.name, newCode(), messageSeconds);
    const connect = { requestId: id, message: messageOf(id), expiresAt, url: pageOf(id) };
    return { ...entry, ...about, messaging: { ...entry.messaging, connect } };
  }

  /** Its id is all that whoever decides has to show. */
  begin(account: number, name: string, id = randomBytes(24).toString('base64url'), seconds = ATTEMPT_SECONDS): Attempt {
    const attempt = { id, account, name, step: 0, expires_at: now() + seconds };
    this.#store.prepare('DELETE FROM connector_attempt WHERE expires_at <= ?').run(now());
    this.#store.prepare('INSERT INTO connector_attempt VALUES (:id, :account, :name, :expires_at, :step)').run(attempt);
    return attempt;
  }

  /** Goes on with what the user has begun. */
  continue(account: number, name: string): Attempt {
    return this.#waitingFor(account, name) ?? this.begin(account, name);
  }

  waiting(id: string): Attempt | undefined {
    return this.#store.prepare<[string, number], Attempt>('SELECT * FROM connector_attempt WHERE id = ? AND expires_at > ?').get(id, now());
  }

  /** Keeps an attempt from running out while what the user has chosen is read. */
  holdOpen(id: string): Attempt | undefined {
    this.#store
      .prepare('UPDATE connector_attempt SET expires_at = max(expires_at, ?) WHERE id = ? AND expires_at > ?')
      .run(now() + READING_SECONDS, id, now());
    return this.waiting(id);
  }

  /** Takes what the user has decided about a step, once. Answers false when it comes too late. */
  decide(id: string, step: number, isAllowed: boolean): boolean {
    const attempt = this.waiting(id);
    const app = findApp(attempt?.name ?? '');
    if (!attempt || attempt.step !== step || !app) return false;
    if (app.messaging && isAllowed) return this.receive(SENDER_HERE, id);
    const isLast = step === (app.steps?.length ?? 1) - 1;
    this.#broker.commit(() => {
      if (isAllowed && !isLast) {
        this.#store.prepare('UPDATE connector_attempt SET step = step + 1 WHERE id = ?').run(id);
        return;
      }
      this.#store.prepare('DELETE FROM connector_attempt WHERE id = ?').run(id);
      if (isAllowed) this.connect(attempt.account, app);
    });
    return true;
  }

  /** Takes a message that somebody has sent to an app's number. Answers whether it has connected the app. */
  receive(sender: string, text: string): boolean {
    const attempt = this.waiting(CODE.exec(text.toUpperCase())?.[0] ?? '');
    const app = findApp(attempt?.name ?? '');
    if (!attempt || !app?.messaging) return false;
    this.#broker.commit(() => {
      this.#store.prepare('DELETE FROM connector_attempt WHERE id = ?').run(attempt.id);
      this.connect(attempt.account, app);
      const add = this.#store.prepare('INSERT INTO connector_binding VALUES (?, ?, ?, ?)');
      add.run(randomBytes(8).toString('hex'), attempt.account, app.name, `… ${sender.slice(-4)}`);
    });
    return true;
  }

  connect(account: number, app: App): void {
    this.#broker.commit(() => {
      for (const { name } of partsOf(app)) {
        this.#store.prepare('INSERT OR IGNORE INTO connector (account, name) VALUES (?, ?)').run(account, name);
        this.#broker.emit(account, 'connector', 'connected', name, { connector: name, authType: authTypeWord(app) });
      }
    });
  }

  disconnect(account: number, app: App): void {
    this.#broker.commit(() => {
      for (const { name } of partsOf(app)) {
        const { changes } = this.#store.prepare('DELETE FROM connector WHERE account = ? AND name = ?').run(account, name);
        if (changes === 0) continue;
        for (const forget of this.#elsewhere) forget(account, name);
        this.#broker.emit(account, 'connector', 'disconnected', name, { connector: name });
      }
    });
  }

  /** For a feature that keeps something that came from an app. It is called within the write that disconnects the app. */
  forgetAlso(forget: (account: number, name: string) => void): void {
    this.#elsewhere.push(forget);
  }

  /** Whether the account has connected an app that holds meetings. */
  hasCalendar(account: number): boolean {
    return APPS.some((app) => app.hasCalendar && this.isConnected(account, app));
  }

  isConnected(account: number, app: App): boolean {
    const find = this.#store.prepare('SELECT 1 FROM connector WHERE account = ? AND name = ?');
    return partsOf(app).every(({ name }) => find.get(account, name) !== undefined);
  }

  #offered(account: number, apps: readonly App[]): App[] {
    const find = this.#store.prepare('SELECT 1 FROM connector_offer WHERE account = ? AND name = ?');
    return apps.filter(({ name }) => find.get(account, name) !== undefined);
  }

  #waitingFor(account: number, name: string): Attempt | undefined {
    const find = this.#store.prepare<[number, string, number], Attempt>(
      'SELECT * FROM connector_attempt WHERE account = ? AND name = ? AND expires_at > ? ORDER BY expires_at DESC',
    );
    return find.get(account, name, now());
  }

  #entry(account: number, app: App): ConnectorEntry {
    const { name, displayName, category, authType, messaging } = app;
    const description = describeApp(app);
    const isConnected = this.isConnected(account, app);
    const findBindings = this.#store.prepare<[number, string], { id: string; senderHint: string }>(
      'SELECT id, sender_hint AS senderHint FROM connector_binding WHERE account = ? AND name = ?',
    );
    return ConnectorEntry.create({
      ...{ name, displayName, description, category, authType },
      shortDescription: description,
      configured: true,
      status: isConnected ? ACTIVE : DISCONNECTED,
      // Those that are connected in the browser belong to an account there.
      accountEmail: isConnected && app.steps ? this.#accounts.profile(account).email : '',
      ...(messaging && { messaging: { ...messaging, bindings: findBindings.all(account, name) } }),
      connectedApps: app.connects ? partsOf(app).map(({ name, displayName }) => ({ name, displayName })) : [],
    });
  }
}

import { randomUUID } from 'node:crypto';
import type { OnboardingSession, OnboardingSessionRequest } from '../../common/services/onboarding.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { Broker } from '../broker.ts';
import type { Chat, Chats } from '../chat/chats.ts';
import { say } from '../i18n/texts.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE onboarding (
    account INTEGER PRIMARY KEY,
    chat INTEGER NOT NULL,
    session TEXT NOT NULL,
    role TEXT NOT NULL DEFAULT '',
    is_done INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE TABLE onboarding_message (
    account INTEGER NOT NULL,
    request TEXT NOT NULL,
    PRIMARY KEY (account, request)
  ) STRICT;
  INSERT INTO onboarding (account, chat, session, is_done) SELECT id, 0, '', 1 FROM account`,
];

/** How far the first conversation with somebody has come. */
export interface Progress {
  readonly account: number;
  /** Where it is held; 0 where there was none. */
  readonly chat: number;
  readonly session: string;
  /** What the user does, in their own words. */
  readonly role: string;
  readonly is_done: number;
}

/** The first conversation with each new user. It stands in an ordinary chat, so what was said can be found, and deleted. */
export class Onboardings {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #chats: Chats;
  readonly #accounts: Accounts;

  constructor(store: Store, broker: Broker, chats: Chats, accounts: Accounts) {
    migrate(store, 'onboarding', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#chats = chats;
    this.#accounts = accounts;
  }

  find(account: number): Progress | undefined {
    return this.#store.prepare<[number], Progress>('SELECT * FROM onboarding WHERE account = ?').get(account);
  }

  /** The conversation that a step names, while it goes on. */
  current(account: number, key: OnboardingSessionRequest | undefined): Progress | undefined {
    const progress = this.find(account);
    const isIt = progress && !progress.is_done && progress.chat === key?.chatId && progress.session === key.sessionId;
    return isIt ? progress : undefined;
  }

  /** Ends that conversation. Answers false for another one; ending it twice is no fault, since an answer can get lost. */
  finish(account: number, { chatId, sessionId }: OnboardingSessionRequest): boolean {
    const end = this.#store.prepare('UPDATE onboarding SET is_done = 1 WHERE account = ? AND chat = ? AND session = ?');
    return end.run(account, chatId, sessionId).changes > 0;
  }

  /** Begins the conversation. One that was broken off begins anew in its chat. */
  start(account: number): OnboardingSession {
    const old = this.find(account);
    if (old?.is_done) return { chatId: old.chat, sessionId: old.session, status: 'closed' };
    const session = randomUUID();
    const chat = this.#broker.commit(() => {
      const known = old && this.#chats.find(account, old.chat);
      if (known) this.#chats.delete(known);
      const chat = known ?? this.#chats.create(account, { type: 'main_chat' });
      this.#store.prepare('DELETE FROM onboarding_message WHERE account = ?').run(account);
      this.#store.prepare('INSERT OR REPLACE INTO onboarding (account, chat, session) VALUES (?, ?, ?)').run(account, chat.id, session);
      return chat;
    });
    return { chatId: chat.id, sessionId: session, status: 'active' };
  }

  /** Keeps what was said. What comes twice with one request id is kept once. */
  say({ account, chat: id }: Progress, role: 'assistant' | 'user', text: string, request: string = randomUUID()): void {
    const chat = this.#chats.find(account, id);
    if (!chat) return;
    this.#broker.commit(() => {
      const remember = this.#store.prepare('INSERT OR IGNORE INTO onboarding_message (account, request) VALUES (?, ?)');
      if (remember.run(account, request).changes === 0) return;
      this.#chats.messages.add(chat, { role, text }, role === 'user');
      this.#list(chat);
    });
  }

  setName(progress: Progress, name: string): void {
    this.#broker.commit(() => {
      this.#accounts.edit(progress.account, { nickname: name });
      this.say(progress, 'user', say('onboarding.callMe', { name }), 'name');
    });
  }

  setRole(progress: Progress, role: string): void {
    this.#broker.commit(() => {
      this.#store.prepare('UPDATE onboarding SET role = ? WHERE account = ?').run(role, progress.account);
      this.say(progress, 'user', say('onboarding.work', { role }), 'role');
    });
  }

  /** Counts an account as onboarded, unless its conversation has begun. */
  skip(account: number): void {
    this.#store.prepare("INSERT OR IGNORE INTO onboarding (account, chat, session, is_done) VALUES (?, 0, '', 1)").run(account);
  }

  /** Lets it all begin again, in a chat of its own. */
  reset(account: number): Progress | undefined {
    const old = this.find(account);
    this.#store.prepare('DELETE FROM onboarding WHERE account = ?').run(account);
    return old;
  }

  #list(chat: Chat): void {
    if (chat.is_listed) return;
    this.#chats.change(chat, { title: say('onboarding.title'), is_listed: 1 });
  }
}

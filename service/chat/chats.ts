import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { Broker } from '../broker.ts';
import { migrate, now, prepareWrite, type Store } from '../store.ts';
import { ChatMessages } from './messages.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE chat (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES account,
    type TEXT NOT NULL,
    title TEXT NOT NULL,
    is_listed INTEGER NOT NULL,
    is_unread INTEGER NOT NULL DEFAULT 0,
    active_at INTEGER NOT NULL,
    start_at INTEGER NOT NULL,
    end_at INTEGER NOT NULL DEFAULT 0,
    task_id TEXT NOT NULL,
    routine_id TEXT NOT NULL
  ) STRICT;
  CREATE INDEX chat_by_activity ON chat (account, is_listed, active_at, id);
  CREATE TABLE chat_message (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    chat INTEGER NOT NULL REFERENCES chat ON DELETE CASCADE,
    role TEXT NOT NULL,
    text TEXT NOT NULL,
    is_note INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    more BLOB NOT NULL
  ) STRICT;
  CREATE INDEX chat_message_by_chat ON chat_message (chat, id);
  CREATE TABLE chat_run (
    chat INTEGER NOT NULL REFERENCES chat ON DELETE CASCADE,
    client TEXT NOT NULL,
    account INTEGER NOT NULL,
    question INTEGER NOT NULL,
    answer INTEGER,
    outcome TEXT NOT NULL,
    PRIMARY KEY (chat, client)
  ) STRICT;
  CREATE VIRTUAL TABLE chat_note USING fts5(
    text, content = 'chat_message', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  CREATE TRIGGER chat_note_added AFTER INSERT ON chat_message WHEN new.is_note BEGIN
    INSERT INTO chat_note (rowid, text) VALUES (new.id, new.text);
  END;
  CREATE TRIGGER chat_note_removed AFTER DELETE ON chat_message WHEN old.is_note BEGIN
    INSERT INTO chat_note (chat_note, rowid, text) VALUES ('delete', old.id, old.text);
  END`,
  `CREATE TRIGGER chat_note_remembered AFTER UPDATE OF is_note ON chat_message WHEN new.is_note > old.is_note BEGIN
    INSERT INTO chat_note (rowid, text) VALUES (new.id, new.text);
  END;
  CREATE TRIGGER chat_note_forgotten AFTER UPDATE OF is_note ON chat_message WHEN new.is_note < old.is_note BEGIN
    INSERT INTO chat_note (chat_note, rowid, text) VALUES ('delete', old.id, old.text);
  END`,
  "ALTER TABLE chat ADD COLUMN named_by TEXT NOT NULL DEFAULT ''",
  "CREATE INDEX chat_by_task ON chat (account, task_id) WHERE task_id <> ''",
  "CREATE INDEX chat_message_of_user ON chat_message (chat, id) WHERE role = 'user'",
];

export interface Chat {
  readonly id: number;
  readonly account: number;
  readonly type: string;
  readonly title: string;
  /** Empty for older chats, of which nobody knows it. */
  readonly named_by: 'zelu' | 'user' | '';
  readonly is_listed: number;
  readonly is_unread: number;
  readonly active_at: number;
  readonly start_at: number;
  /** 0 while it goes on. */
  readonly end_at: number;
  readonly task_id: string;
  readonly routine_id: string;
}

export interface NewChat {
  readonly type: string;
  readonly title?: string;
  readonly taskId?: string;
  readonly routineId?: string;
  /** Shown in the list from the start, and not only from its first message on. */
  readonly isListed?: boolean;
}

/** A row's place in the list, which begins with the newest. */
export type ListPlace = Pick<Chat, 'active_at' | 'id'>;

type Change = Partial<Omit<Chat, 'id' | 'account' | 'type'>>;

/** The chats of all accounts. Whatever changes is committed before anybody hears of it. */
export class Chats {
  readonly messages: ChatMessages;
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #changes = new Listeners<[Chat]>((failure) => logger.error('A listener to the chats failed:', failure));
  readonly #removals = new Listeners<[Chat]>((failure) => logger.error('A listener to deleted chats failed:', failure));
  readonly #clearings: ((chat: Chat) => void)[] = [];
  readonly #endings: ((chat: Chat) => void)[] = [];
  /** Asked for each row of long lists. */
  readonly #findOfRoutine;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'chats', MIGRATIONS);
    this.#store = store;
    // Without the plus sign, all chats of the account would be looked through.
    this.#findOfRoutine = store.prepare<[number, string], Chat>(
      "SELECT * FROM chat WHERE account = ? AND routine_id = ? AND type = 'routine_chat' ORDER BY +is_listed DESC, id LIMIT 1",
    );
    this.#broker = broker;
    this.messages = new ChatMessages(store, broker, this);
  }

  /** Hears of each change of a chat, also of those that no event tells. */
  onChange(listener: (chat: Chat) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Hears of each chat whose messages have gone. */
  onDeleted(listener: (chat: Chat) => void): Disposer {
    return this.#removals.add(listener);
  }

  /** Has a feature clear what it keeps of a chat in the write that deletes it: all of it goes, or nothing does. */
  clearAlso(clear: (chat: Chat) => void): void {
    this.#clearings.push(clear);
  }

  /** Has a feature write what follows from a chat's end in the write that ends it. */
  closeAlso(write: (chat: Chat) => void): void {
    this.#endings.push(write);
  }

  create(account: number, { type, title = '', taskId = '', routineId = '', isListed = false }: NewChat): Chat {
    const insert = prepareWrite<[object], Chat>(
      this.#store,
      `INSERT INTO chat (account, type, title, named_by, is_listed, active_at, start_at, task_id, routine_id)
       VALUES (:account, :type, :title, 'zelu', :isListed, :time, :time, :taskId, :routineId) RETURNING *`,
    );
    return this.#broker.commit(() => {
      const chat = written(insert({ account, type, title, taskId, routineId, isListed: Number(isListed), time: now() }));
      if (isListed) this.#broker.afterCommit(() => this.announce(chat));
      this.#broker.emit(account, 'chat', 'created', String(chat.id), { chatType: type, status: statusOf(chat), chatId: String(chat.id) });
      return chat;
    });
  }

  /** Finds only chats of that account. */
  find(account: number, id: number): Chat | undefined {
    return this.#store.prepare<[number, number], Chat>('SELECT * FROM chat WHERE id = ? AND account = ?').get(id, account);
  }

  /** The chat that belongs to a routine. */
  findOfRoutine(account: number, routineId: string): Chat | undefined {
    return this.#findOfRoutine.get(account, routineId);
  }

  /** The chat in which the user asks about a task. */
  findOfTask(account: number, taskId: string): Chat | undefined {
    const find = this.#store.prepare<[number, string], Chat>(
      "SELECT * FROM chat WHERE account = ? AND task_id = ? AND task_id <> '' AND type = 'task_chat' ORDER BY id LIMIT 1",
    );
    return find.get(account, taskId);
  }

  /** What the list shows after a place in it, the newest first. */
  list(account: number, limit: number, after?: ListPlace): Chat[] {
    const rows = this.#store.prepare<[object], Chat>(
      `SELECT * FROM chat WHERE account = :account AND is_listed = 1 ${after ? 'AND (active_at, id) < (:active_at, :id)' : ''}
       ORDER BY active_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, limit, ...after });
  }

  /** Changes a chat within a write of the caller, or as one. */
  change({ id, account }: Chat, change: Change): Chat {
    const columns = Object.keys(change).map((column) => `${column} = :${column}`);
    const write = prepareWrite<[object], Chat>(
      this.#store,
      `UPDATE chat SET ${columns.join(', ')} WHERE id = :id AND account = :account RETURNING *`,
    );
    return this.#broker.commit(() => {
      const changed = written(write({ ...change, id, account }));
      this.#broker.afterCommit(() => this.announce(changed));
      return changed;
    });
  }

  /** `isAuto` where no user has chosen the title. */
  rename(chat: Chat, title: string, isAuto = false): Chat {
    return this.#broker.commit(() => {
      const { type, account, id } = chat;
      const renamed = this.change(chat, { title, named_by: isAuto ? 'zelu' : 'user' });
      this.#broker.emit(account, 'chat', 'renamed', String(id), { chatType: type, status: statusOf(renamed), title, auto: isAuto });
      return renamed;
    });
  }

  /** Ends what a chat was made for; it can still be read, and written in. */
  close(chat: Chat, end_at = now()): Chat {
    return this.#broker.commit(() => {
      const closed = this.change(chat, { end_at });
      const { type: chatType, end_at: endAt } = closed;
      this.#broker.emit(chat.account, 'chat', 'closed', String(chat.id), { chatType, status: statusOf(closed), endAt });
      for (const write of this.#endings) write(closed);
      return closed;
    });
  }

  /** Clears a chat and takes it off the list. Its id stays valid: the next message begins it anew. */
  delete(chat: Chat): number {
    const deletedAt = now();
    this.#broker.commit(() => {
      for (const clear of this.#clearings) clear(chat);
      for (const table of ['chat_message', 'chat_run']) this.#store.prepare(`DELETE FROM ${table} WHERE chat = ?`).run(chat.id);
      const empty = this.change(chat, { title: '', named_by: 'zelu', is_listed: 0, is_unread: 0 });
      this.#broker.emit(chat.account, 'chat', 'deleted', String(chat.id), { chatType: chat.type, status: 'deleted', deletedAt });
      this.#broker.afterCommit(() => this.#removals.emit(empty));
    });
    return deletedAt;
  }

  /** Has those who hear of changes look at the chat again. */
  announce(chat: Chat): void {
    this.#changes.emit(chat);
  }
}

function written(chat: Chat | undefined): Chat {
  if (!chat) throw new Error('The chat was not written');
  return chat;
}

export const statusOf = ({ end_at }: Chat): string => (end_at === 0 ? 'active' : 'closed');

import type { Chat, Chats } from '../chat/chats.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE routine_entry (
    chat INTEGER PRIMARY KEY REFERENCES chat ON DELETE CASCADE,
    account INTEGER NOT NULL,
    message INTEGER NOT NULL,
    template TEXT NOT NULL
  ) STRICT`,
  'ALTER TABLE routine_entry ADD COLUMN draft INTEGER NOT NULL DEFAULT 0',
];

/** A conversation that was begun to make a routine. */
interface RoutineEntryPoint {
  /** The message that began it. */
  readonly message: number;
  /** Empty where the user describes a routine of their own. */
  readonly template: string;
  /** A routine that only lacks the words which the chat asks for, or 0. */
  readonly draft?: number;
}

/** Which chats were begun to make a routine: only their first message says so. */
export class RoutineEntryPoints {
  readonly #store: Store;

  constructor(store: Store, chats: Chats) {
    migrate(store, 'routine entry points', MIGRATIONS);
    this.#store = store;
    chats.clearAlso(({ id }) => this.#store.prepare('DELETE FROM routine_entry WHERE chat = ?').run(id));
  }

  note({ id, account }: Chat, { message, template, draft = 0 }: RoutineEntryPoint): void {
    const write = this.#store.prepare(
      'INSERT OR REPLACE INTO routine_entry (chat, account, message, template, draft) VALUES (?, ?, ?, ?, ?)',
    );
    write.run(id, account, message, template, draft);
  }

  find({ id }: Chat): RoutineEntryPoint | undefined {
    return this.#store.prepare<[number], RoutineEntryPoint>('SELECT message, template, draft FROM routine_entry WHERE chat = ?').get(id);
  }
}

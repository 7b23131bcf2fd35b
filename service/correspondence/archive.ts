import Database from 'better-sqlite3';
import { anyOf } from '../full-text.ts';
import { type AppMessage, type Correspondent, keptName } from './message.ts';

/**
 * What one app has brought, in a database of its own: it is written beside the service, which answers others meanwhile,
 * never changes, and goes with its file.
 */

const TABLES = `
  CREATE TABLE message (
    id INTEGER PRIMARY KEY,
    sent_at INTEGER NOT NULL,
    sender TEXT NOT NULL,
    sender_name TEXT NOT NULL,
    place TEXT NOT NULL,
    text TEXT NOT NULL
  ) STRICT;
  CREATE TEMP TABLE received AS SELECT * FROM message;
  CREATE TEMP TABLE answer (sender TEXT NOT NULL, address TEXT NOT NULL, name TEXT NOT NULL, sent_at INTEGER NOT NULL) STRICT;
  CREATE TABLE owner (address TEXT PRIMARY KEY) STRICT, WITHOUT ROWID;
  CREATE VIRTUAL TABLE message_text USING fts5(
    sender, sender_name, place, text, content = 'message', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  )`;

/** Later messages get higher ids. Of the names that somebody gave themselves, the last one counts. */
const FINISH = `
  INSERT INTO message (sent_at, sender, sender_name, place, text)
    SELECT sent_at, sender, sender_name, place, text FROM received ORDER BY sent_at;
  INSERT INTO message_text (message_text) VALUES ('rebuild');
  INSERT INTO message_text (message_text) VALUES ('optimize');
  CREATE INDEX message_sender ON message (sender, sent_at);
  CREATE TABLE answered AS SELECT
    coalesce((SELECT sender_name FROM message WHERE sender = address AND sender_name <> '' ORDER BY sent_at DESC LIMIT 1), max(name)) AS name,
    iif(instr(address, '@'), address, '') AS address, count(*) AS times, max(sent_at) AS lastAt
  FROM answer
  WHERE sender IN owner AND address NOT IN owner AND address IN (SELECT sender FROM message)
  GROUP BY answer.address ORDER BY lastAt DESC`;

/** Writes all messages into a new file. `email` is the user's own address. Answers how many there are. */
export async function writeArchive(path: string, messages: AsyncIterable<AppMessage>, email: string): Promise<number> {
  const store = new Database(path);
  try {
    // The file counts only once it is complete, so nothing needs to be undone.
    store.pragma('journal_mode = OFF');
    store.pragma('synchronous = OFF');
    store.exec(TABLES);
    const add = store.prepare(
      'INSERT INTO received (sent_at, sender, sender_name, place, text) VALUES (:sentAt, :sender, :senderName, :place, :text)',
    );
    const addAnswer = store.prepare('INSERT INTO answer VALUES (?, ?, ?, ?)');
    const receivers = new Map<string, number>();
    let count = 0;
    store.exec('BEGIN');
    for await (const { answers, receiver, sentAt, text, ...names } of messages) {
      const [sender, senderName, place] = [names.sender, names.senderName, names.place].map(keptName);
      add.run({ sentAt, text, sender, senderName, place });
      for (const { address, name } of answers) addAnswer.run(sender, keptName(address), keptName(name), sentAt);
      if (receiver) receivers.set(receiver, (receivers.get(receiver) ?? 0) + 1);
      count += 1;
    }
    // Somebody can have connected a mailbox that isn't the one that they sign in with.
    const [[receiver] = [email]] = [...receivers].toSorted(([, one], [, other]) => other - one);
    for (const address of new Set([email, receiver])) store.prepare('INSERT INTO owner VALUES (?)').run(address);
    store.exec(FINISH);
    store.exec('COMMIT');
    return count;
  } finally {
    store.close();
  }
}

export interface FoundMessage extends Omit<AppMessage, 'answers' | 'receiver'> {
  readonly id: number;
  /** The user has written it. */
  readonly isOwn: boolean;
}

/** To rank more than this takes longer than anybody waits. */
const MANY = 2000;

export class Archive {
  readonly #store: Database.Database;

  constructor(path: string) {
    this.#store = new Database(path, { readonly: true, fileMustExist: true });
  }

  /** Those that hold any of the words, the best first. */
  search(words: readonly string[], limit: number): FoundMessage[] {
    const best = 'SELECT rowid AS id, rank FROM message_text WHERE message_text MATCH :words AND rowid > :after ORDER BY rank LIMIT :limit';
    return this.#read(best, 'rank, id', { ...this.#narrow(words), limit });
  }

  newest(limit: number, from = 0, to = Number.MAX_SAFE_INTEGER): FoundMessage[] {
    const ids = 'SELECT id FROM message WHERE sent_at >= :from AND sent_at < :to ORDER BY id DESC LIMIT :limit';
    return this.#read(ids, 'id DESC', { limit, from, to });
  }

  #read(ids: string, order: string, values: object): FoundMessage[] {
    const find = this.#store.prepare<object, Omit<FoundMessage, 'isOwn'> & { isOwn: number }>(
      `SELECT id, sent_at AS sentAt, sender, sender_name AS senderName, place, text, sender IN owner AS isOwn
       FROM (${ids}) JOIN message USING (id) ORDER BY ${order}`,
    );
    return find.all(values).map((found) => ({ ...found, isOwn: found.isOwn === 1 }));
  }

  /** What is looked for are messages with a word that few have. Where all are common, only the newest messages count. */
  #narrow(words: readonly string[]): { readonly words: string; readonly after: number } {
    const count = this.#store.prepare<[string], number>('SELECT count(*) FROM message_text WHERE message_text MATCH ?').pluck();
    const counts = words.map((word) => ({ word, found: count.get(anyOf([word])) ?? 0 }));
    const telling = counts.filter(({ found }) => found > 0 && found <= MANY).map(({ word }) => word);
    if (telling.length > 0) return { words: `(${anyOf(telling)}) AND (${anyOf(words)})`, after: 0 };
    const last = this.#store.prepare<[], number | null>('SELECT max(id) FROM message').pluck().get() ?? 0;
    return { words: anyOf(words), after: last - MANY };
  }

  answered(): Correspondent[] {
    return this.#store.prepare<[], Correspondent>('SELECT name, address, times, lastAt FROM answered').all();
  }

  close(): void {
    this.#store.close();
  }
}

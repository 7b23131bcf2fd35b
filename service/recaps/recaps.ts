import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { type RecapFishboneNode, RecapListRow } from '../../common/services/recap.ts';
import type { Broker } from '../broker.ts';
import { anyOf } from '../full-text.ts';
import { sayAsPages } from '../i18n/texts.ts';
import { LONGEST_SESSION, type Session } from '../listening/sessions.ts';
import { migrate, type Position, prepareWrite, type Store } from '../store.ts';
import type { Timelines } from '../timeline/timelines.ts';
import type { RecapChapter, RecapText } from './text.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE recap (
    key INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    chat INTEGER NOT NULL,
    id TEXT NOT NULL,
    kind TEXT NOT NULL,
    status TEXT NOT NULL,
    failure_reason TEXT NOT NULL DEFAULT '',
    content_state TEXT NOT NULL DEFAULT '',
    title TEXT NOT NULL DEFAULT '',
    summary TEXT NOT NULL DEFAULT '',
    body TEXT NOT NULL DEFAULT '',
    chapters TEXT NOT NULL DEFAULT '[]',
    next_steps TEXT NOT NULL DEFAULT '[]',
    started_at INTEGER NOT NULL,
    end_at INTEGER NOT NULL,
    is_read INTEGER NOT NULL DEFAULT 0,
    is_edited INTEGER NOT NULL DEFAULT 0,
    updated_at INTEGER NOT NULL,
    content_version INTEGER NOT NULL DEFAULT 0,
    UNIQUE (listening, id)
  ) STRICT;
  CREATE INDEX recap_by_chat ON recap (chat);
  CREATE INDEX recap_by_change ON recap (account, updated_at);
  CREATE INDEX recap_unwritten ON recap (key) WHERE status = 'processing';
  CREATE VIRTUAL TABLE recap_text USING fts5(
    title, summary, body, content = 'recap', content_rowid = 'key', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  CREATE TRIGGER recap_text_added AFTER INSERT ON recap BEGIN
    INSERT INTO recap_text (rowid, title, summary, body) VALUES (new.key, new.title, new.summary, new.body);
  END;
  CREATE TRIGGER recap_text_removed AFTER DELETE ON recap BEGIN
    INSERT INTO recap_text (recap_text, rowid, title, summary, body) VALUES ('delete', old.key, old.title, old.summary, old.body);
  END;
  CREATE TRIGGER recap_text_changed AFTER UPDATE OF title, summary, body ON recap BEGIN
    INSERT INTO recap_text (recap_text, rowid, title, summary, body) VALUES ('delete', old.key, old.title, old.summary, old.body);
    INSERT INTO recap_text (rowid, title, summary, body) VALUES (new.key, new.title, new.summary, new.body);
  END`,
  `ALTER TABLE recap ADD COLUMN title_before TEXT NOT NULL DEFAULT '';
  ALTER TABLE recap ADD COLUMN updated_before INTEGER NOT NULL DEFAULT 0`,
  `CREATE INDEX recap_of_sessions ON recap (account, end_at, key) WHERE id = '' AND content_state <> 'no_signal';
  CREATE INDEX recap_unread ON recap (account) WHERE id = '' AND is_read = 0 AND status = 'ready' AND content_state <> 'no_signal'`,
  `ALTER TABLE recap ADD COLUMN notes TEXT NOT NULL DEFAULT '';
  ALTER TABLE recap ADD COLUMN is_noted INTEGER NOT NULL DEFAULT 1;
  CREATE INDEX recap_unnoted ON recap (key) WHERE is_noted = 0`,
];

/** Covers a whole session, a whole session that has episodes, one episode, or the stretch that the user has asked for. */
type RecapKind = 'session_full' | 'session_rollup' | 'episode' | 'manual';

interface Row {
  readonly key: number;
  readonly account: number;
  readonly listening: number;
  /** The chat of the session. */
  readonly chat: number;
  /** Empty for the recap of the whole session. */
  readonly id: string;
  readonly kind: RecapKind;
  readonly status: 'processing' | 'ready' | 'failed';
  readonly failure_reason: string;
  readonly content_state: '' | RecapText['content_state'];
  readonly title: string;
  /** Markdown, as the body is. */
  readonly summary: string;
  readonly body: string;
  readonly chapters: string;
  readonly next_steps: string;
  /** The stretch that it covers, in seconds. The end is 0 while the session goes on. */
  readonly started_at: number;
  readonly end_at: number;
  readonly is_read: number;
  /** Users have changed the text. It is theirs from then on. */
  readonly is_edited: number;
  /** In milliseconds. It rises with each change, and an edit names the one that it is based on. */
  readonly updated_at: number;
  /** Since then nobody but Zelu has changed it, so that an edit may be based on any version from there on, and the titles that it had, one a line. */
  readonly updated_before: number;
  readonly title_before: string;
  /** Rises with each change of the text. */
  readonly content_version: number;
  /** What a language model has noted of the talk, as JSON: the text is made of it from then on. */
  readonly notes: string;
  /** 0 while a language model takes notes. */
  readonly is_noted: number;
}

/** The written account of a session, or of a part of it. */
export interface Recap extends Omit<Row, 'chapters' | 'next_steps'> {
  readonly chapters: readonly RecapChapter[];
  readonly next_steps: readonly string[];
}

/** The text that a user can edit. */
type Prose = Pick<Recap, 'title' | 'summary' | 'body'>;

/** Which recap of which session. Without an id it is that of the whole session. */
export interface RecapName {
  readonly chat: number;
  readonly id?: string | undefined;
}

type Change = Partial<
  Pick<
    Recap,
    | 'status'
    | 'kind'
    | 'failure_reason'
    | 'content_state'
    | 'chapters'
    | 'next_steps'
    | 'end_at'
    | 'is_edited'
    | 'title_before'
    | 'updated_before'
    | 'notes'
  > &
    Prose
>;

/** Why a text stays as it is. */
type EditRefusal = 'not_found' | 'not_ready' | 'conflict';

const toRecap = ({ chapters, next_steps, ...row }: Row): Recap => ({
  ...row,
  chapters: JSON.parse(chapters),
  next_steps: JSON.parse(next_steps),
});

/** A recap without its text, as lists and timelines hold it. */
export const toRow = ({ id, kind, status, content_state, title, summary, ...recap }: Recap): RecapListRow =>
  RecapListRow.create({
    ...{ recapId: id, recapKind: kind, episodeId: kind === 'episode' ? id : '', status, contentState: content_state, title, summary },
    startedAt: recap.started_at,
    endAt: recap.end_at,
    read: recap.is_read === 1,
    updatedAt: recap.updated_at,
    contentVersion: recap.content_version,
  });

/** What a recap is called where it has no title. */
export const titleOf = ({ title }: Pick<Recap, 'title'>): string => title || sayAsPages('recap.untitled');

/** All that it says but how it went, as Markdown. The user may have changed it, so that the text holds and not what it was made of. */
export const wholeOf = ({ summary, body }: Pick<Recap, 'summary' | 'body'>): string =>
  [summary, body.replace(/^#+ +(.+)$/gm, '**$1**')].filter(Boolean).join('\n\n');

/** Opens the recap in the application. */
export const addressOf = ({ chat, id }: RecapName): string =>
  `zelu://listening/recap?${new URLSearchParams({ listening_chat_id: String(chat), ...(id && { recap_id: id }) })}`;

/** What was said as a tree: the chapters with their points. */
export const toTree = ({ title, chapters, updated_at: updatedAt }: Recap): RecapFishboneNode[] => {
  const node = { createdAt: updatedAt, updatedAt };
  return chapters.map((chapter, place) => ({
    ...node,
    id: String(place),
    title: chapter.title || title,
    body: '',
    children: chapter.points.map((body, point) => ({ ...node, id: `${place}.${point}`, title: '', body, children: [] })),
  }));
};

/** The recaps of all listening sessions. They go with their session, and so with its chat. */
export class Recaps {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #timelines: Timelines;
  readonly #changes = new Listeners<[Recap]>((failure) => logger.error('A listener to the recaps failed:', failure));
  readonly #writes: ((recap: Recap) => void)[] = [];

  constructor(store: Store, broker: Broker, timelines: Timelines) {
    migrate(store, 'recaps', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#timelines = timelines;
  }

  /** Hears of each recap that was added or changed, once that is stored. */
  onChange(listener: (recap: Recap) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Has a feature write what follows from a recap in the write that adds or changes it. */
  writeAlso(write: (recap: Recap) => void): void {
    this.#writes.push(write);
  }

  /** Those of one session in the order of what they cover. That of the whole session comes last. */
  list(account: number, chat: number): Recap[] {
    const rows = this.#store.prepare<[number, number], Row>(
      "SELECT * FROM recap WHERE chat = ? AND account = ? AND end_at > 0 ORDER BY id = '', started_at, end_at, key",
    );
    return rows.all(chat, account).map(toRecap);
  }

  find(account: number, { chat, id = '' }: RecapName): Recap | undefined {
    const row = this.#store
      .prepare<[number, string, number], Row>('SELECT * FROM recap WHERE chat = ? AND id = ? AND account = ?')
      .get(chat, id, account);
    return row && toRecap(row);
  }

  findByKey(account: number, key: number): Recap | undefined {
    const row = this.#store.prepare<[number, number], Row>('SELECT * FROM recap WHERE key = ? AND account = ?').get(key, account);
    return row && toRecap(row);
  }

  /** Those of the sessions with anything to read that ended after that time, or were first written after it, in their order. */
  endedSince(account: number, time: number): Recap[] {
    const rows = this.#store.prepare<[number, number, number], Row>(
      `SELECT * FROM recap WHERE account = ? AND updated_at >= ? AND (end_at > ? OR content_version = 1) AND id = '' AND status = 'ready' AND content_state <> 'no_signal'
       ORDER BY end_at, key`,
    );
    return rows.all(account, time * 1000, time).map(toRecap);
  }

  /** Those of whole sessions that ended before that, but for sessions in which nobody spoke. The newest comes first. */
  ofSessions(account: number, { time, id }: Position, limit: number): Recap[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM recap WHERE id = '' AND content_state <> 'no_signal' AND account = :account
         AND end_at > 0 AND (end_at, key) < (:time, :id) ORDER BY end_at DESC, key DESC LIMIT :limit`,
    );
    return rows.all({ account, time, id, limit }).map(toRecap);
  }

  /** Those of whole sessions that went on during a span, in their order, but for sessions in which nobody spoke. */
  within(account: number, from: number, to: number): Recap[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM recap WHERE id = '' AND content_state <> 'no_signal' AND account = :account
         AND end_at > :from AND end_at < :to + ${LONGEST_SESSION} AND started_at < :to ORDER BY started_at, key`,
    );
    return rows.all({ account, from, to }).map(toRecap);
  }

  /** How many recaps of sessions the user hasn't read, up to a limit. */
  countUnread(account: number, limit: number): number {
    const count = this.#store.prepare<[number, number], number>(
      `SELECT count(*) FROM (SELECT 1 FROM recap
       WHERE account = ? AND id = '' AND is_read = 0 AND status = 'ready' AND content_state <> 'no_signal' LIMIT ?)`,
    );
    return count.pluck().get(account, limit) ?? 0;
  }

  /** Those of the last sessions, the newest first. */
  latest(account: number, limit: number): Recap[] {
    const rows = this.#store.prepare<[number, number], Row>(
      "SELECT * FROM recap WHERE account = ? AND id = '' AND status = 'ready' ORDER BY started_at DESC LIMIT ?",
    );
    return rows.all(account, limit).map(toRecap);
  }

  /** Those that hold any of the words, the best first. */
  search(account: number, words: readonly string[], limit: number, since = 0): Recap[] {
    if (words.length === 0) return [];
    const rows = this.#store.prepare<[object], Row>(
      `SELECT recap.* FROM recap_text CROSS JOIN recap ON recap.key = recap_text.rowid
       WHERE recap_text MATCH :words AND account = :account AND status = 'ready' AND end_at >= :since
       ORDER BY bm25(recap_text), recap.key DESC LIMIT :limit`,
    );
    return rows.all({ words: anyOf(words), account, limit, since }).map(toRecap);
  }

  /** What a service that ended has left to be written. */
  unwritten(): Recap[] {
    return this.#store.prepare<[], Row>("SELECT * FROM recap WHERE status = 'processing' ORDER BY key").all().map(toRecap);
  }

  /** Those of which a language model was taking notes when the service ended. */
  unnoted(): Recap[] {
    return this.#store.prepare<[], Row>('SELECT * FROM recap WHERE is_noted = 0 ORDER BY key').all().map(toRecap);
  }

  /** Keeps how far a language model has come with its notes. That changes no text yet, and so not `updated_at`. */
  note({ key }: Recap, notes: Partial<Pick<Recap, 'notes' | 'is_noted'>>): void {
    const assignments = Object.keys(notes).map((column) => `${column} = :${column}`);
    this.#store.prepare(`UPDATE recap SET ${assignments.join(', ')} WHERE key = :key`).run({ ...notes, key });
  }

  /** The sessions that ended before there were recaps. */
  endedWithout(): Session[] {
    // Only a join finds them at once: to ask for each session would make every start of the service longer than the last.
    const find = this.#store.prepare<[], Session>(
      "SELECT * FROM listening WHERE end_at > 0 AND NOT EXISTS (SELECT 1 FROM recap WHERE listening = listening.id AND id = '')",
    );
    return find.all();
  }

  /** Notes that a recap of that stretch is to be written. */
  begin({ id: listening, account, chat }: Session, recap: Pick<Recap, 'id' | 'kind' | 'started_at' | 'end_at'>): Recap {
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO recap (account, listening, chat, id, kind, status, started_at, end_at, updated_at)
       VALUES (:account, :listening, :chat, :id, :kind, 'processing', :started_at, :end_at, :time) RETURNING *`,
    );
    return this.#broker.commit(() => this.#changed(insert({ ...recap, account, listening, chat, time: Date.now() })));
  }

  /** Its version rises where its text isn't the same any more. */
  change(recap: Recap, change: Change): Recap {
    const { chapters, next_steps, ...columns } = { title_before: '', updated_before: 0, ...change };
    const lists = Object.entries({ chapters, next_steps }).flatMap(([name, list]) => (list ? [[name, JSON.stringify(list)]] : []));
    const values = { ...columns, ...Object.fromEntries(lists) };
    const hasNewText = (['title', 'summary', 'body'] as const).some((field) => (change[field] ?? recap[field]) !== recap[field]);
    const isFirst = change.status === 'ready' && recap.content_version === 0;
    const assignments = Object.keys(values).map((column) => `${column} = :${column}, `);
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE recap SET ${assignments.join('')}
         updated_at = max(:time, updated_at + 1), content_version = content_version + :step WHERE key = :key RETURNING *`,
    );
    return this.#broker.commit(() =>
      this.#changed(write({ ...values, key: recap.key, time: Date.now(), step: Number(isFirst || hasNewText) })),
    );
  }

  /** Gives it the name of its session. */
  rename(recap: Recap, title: string): Recap {
    return this.rewrite(recap, { title });
  }

  /** Changes what no user has written. Whoever is editing the text meanwhile can still save it. */
  rewrite(recap: Recap, change: Change): Recap {
    const before = recap.updated_before ? recap.title_before.split('\n') : [];
    const title_before = [...new Set([...before, recap.title])].join('\n');
    return this.change(recap, { ...change, title_before, updated_before: recap.updated_before || recap.updated_at });
  }

  /** Replaces the text, unless somebody has changed it since `updatedAt`. */
  edit(account: number, name: RecapName, updatedAt: number, { title, summary, body }: Prose): Recap | EditRefusal {
    const recap = this.find(account, name);
    if (!recap) return 'not_found';
    if (recap.status !== 'ready') return 'not_ready';
    if (recap.updated_at === updatedAt) return this.change(recap, { title, summary, body, is_edited: 1 });
    if (!recap.updated_before || updatedAt < recap.updated_before || updatedAt > recap.updated_at) return 'conflict';
    // Who has left the old title as it was didn't choose it over the new one.
    const isOld = recap.title_before.split('\n').includes(title);
    return this.change(recap, { title: isOld ? recap.title : title, summary, body, is_edited: 1 });
  }

  /** Answers the ids of those that were new until now. */
  markRead(account: number, chat: number, ids: readonly string[]): string[] {
    // Reading leaves `updated_at` as it is, so that an edit that was begun before can still be stored.
    const write = this.#store.prepare<[number, number, string], Row>(
      'UPDATE recap SET is_read = 1 WHERE chat = ? AND account = ? AND is_read = 0 AND id IN (SELECT value FROM json_each(?)) RETURNING *',
    );
    return this.#broker.commit(() => {
      const read = write.all(chat, account, JSON.stringify(ids)).map(toRecap);
      for (const recap of read) this.#show(recap);
      return read.map(({ id }) => id);
    });
  }

  #changed(row: Row | undefined): Recap {
    if (!row) throw new Error('The recap was not written');
    const recap = toRecap(row);
    const { account, listening, chat, id, kind, status, title, content_state: contentState } = recap;
    for (const write of this.#writes) write(recap);
    this.#show(recap);
    this.#broker.emit(account, 'listening', 'summaryReady', String(listening), {
      snapshot: { listeningId: String(listening), chatId: String(chat), startedAt: recap.started_at, endAt: recap.end_at },
      summaryUpdated: status === 'ready',
      recapReady: status === 'ready',
      recapUpdated: recap.content_version > 1,
      ...{ recapId: id, recapKind: kind, episodeId: kind === 'episode' ? id : '', recapTitle: title, contentState, recapStatus: status },
    });
    this.#broker.afterCommit(() => this.#changes.emit(recap));
    return recap;
  }

  /** On the timeline of its session, and to those who list recaps. */
  #show(recap: Recap): void {
    const { account, listening, id, title, status } = recap;
    const row = toRow(recap);
    const detail = { $case: 'recap', recap: row } as const;
    const entry = { id: `recap-${id}`, objectType: 'recap', objectId: id, title, isLoading: status === 'processing', detail };
    // The recap of the whole session contains the timeline, and so is no row of it.
    if (id) this.#timelines.put({ id: listening, account }, entry);
    this.#broker.emit(account, 'listening', 'recapItem', String(listening), { listeningId: String(listening), ...row });
  }
}

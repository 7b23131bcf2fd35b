import type { Broker } from '../broker.ts';
import { fold, stemOf } from '../language/stem.ts';
import { type Output, quoteOf } from '../routines/outputs.ts';
import { migrate, type Position, prepareWrite, type Store } from '../store.ts';
import type { SourceName } from './sources.ts';

const MIGRATIONS = [
  `CREATE TABLE memory_source (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    kind TEXT NOT NULL,
    ref TEXT NOT NULL,
    chat INTEGER NOT NULL,
    is_told INTEGER NOT NULL,
    made_at INTEGER NOT NULL,
    UNIQUE (account, kind, ref)
  ) STRICT;
  CREATE INDEX memory_source_by_chat ON memory_source (chat) WHERE chat > 0;
  CREATE TABLE memory_word (
    account INTEGER NOT NULL,
    stem TEXT NOT NULL,
    source INTEGER NOT NULL REFERENCES memory_source ON DELETE CASCADE,
    form TEXT NOT NULL,
    place INTEGER NOT NULL,
    is_telling INTEGER NOT NULL,
    PRIMARY KEY (account, stem, source)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX memory_word_by_source ON memory_word (source);
  CREATE TABLE topic (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    title TEXT NOT NULL,
    is_forgotten INTEGER NOT NULL DEFAULT 0,
    is_new INTEGER NOT NULL DEFAULT 1,
    active_at INTEGER NOT NULL DEFAULT 0,
    sources INTEGER NOT NULL DEFAULT 0,
    tasks INTEGER NOT NULL DEFAULT 0,
    files INTEGER NOT NULL DEFAULT 0,
    artifacts INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX topic_by_activity ON topic (account, active_at, id) WHERE is_forgotten = 0;
  CREATE TABLE topic_word (
    account INTEGER NOT NULL,
    stem TEXT NOT NULL,
    topic INTEGER NOT NULL REFERENCES topic ON DELETE CASCADE,
    form TEXT NOT NULL,
    PRIMARY KEY (account, stem)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX topic_word_by_topic ON topic_word (topic);
  CREATE TABLE topic_moment (
    topic INTEGER NOT NULL REFERENCES topic ON DELETE CASCADE,
    source INTEGER NOT NULL REFERENCES memory_source ON DELETE CASCADE,
    account INTEGER NOT NULL,
    kind TEXT NOT NULL,
    ref TEXT NOT NULL,
    is_told INTEGER NOT NULL,
    made_at INTEGER NOT NULL,
    passage TEXT NOT NULL,
    PRIMARY KEY (topic, source)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX topic_moment_by_time ON topic_moment (topic, made_at, source);
  CREATE INDEX topic_moment_by_source ON topic_moment (source)`,
  // Which word named a topic was not kept. It is the one that the user reads, else the one that most others came beside. All of a
  // forgotten topic's words keep it away.
  `ALTER TABLE topic_word ADD COLUMN is_naming INTEGER NOT NULL DEFAULT 0;
  UPDATE topic_word SET is_naming = 1 WHERE topic IN (SELECT id FROM topic WHERE is_forgotten = 1) OR stem = (
    SELECT word.stem FROM topic_word word JOIN topic ON topic.id = word.topic JOIN memory_word USING (account, stem)
    WHERE word.topic = topic_word.topic GROUP BY word.stem
    ORDER BY lower(word.form) = lower(title) DESC, total(EXISTS (
      SELECT 1 FROM topic_word other JOIN memory_word beside USING (account, stem)
      WHERE other.topic = word.topic AND other.stem <> word.stem AND beside.source = memory_word.source)) DESC, count(*) DESC LIMIT 1);
  DELETE FROM topic_word WHERE is_naming = 0`,
  `ALTER TABLE topic ADD COLUMN own_title TEXT NOT NULL DEFAULT '';
  UPDATE topic SET own_title = title
    WHERE EXISTS (SELECT 1 FROM topic_word WHERE topic = topic.id AND is_naming = 1 AND lower(form) = lower(title));
  ALTER TABLE topic ADD COLUMN is_telling INTEGER NOT NULL DEFAULT 1`,
  // No search finds what users ask and order, and yet it shows what keeps them busy. What they have had forgotten isn't among it.
  `CREATE TABLE IF NOT EXISTS memory_asked (
    message INTEGER PRIMARY KEY REFERENCES chat_message ON DELETE CASCADE,
    account INTEGER NOT NULL
  ) STRICT`,
];

/** Something that keeps coming back in what the user says and writes. */
export interface Topic {
  readonly id: number;
  readonly account: number;
  /** Its word, until the user names it. */
  readonly title: string;
  /** It has grown since the user opened it. */
  readonly is_new: number;
  /** When its newest source was made, in seconds. */
  readonly active_at: number;
  /** How much belongs to it. What Zelu has made itself is an artifact, and no source. */
  readonly sources: number;
  readonly tasks: number;
  readonly files: number;
  readonly artifacts: number;
}

/** A source as it belongs to a topic. */
export interface Moment extends SourceName {
  readonly source: number;
  readonly is_told: number;
  readonly made_at: number;
  /** What it says of the topic. */
  readonly passage: string;
}

/** Which of a topic's sources are meant. */
export type MomentKind = 'told' | 'said' | 'task' | 'file';

const MOST_QUESTIONS = 10;
const TOP: Position = { time: Number.MAX_SAFE_INTEGER, id: 0 };

const MEANT: Readonly<Record<MomentKind, string>> = {
  told: 'is_told = 1',
  said: "is_told = 1 AND kind <> 'task'",
  task: "kind = 'task'",
  file: "kind = 'file'",
};

/** The topics of all accounts. Forgotten ones stay as marks, so that nothing brings them back. */
export class Topics {
  readonly #store: Store;
  readonly #broker: Broker;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'topics', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
  }

  find(account: number, id: string | number): Topic | undefined {
    const find = this.#store.prepare<[string | number, number], Topic>(
      'SELECT * FROM topic WHERE id = ? AND account = ? AND is_forgotten = 0',
    );
    return find.get(id, account);
  }

  count(account: number): number {
    const count = this.#store
      .prepare<[number], number>('SELECT count(*) FROM topic WHERE account = ? AND is_forgotten = 0 AND is_telling = 1')
      .pluck();
    return count.get(account) ?? 0;
  }

  /** Those whose name holds the text. What was spoken or written of last comes first. */
  list(account: number, limit: number, text = '', after: Position = TOP): Topic[] {
    const rows = this.#store.prepare<[object], Topic>(
      `SELECT * FROM topic WHERE account = :account AND is_forgotten = 0 AND is_telling = 1 AND (active_at, id) < (:time, :id)
       ORDER BY active_at DESC, id DESC`,
    );
    const wanted = fold(text.trim());
    const found: Topic[] = [];
    for (const topic of rows.iterate({ ...after, account })) {
      if (!wanted || fold(topic.title).includes(wanted)) found.push(topic);
      if (found.length === limit) break;
    }
    return found;
  }

  /** Its sources of one kind, the newest first. */
  moments({ id: topic }: Pick<Topic, 'id'>, kind: MomentKind, limit: number, after: Position = TOP): Moment[] {
    const rows = this.#store.prepare<[object], Moment>(
      `SELECT * FROM topic_moment WHERE topic = :topic AND ${MEANT[kind]} AND (made_at, source) < (:time, :id)
       ORDER BY made_at DESC, source DESC LIMIT :limit`,
    );
    return rows.all({ ...after, topic, limit });
  }

  moment({ id }: Pick<Topic, 'id'>, source: string): Moment | undefined {
    return this.#store.prepare<[number, string], Moment>('SELECT * FROM topic_moment WHERE topic = ? AND source = ?').get(id, source);
  }

  /** Those that a source belongs to, the one with the most sources first. */
  ofSource({ account, kind, ref }: SourceName): Topic[] {
    const find = this.#store.prepare<[object], Topic>(
      `SELECT topic.* FROM memory_source JOIN topic_moment ON source = memory_source.id JOIN topic ON topic.id = topic
       WHERE memory_source.account = :account AND memory_source.kind = :kind AND memory_source.ref = :ref AND is_forgotten = 0
       ORDER BY sources DESC, topic.id`,
    );
    return find.all({ account, kind, ref });
  }

  /** The one that names it first, each as it is written best. */
  wordsOf({ id }: Pick<Topic, 'id'>): string[] {
    return this.#store
      .prepare<[number], string>('SELECT form FROM topic_word WHERE topic = ? ORDER BY is_naming DESC, stem')
      .pluck()
      .all(id);
  }

  /** What was asked in its meetings, and kept by a routine since nobody answered it. The newest comes first. */
  openQuestions({ id }: Pick<Topic, 'id'>): string[] {
    const find = this.#store.prepare<[number, number], Pick<Output, 'type' | 'words'>>(
      `SELECT type, words FROM topic_moment
         JOIN listening ON listening.chat = CAST(ref AS INTEGER) JOIN routine_output ON routine_output.listening = listening.id
       WHERE topic = ? AND topic_moment.kind = 'session' AND type = 'question' AND state <> 'withdrawn'
       GROUP BY words ORDER BY max(routine_output.created_at) DESC LIMIT ?`,
    );
    return find.all(id, MOST_QUESTIONS).map(quoteOf);
  }

  /** The one that is named by one of these words and has the others, in any of their forms, or that is called so. */
  named(account: number, words: readonly string[]): Topic | undefined {
    const find = this.#store.prepare<[number, string], Topic & { readonly is_naming: number }>(
      `SELECT topic.*, is_naming FROM topic_word JOIN topic ON topic.id = topic WHERE topic_word.account = ? AND stem = ? AND is_forgotten = 0`,
    );
    const found = words.map((word) => find.get(account, stemOf(word)));
    const [first] = found;
    if (first && found.every((topic) => topic?.id === first.id) && found.some((topic) => topic?.is_naming)) return first;
    const title = fold(words.join(' '));
    return this.list(account, Infinity, title).find((topic) => fold(topic.title) === title);
  }

  // What becomes of them

  /** What Zelu calls it from now on, and whether its page tells anything. The name that the user gave it stays. */
  describe(id: number, title: string, isTelling: boolean): void {
    this.#store
      .prepare('UPDATE topic SET title = iif(title = own_title, :title, title), own_title = :title, is_telling = :isTelling WHERE id = :id')
      .run({ id, title, isTelling: Number(isTelling) });
  }

  /** It keeps its words. */
  rename({ account, id }: Topic, title: string): void {
    this.#broker.commit(() => {
      this.#store.prepare('UPDATE topic SET title = ? WHERE id = ?').run(title, id);
      this.#tell({ account, id }, 'updated');
    });
  }

  /** Only the word that names it keeps it away. The others may come back without it. */
  forget({ account, id }: Topic): void {
    this.#broker.commit(() => {
      this.#store.prepare('DELETE FROM topic_word WHERE topic = ? AND is_naming = 0').run(id);
      this.#store.prepare("UPDATE topic SET is_forgotten = 1, title = '' WHERE id = ?").run(id);
      this.#tell({ account, id }, 'deleted');
    });
  }

  /** The user has seen what is new. */
  open({ account, id, is_new }: Topic): void {
    if (!is_new) return;
    this.#broker.commit(() => {
      this.#store.prepare('UPDATE topic SET is_new = 0 WHERE id = ?').run(id);
      this.#tell({ account, id }, 'updated');
    });
  }

  /** Counts anew what belongs to topics. Those that have `grown` have news; one that nothing belongs to any more goes. */
  recount(changed: readonly number[], grown: readonly number[] = []): void {
    const count = prepareWrite<[object], Topic & { readonly is_forgotten: number }>(
      this.#store,
      `UPDATE topic SET is_new = max(is_new, :isNew), (active_at, sources, tasks, files, artifacts) = (
         SELECT ifnull(max(made_at), 0), total(is_told), total(kind = 'task'), total(kind = 'file' AND is_told), total(NOT is_told)
         FROM topic_moment WHERE topic = id
       ) WHERE id = :id RETURNING *`,
    );
    for (const id of new Set([...changed, ...grown])) {
      const topic = count({ id, isNew: Number(grown.includes(id)) });
      if (!topic || topic.is_forgotten) continue;
      if (topic.sources === 0) this.#store.prepare('DELETE FROM topic WHERE id = ?').run(id);
      this.#tell(topic, topic.sources === 0 ? 'deleted' : 'updated');
    }
  }

  #tell({ account, id }: Pick<Topic, 'account' | 'id'>, kind: string): void {
    this.#broker.emit(account, 'topic', 'unrecognized', String(id), { kind });
  }
}

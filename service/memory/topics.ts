import type { Broker } from '../broker.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { fold, stemOf } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { type Output, quoteOf } from '../routines/outputs.ts';
import { migrate, type Position, prepareWrite, type Store } from '../store.ts';
import type { SourceName, SourceText } from './sources.ts';
import { stemmer, type TopicWord, topicWordsOf } from './topic-words.ts';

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

interface Source extends SourceName {
  readonly id: number;
  readonly is_told: number;
  readonly made_at: number;
}

interface Word extends TopicWord {
  /** The passage that says most with it. */
  readonly place: number;
}

/** With these, a word comes back often enough. */
const FEWEST_SOURCES = 3;
const FEWEST_DAYS = 2;
const MOST_QUESTIONS = 10;
/** As a limit */
const ALL = -1;
const TOP: Position = { time: Number.MAX_SAFE_INTEGER, id: 0 };

/** Whether a source with a word of a topic belongs to that. A long talk doesn't, where a word that is no name came up once. */
const BELONGS = "(is_telling = 1 OR kind IN ('file', 'task') OR topic_word.form <> lower(topic_word.form))";

const MEANT: Readonly<Record<MomentKind, string>> = {
  told: 'is_told = 1',
  said: "is_told = 1 AND kind <> 'task'",
  task: "kind = 'task'",
  file: "kind = 'file'",
};

export interface TopicsOptions {
  readonly read: (source: SourceName) => SourceText | undefined;
  /** The names of those whom an account knows. */
  readonly people: (account: number) => readonly string[];
}

/**
 * The topics of all accounts. A word makes one when it comes back, and all that holds the word belongs to it. A word that
 * comes back mostly beside those of a topic joins them. Forgotten topics stay as marks, so that nothing brings them back.
 */
export class Topics {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #options: TopicsOptions;

  constructor(store: Store, broker: Broker, options: TopicsOptions) {
    migrate(store, 'topics', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    this.#options = options;
  }

  // What belongs to them

  /** Looks at a source that is new, changed or gone, within the write that has made it so. */
  update(name: SourceName): void {
    this.#replace(name, this.#options.read(name));
  }

  /** Within the write that deletes the source. */
  remove(name: SourceName): void {
    this.#replace(name, undefined);
  }

  #replace(name: SourceName, text: SourceText | undefined): void {
    this.#broker.commit(() => {
      const { account, kind, ref } = name;
      const find = this.#store.prepare<[object], Source>(
        'SELECT * FROM memory_source WHERE account = :account AND kind = :kind AND ref = :ref',
      );
      const known = find.get({ account, kind, ref });
      const words = text ? this.#wordsOf(account, text) : [];
      if (known && text && this.#isSame(known, text, words)) return;
      const before = new Set(known && this.#drop(known));
      const grown = text && words.length > 0 ? this.#add(name, text, words) : [];
      this.#refresh(before, grown);
    });
  }

  /** Drops all that goes with a chat, within the write that clears it. */
  clearChat(account: number, chat: number): void {
    this.#broker.commit(() => {
      const find = this.#store.prepare<[number, number], Source>('SELECT * FROM memory_source WHERE chat = ? AND chat > 0 AND account = ?');
      this.#refresh(new Set(find.all(chat, account).flatMap((source) => this.#drop(source))), []);
    });
  }

  #wordsOf(account: number, { passages }: SourceText): Word[] {
    const people = new Set(this.#options.people(account).flatMap((name) => name.toLowerCase().split(/\s+/)));
    const words = topicWordsOf(passages.join('\n'), people);
    const places = placesOf(passages, new Set(words.map(({ stem }) => stem)));
    return words.map((word) => ({ ...word, place: places.get(word.stem) ?? 0 }));
  }

  /** Sessions and tasks change without saying anything else. Another version of a file may differ in its numbers alone. */
  #isSame({ id, kind, made_at }: Source, { madeAt }: SourceText, words: readonly Word[]): boolean {
    if (kind === 'file' || made_at !== madeAt) return false;
    const known = this.#store.prepare<[number], string>('SELECT stem FROM memory_word WHERE source = ?').pluck().all(id);
    const stems = new Set(words.map(({ stem }) => stem));
    return known.length === stems.size && known.every((stem) => stems.has(stem));
  }

  /** Answers the topics that it belonged to. */
  #drop({ id }: Source): number[] {
    const topics = this.#store.prepare<[number], number>('SELECT topic FROM topic_moment WHERE source = ?').pluck().all(id);
    this.#store.prepare('DELETE FROM memory_source WHERE id = ?').run(id);
    return topics;
  }

  /** Answers the topics that it belongs to. */
  #add({ account, kind, ref }: SourceName, { chat, madeAt, isTold }: SourceText, words: readonly Word[]): number[] {
    const insert = prepareWrite<[object], Source>(
      this.#store,
      `INSERT INTO memory_source (account, kind, ref, chat, is_told, made_at)
       VALUES (:account, :kind, :ref, :chat, :isTold, :madeAt) RETURNING *`,
    );
    const source = insert({ account, kind, ref, chat, madeAt, isTold: Number(isTold) });
    if (!source) throw new Error('The source was not written');
    const keep = this.#store.prepare('INSERT INTO memory_word (account, stem, source, form, place, is_telling) VALUES (?, ?, ?, ?, ?, ?)');
    for (const { stem, form, place, isTelling } of words) keep.run(account, stem, source.id, form, place, Number(isTelling));
    const telling = words.filter(({ isTelling }) => isTold && isTelling).map(({ stem }) => stem);
    const others = this.#makeTopics(account, telling);
    const joined = new Map([source, ...others].map((each) => [each.id, each]));
    for (const each of joined.values()) this.#quote(each);
    return this.#store.prepare<[number], number>('SELECT topic FROM topic_moment WHERE source = ?').pluck().all(source.id);
  }

  /**
   * Makes topics of those words that have come back often enough, or has them join the one that they belong to. Answers all in
   * these topics that holds the words.
   */
  #makeTopics(account: number, stems: readonly string[]): Source[] {
    const isKnown = this.#store.prepare<[number, string]>('SELECT 1 FROM topic_word WHERE account = ? AND stem = ?');
    const find = this.#store.prepare<[number, string, number], Source & { readonly form: string; readonly day: string }>(
      `SELECT memory_source.*, form, date(made_at, 'unixepoch', 'localtime') AS day
       FROM memory_word JOIN memory_source ON memory_source.id = source
       WHERE memory_word.account = ? AND stem = ? AND is_told = 1 AND is_telling = 1 ORDER BY source DESC LIMIT ?`,
    );
    const keep = this.#store.prepare('INSERT INTO topic_word (account, stem, topic, form) VALUES (?, ?, ?, ?)');
    const join = this.#store.prepare(
      `INSERT OR IGNORE INTO topic_moment (topic, source, account, kind, ref, is_told, made_at, passage)
       SELECT :topic, id, memory_source.account, kind, ref, is_told, made_at, '' FROM memory_word JOIN memory_source ON memory_source.id = source
         JOIN topic_word USING (account, stem)
       WHERE memory_word.account = :account AND stem = :stem AND ${BELONGS}`,
    );
    const holders = this.#store.prepare<[object], Source>(
      `SELECT memory_source.* FROM memory_word JOIN topic_moment USING (source) JOIN memory_source ON memory_source.id = source
       WHERE memory_word.account = :account AND stem = :stem AND topic = :topic`,
    );
    const homeOf = this.#homeFinder();
    return stems.flatMap((stem) => {
      if (isKnown.get(account, stem)) return [];
      // The newest are enough: had those before them been from two days, there would be a topic already.
      const newest = find.all(account, stem, FEWEST_SOURCES);
      if (newest.length < FEWEST_SOURCES || new Set(newest.map(({ day }) => day)).size < FEWEST_DAYS) return [];
      const sources = find.all(account, stem, ALL);
      const form = bestForm(sources.map((source) => source.form));
      const topic = homeOf(sources) ?? this.#create(account, capitalized(form));
      keep.run(account, stem, topic, form);
      join.run({ topic, account, stem });
      return holders.all({ topic, account, stem });
    });
  }

  /** Finds the topic that most of some sources belong to already. */
  #homeFinder(): (sources: readonly Source[]) => number | undefined {
    const find = this.#store.prepare<[string], { topic: number; count: number }>(
      `SELECT topic, count(*) AS count FROM topic_moment WHERE source IN (SELECT value FROM json_each(?))
       GROUP BY topic ORDER BY count DESC, topic LIMIT 1`,
    );
    return (sources) => {
      const home = find.get(JSON.stringify(sources.map(({ id }) => id)));
      return home && home.count > sources.length / 2 ? home.topic : undefined;
    };
  }

  #create(account: number, title: string): number {
    return Number(this.#store.prepare('INSERT INTO topic (account, title) VALUES (?, ?)').run(account, title).lastInsertRowid);
  }

  /** Keeps what a source says of each topic that it belongs to. */
  #quote(source: Source): void {
    const find = this.#store.prepare<[number], Pick<Word, 'form' | 'place'> & { readonly topic: number }>(
      `SELECT topic, topic_word.form, place FROM memory_word JOIN topic_word USING (account, stem) JOIN memory_source ON memory_source.id = source
       WHERE source = ? AND ${BELONGS}`,
    );
    const words = find.all(source.id);
    if (words.length === 0) return;
    const { passages = [] } = this.#options.read(source) ?? {};
    const write = this.#store.prepare(
      `INSERT OR REPLACE INTO topic_moment (topic, source, account, kind, ref, is_told, made_at, passage)
       VALUES (:topic, :id, :account, :kind, :ref, :is_told, :made_at, :passage)`,
    );
    for (const topic of new Set(words.map((word) => word.topic))) {
      const own = words.filter((word) => word.topic === topic);
      const forms = own.map(({ form }) => form);
      const text = passages[mostFrequent(own.map(({ place }) => place)) ?? 0] ?? '';
      const sentences = sentencesOfFile(text.replaceAll('**', ''));
      write.run({ ...source, topic, passage: withNames(passageOf(sentences, forms), forms) });
    }
  }

  /** Counts anew what belongs to topics that something has left or joined. One that nothing belongs to any more goes. */
  #refresh(left: ReadonlySet<number>, joined: readonly number[]): void {
    const count = prepareWrite<[object], Topic & { readonly is_forgotten: number }>(
      this.#store,
      `UPDATE topic SET is_new = max(is_new, :isNew), (active_at, sources, tasks, files, artifacts) = (
         SELECT ifnull(max(made_at), 0), total(is_told), total(kind = 'task'), total(kind = 'file' AND is_told), total(NOT is_told)
         FROM topic_moment WHERE topic = id
       ) WHERE id = :id RETURNING *`,
    );
    for (const id of new Set([...left, ...joined])) {
      const topic = count({ id, isNew: Number(!left.has(id)) });
      if (!topic || topic.is_forgotten) continue;
      if (topic.sources === 0) this.#store.prepare('DELETE FROM topic WHERE id = ?').run(id);
      this.#tell(topic, topic.sources === 0 ? 'deleted' : 'updated');
    }
  }

  #tell({ account, id }: Pick<Topic, 'account' | 'id'>, kind: string): void {
    this.#broker.emit(account, 'topic', 'unrecognized', String(id), { kind });
  }

  // What there is

  find(account: number, id: string | number): Topic | undefined {
    const find = this.#store.prepare<[string | number, number], Topic>(
      'SELECT * FROM topic WHERE id = ? AND account = ? AND is_forgotten = 0',
    );
    return find.get(id, account);
  }

  count(account: number): number {
    const count = this.#store.prepare<[number], number>('SELECT count(*) FROM topic WHERE account = ? AND is_forgotten = 0').pluck();
    return count.get(account) ?? 0;
  }

  /** Those whose name holds the text. What was spoken or written of last comes first. */
  list(account: number, limit: number, text = '', after: Position = TOP): Topic[] {
    const rows = this.#store.prepare<[object], Topic>(
      `SELECT * FROM topic WHERE account = :account AND is_forgotten = 0 AND (active_at, id) < (:time, :id)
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

  /** As they are written most often. */
  wordsOf({ id }: Pick<Topic, 'id'>): string[] {
    return this.#store.prepare<[number], string>('SELECT form FROM topic_word WHERE topic = ?').pluck().all(id);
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

  /** Those that have all of these words, in any of their forms, or are called so. */
  named(account: number, words: readonly string[]): Topic | undefined {
    const find = this.#store.prepare<[number, string], Topic>(
      `SELECT topic.* FROM topic_word JOIN topic ON topic.id = topic WHERE topic_word.account = ? AND stem = ? AND is_forgotten = 0`,
    );
    const found = words.map((word) => find.get(account, stemOf(word)));
    const [first] = found;
    if (first && found.every((topic) => topic?.id === first.id)) return first;
    const title = fold(words.join(' '));
    return this.list(account, 1, title).find((topic) => fold(topic.title) === title);
  }

  // What the user does with them

  /** It keeps its words. */
  rename({ account, id }: Topic, title: string): void {
    this.#broker.commit(() => {
      this.#store.prepare('UPDATE topic SET title = ? WHERE id = ?').run(title, id);
      this.#tell({ account, id }, 'updated');
    });
  }

  forget({ account, id }: Topic): void {
    this.#broker.commit(() => {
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
}

/** A recogniser writes "lisbon". So do web addresses, which must stay as they are. */
const withNames = (text: string, words: readonly string[]): string =>
  words
    .filter((word) => word !== word.toLowerCase())
    .reduce((named, name) => named.replace(new RegExp(`(?<![\\p{L}/.@_=-])${name.toLowerCase()}(?!\\p{L})`, 'gu'), name), text);

/** For each stem the passage that holds it beside the most others. */
function placesOf(passages: readonly string[], stems: ReadonlySet<string>): Map<string, number> {
  const places = new Map<string, { readonly place: number; readonly held: number }>();
  const stemOfWord = stemmer();
  for (const [place, passage] of passages.entries()) {
    const held = new Set((passage.match(/\p{L}[\p{L}-]+/gu) ?? []).map(stemOfWord).filter((stem) => stems.has(stem)));
    for (const stem of held) if (held.size > (places.get(stem)?.held ?? 0)) places.set(stem, { place, held: held.size });
  }
  return new Map([...places].map(([stem, { place }]) => [stem, place]));
}

function mostFrequent<T>(values: readonly T[]): T | undefined {
  const counts = new Map<T, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].toSorted(([, one], [, other]) => other - one)[0]?.[0];
}

/** A name rather than what a recogniser writes small, and "launch" rather than "launches". */
const bestForm = (forms: readonly string[]): string =>
  forms.toSorted(
    (one, other) => Number(one === one.toLowerCase()) - Number(other === other.toLowerCase()) || one.length - other.length,
  )[0] ?? '';

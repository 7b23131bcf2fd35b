import type { ServiceContext } from '../context.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { capitalized } from '../language/wording.ts';
import { prepareWrite, type Store } from '../store.ts';
import { readSource, type SourceName, type SourceStores, type SourceText } from './sources.ts';
import { stemmer, type TopicWord, topicWordsOf } from './topic-words.ts';

type Context = SourceStores & Pick<ServiceContext, 'broker' | 'people' | 'topics'>;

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
/** As a limit */
const ALL = -1;

/** Whether a source with a word of a topic belongs to that. A long talk doesn't, where a word that is no name came up once. */
const BELONGS = "(is_telling = 1 OR kind IN ('file', 'task') OR topic_word.form <> lower(topic_word.form))";

/**
 * Makes topics of what the user says and writes. A word makes one when it comes back, and all that holds the word belongs to
 * it. A word that comes back mostly beside those of a topic joins them.
 */
export class TopicGatherer {
  readonly #store: Store;
  readonly #context: Context;

  constructor(context: Context) {
    this.#store = context.store;
    this.#context = context;
  }

  /** Looks at a source that is new, changed or gone, within the write that has made it so. */
  update(name: SourceName): void {
    this.#replace(name, readSource(name, this.#context));
  }

  /** Within the write that deletes the source. */
  remove(name: SourceName): void {
    this.#replace(name, undefined);
  }

  #replace(name: SourceName, text: SourceText | undefined): void {
    this.#context.broker.commit(() => {
      const { account, kind, ref } = name;
      const find = this.#store.prepare<[object], Source>(
        'SELECT * FROM memory_source WHERE account = :account AND kind = :kind AND ref = :ref',
      );
      const known = find.get({ account, kind, ref });
      const words = text ? this.#wordsOf(account, text) : [];
      if (known && text && this.#isSame(known, text, words)) return;
      const before = new Set(known && this.#drop(known));
      const grown = text && words.length > 0 ? this.#add(name, text, words) : [];
      this.#context.topics.recount(before, grown);
    });
  }

  /** Drops all that goes with a chat, within the write that clears it. */
  clearChat(account: number, chat: number): void {
    this.#context.broker.commit(() => {
      const find = this.#store.prepare<[number, number], Source>('SELECT * FROM memory_source WHERE chat = ? AND chat > 0 AND account = ?');
      this.#context.topics.recount(new Set(find.all(chat, account).flatMap((source) => this.#drop(source))), []);
    });
  }

  #wordsOf(account: number, { passages }: SourceText): Word[] {
    const people = new Set(this.#context.people.names(account).flatMap((name) => name.toLowerCase().split(/\s+/)));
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
    const { passages = [] } = readSource(source, this.#context) ?? {};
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

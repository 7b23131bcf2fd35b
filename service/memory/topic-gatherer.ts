import { DAY_SECONDS } from '../../common/wall-clock.ts';
import type { ServiceContext } from '../context.ts';
import { passageOf, sentencesOfFile } from '../language/passage.ts';
import { fold } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import { prepareWrite, type Store } from '../store.ts';
import { consideredNames, withoutNames } from './considered-names.ts';
import { headOf, mattersIn } from './matters.ts';
import { isFamilyName, isSomebody, withoutOthersRelatives, withoutRelatives } from './somebody.ts';
import { readSource, type SourceName, type SourceStores, type SourceText } from './sources.ts';
import { isThingIn } from './thing-words.ts';
import { passagesOf, titleOf } from './topic-name.ts';
import { TopicQuotes } from './topic-quotes.ts';
import { stemmer, type TopicWord, topicWordsOf } from './topic-words.ts';
import { lastingIn } from './understood-later.ts';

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

/** A source that holds a word which comes back. */
interface Holder extends Source {
  readonly form: string;
  readonly day: string;
  /** 2 where something begins with the word. */
  readonly is_telling: number;
}

interface KnownWord {
  readonly topic: number;
  readonly form: string;
  readonly is_naming: number;
}

interface Changes {
  readonly changed: Iterable<number>;
  /** The topics that the new source belongs to. */
  readonly grown: readonly number[];
}
const UNCHANGED: Changes = { changed: [], grown: [] };

/** With these, a word comes back often enough. */
const FEWEST_SOURCES = 3;
const FEWEST_DAYS = 2;
/** Whatever matters comes back within a month. With the years, every word does. */
const CLOSE_SECONDS = 30 * DAY_SECONDS;
const WEEK_SECONDS = 7 * DAY_SECONDS;
/** Where a word belongs shows in what was said with it lately. */
const MOST_HOLDERS = 30;
/** A word joins a topic when so much of what holds it belongs there, and stays while more than half does. In between it waits. */
const JOINS = 3 / 4;
const STAYS = 1 / 2;

/** By then, anybody shows who they are. */
const MOST_READ = 10;
/** So many of the sources begin something with a common word that names a topic. */
const LEAST_FIRST = 1 / 2;
/** What so many talks come back to matters, however little is written of it. */
const FEWEST_TALKS = 2;

/** Whether a word counts that a source shares with a topic. In a long talk it doesn't, where it is no name and came up once. */
const COUNTS = "(is_telling > 0 OR kind IN ('file', 'task') OR topic_word.form <> lower(topic_word.form))";

/**
 * Makes topics of what the user says and writes. A word that comes back names one, unless it mostly stands beside the name of
 * another: then it joins that. What holds the name belongs to a topic, and so does what holds two of the words that have joined.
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
      const considered = text ? this.#consideredNames(account) : [];
      const words = text ? this.#wordsOf(account, text, considered) : [];
      if (known && text && this.#isSame(known, text, words)) return;
      const before = new Set(known && this.#drop(known));
      const { changed, grown } = text && words.length > 0 ? this.#add(name, text, words, considered) : UNCHANGED;
      const joined = grown.filter((topic) => !before.has(topic));
      this.#context.topics.recount([...before, ...changed], joined);
    });
  }

  /** Looks at all sources again, with the names that topics have. Those that nothing belongs to any more go. */
  gatherAnew(): void {
    this.#context.broker.commit(() => {
      const accounts = this.#store.prepare<[], number>('SELECT DISTINCT account FROM topic').pluck().all();
      const before = this.#store.prepare<[number], number>('SELECT id FROM topic WHERE account = ?').pluck();
      const sources = this.#store.prepare<[number], Source>('SELECT * FROM memory_source WHERE account = ?');
      // A topic is named by what is said most, and the rest joins it.
      const stems = this.#store.prepare<[number, number], string>(
        `SELECT stem FROM memory_word JOIN memory_source ON memory_source.id = source
         WHERE memory_word.account = ? AND is_told = 1 AND is_telling > 0 GROUP BY stem HAVING count(*) >= ? ORDER BY count(*) DESC, stem`,
      );
      for (const account of accounts) {
        const known = before.all(account);
        const found = stems.pluck().all(account, FEWEST_SOURCES);
        const changed = this.#gather(account, sources.all(account), found, this.#consideredNames(account));
        this.#context.topics.recount([...known, ...changed]);
      }
    });
  }

  /** Drops all that goes with a chat, within the write that clears it. */
  clearChat(account: number, chat: number): void {
    this.#context.broker.commit(() => {
      const find = this.#store.prepare<[number, number], Source>('SELECT * FROM memory_source WHERE chat = ? AND chat > 0 AND account = ?');
      this.#context.topics.recount(find.all(chat, account).flatMap((source) => this.#drop(source)));
    });
  }

  /** Nothing is called by these yet. */
  #consideredNames(account: number): readonly string[] {
    return consideredNames(account, this.#context.chats.messages);
  }

  #wordsOf(account: number, { title, passages: all, isOfOthers }: SourceText, considered: readonly string[]): Word[] {
    const passages = all.map((passage, place) =>
      withoutNames(isOfOthers(place) ? withoutRelatives(passage) : withoutOthersRelatives(passage), considered),
    );
    const people = new Set(this.#context.people.names(account).flatMap((name) => name.toLowerCase().split(/\s+/)));
    const words = topicWordsOf(passages.join('\n'), people, title);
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
    const topics = this.#topicsOf({ id });
    this.#store.prepare('DELETE FROM memory_source WHERE id = ?').run(id);
    return topics;
  }

  #add(
    { account, kind, ref }: SourceName,
    { chat, madeAt, isTold }: SourceText,
    words: readonly Word[],
    considered: readonly string[],
  ): Changes {
    const insert = prepareWrite<[object], Source>(
      this.#store,
      `INSERT INTO memory_source (account, kind, ref, chat, is_told, made_at)
       VALUES (:account, :kind, :ref, :chat, :isTold, :madeAt) RETURNING *`,
    );
    const source = insert({ account, kind, ref, chat, madeAt, isTold: Number(isTold) });
    if (!source) throw new Error('The source was not written');
    const keep = this.#store.prepare('INSERT INTO memory_word (account, stem, source, form, place, is_telling) VALUES (?, ?, ?, ?, ?, ?)');
    for (const { stem, form, place, isTelling, isFirst } of words)
      keep.run(account, stem, source.id, form, place, Number(isTelling) + Number(isTelling && isFirst));
    const telling = words.filter(({ isTelling }) => isTold && isTelling).map(({ stem }) => stem);
    const changed = this.#gather(account, [source], telling, considered);
    return { changed, grown: this.#topicsOf(source) };
  }

  /** Finds the topics of an account's sources, after some of their words have come back. Answers those that have changed. */
  #gather(account: number, sources: readonly Source[], stems: Iterable<string>, considered: readonly string[]): Set<number> {
    const placed = new Map<number, Source>();
    const changed = new Set<number>();
    const place = (some: readonly Source[]) => {
      for (const source of some) placed.set(source.id, source);
      for (const topic of this.#place(some)) changed.add(topic);
    };
    place(sources);
    for (const stem of stems) place(this.#settle(account, stem));
    for (const source of placed.values()) this.#quote(source);
    if (changed.size === 0) return changed;
    // Whose name it is may show only later.
    const people = new Set(this.#context.people.names(account).flatMap((each) => fold(each).split(/\s+/)));
    for (const id of changed) this.#describe({ id, account }, people, considered);
    return changed;
  }

  /** Calls a topic by its thing, and shows none of which nothing is known that still holds. */
  #describe(topic: { readonly id: number; readonly account: number }, people: ReadonlySet<string>, considered: readonly string[]): void {
    const { topics } = this.#context;
    const [name] = topics.wordsOf(topic);
    if (!name) return;
    const passages = passagesOf(topic, topics).map((passage) => withoutNames(passage, considered));
    const isPerson = people.has(fold(name)) || (isName(name) && isSomebody(name, passages));
    const title = titleOf(name, passages);
    const isThing = isFamilyName(name) || isThingIn(title, name, passages);
    const isTelling = !isPerson && isThing && new TopicQuotes(topic, this.#context).isTelling();
    topics.describe(topic.id, title, isTelling);
  }

  /**
   * Has a word that has come back often enough name a topic, or join the one that it belongs to. Answers the sources that have
   * to be looked at again.
   */
  #settle(account: number, stem: string): Source[] {
    const findKnown = this.#store.prepare<[number, string], KnownWord>(
      'SELECT topic, form, is_naming FROM topic_word WHERE account = ? AND stem = ?',
    );
    const known = findKnown.get(account, stem);
    // What was said of a forgotten topic makes no other one.
    const find = this.#store.prepare<[number, string, number], Holder>(
      `SELECT memory_source.*, form, is_telling, date(made_at, 'unixepoch', 'localtime') AS day
       FROM memory_word JOIN memory_source ON memory_source.id = source
       WHERE memory_word.account = ? AND stem = ? AND is_told = 1 AND is_telling > 0
         AND NOT EXISTS (SELECT 1 FROM topic_moment JOIN topic ON topic.id = topic WHERE source = memory_source.id AND is_forgotten = 1)
       ORDER BY source DESC LIMIT ?`,
    );
    const holders = find.all(account, stem, MOST_HOLDERS);
    const isBack = cameBack(holders);
    if (!known && !isBack) return [];
    const form = bestForm(holders, known?.form);
    const home = known && (known.is_naming || !isBack) ? { topic: known.topic, share: 1 } : this.#homeOf(holders);
    const isHeld = home !== undefined && home.share > STAYS;
    // What is in everything matters by itself, beside whatever else these are about.
    const isOwn = !known && (home?.share ?? 0) < JOINS && isEverywhere(holders);
    const isAtHome = isHeld && !isOwn;
    if (isAtHome && (known ? known.form === form && known.topic === home.topic : home.share < JOINS)) return [];
    if (!isAtHome && !known?.is_naming && !this.#canName(form, holders)) return [];
    const topic = isAtHome ? home.topic : this.#create(account, capitalized(form));
    const keep = this.#store.prepare('INSERT OR REPLACE INTO topic_word (account, stem, topic, form, is_naming) VALUES (?, ?, ?, ?, ?)');
    const isNaming = !isAtHome || known?.is_naming === 1 || (saysWhich(form) && this.#isBetterName(topic, holders));
    if (isNaming && isAtHome) this.#store.prepare('UPDATE topic_word SET is_naming = 0 WHERE topic = ?').run(topic);
    keep.run(account, stem, topic, form, Number(isNaming));
    const all = this.#store.prepare<[number, string], Source>(
      'SELECT memory_source.* FROM memory_word JOIN memory_source ON memory_source.id = source WHERE memory_word.account = ? AND stem = ?',
    );
    return all.all(account, stem);
  }

  /** What is only mentioned on the way, like the kitchen, names no topic, and neither does somebody. */
  #canName(form: string, holders: readonly Holder[]): boolean {
    const talks = holders.filter(({ kind }) => kind === 'session').length;
    const first = holders.filter(({ kind, is_telling }) => is_telling > 1 || (kind === 'session' && talks >= FEWEST_TALKS)).length;
    const texts = holders.slice(0, MOST_READ).map((source) => readSource(source, this.#context)?.passages.join('\n') ?? '');
    // "Wedding cake" is one wherever it stands.
    const isMatter = isName(form) || isEverywhere(holders) || first >= holders.length * LEAST_FIRST || titleOf(form, texts).includes(' ');
    return isMatter && !isSomebody(form, texts);
  }

  /** Finds the topic whose name most of some sources hold, and how many of them do. */
  #homeOf(sources: readonly Source[]): { readonly topic: number; readonly share: number } | undefined {
    const find = this.#store.prepare<[string], { topic: number; count: number }>(
      `SELECT topic, count(*) AS count FROM topic_moment JOIN topic_word USING (account, topic) JOIN memory_word USING (account, stem, source)
       WHERE source IN (SELECT value FROM json_each(?)) AND is_naming = 1 GROUP BY topic ORDER BY count DESC, topic LIMIT 1`,
    );
    const home = find.get(JSON.stringify(sources.map(({ id }) => id)));
    return home && { topic: home.topic, share: home.count / sources.length };
  }

  /** "Wharfedale" says more than the knee that hurts there, once most of what is known of both has it. */
  #isBetterName(topic: number, holders: readonly Holder[]): boolean {
    const { topics } = this.#context;
    const [name = ''] = topics.wordsOf({ id: topic });
    const held = new Set(holders.map(({ id }) => id));
    const moments = topics.moments({ id: topic }, 'told', MOST_HOLDERS);
    const shared = moments.filter(({ source }) => held.has(source)).length;
    return !saysWhich(name) && shared >= moments.length * JOINS && this.#canName(holders[0]?.form ?? '', holders);
  }

  #create(account: number, title: string): number {
    return Number(
      this.#store.prepare('INSERT INTO topic (account, title, own_title) VALUES (?, ?, ?)').run(account, title, title).lastInsertRowid,
    );
  }

  #topicsOf({ id }: Pick<Source, 'id'>): number[] {
    return this.#store.prepare<[number], number>('SELECT topic FROM topic_moment WHERE source = ?').pluck().all(id);
  }

  /** Puts sources into the topics that they belong to, and into no others. Answers both those before and those now. */
  #place(sources: readonly Source[]): Set<number> {
    if (sources.length === 0) return new Set();
    const ids = JSON.stringify(sources.map(({ id }) => id));
    const some = '(SELECT value FROM json_each(?))';
    const topics = this.#store.prepare<[string], number>(`SELECT DISTINCT topic FROM topic_moment WHERE source IN ${some}`).pluck();
    const before = topics.all(ids);
    this.#store.prepare(`DELETE FROM topic_moment WHERE source IN ${some}`).run(ids);
    const put = this.#store.prepare(
      `INSERT INTO topic_moment (topic, source, account, kind, ref, is_told, made_at, passage)
       SELECT topic, source, memory_source.account, kind, ref, is_told, made_at, ''
       FROM memory_word JOIN topic_word USING (account, stem) JOIN memory_source ON memory_source.id = source
       WHERE source IN ${some} AND ${COUNTS} GROUP BY source, topic HAVING max(is_naming) = 1 OR count(*) > 1`,
    );
    put.run(ids);
    return new Set([...before, ...topics.all(ids)]);
  }

  /** Keeps what a source says of each topic that it belongs to. */
  #quote(source: Source): void {
    const find = this.#store.prepare<[number], Pick<Word, 'form' | 'place'> & Pick<KnownWord, 'topic' | 'is_naming'>>(
      `SELECT topic, topic_word.form, place, is_naming
       FROM topic_moment JOIN topic_word USING (account, topic) JOIN memory_word USING (account, stem, source)
       WHERE source = ? AND ${COUNTS} ORDER BY is_naming DESC`,
    );
    const words = find.all(source.id);
    if (words.length === 0) return;
    const { passages = [] } = readSource(source, this.#context) ?? {};
    const write = this.#store.prepare('UPDATE topic_moment SET passage = ? WHERE topic = ? AND source = ?');
    for (const topic of new Set(words.map((word) => word.topic))) {
      const held = words.filter((word) => word.topic === topic);
      // What is said with the name tells most of the topic.
      const own = held[0]?.is_naming ? held.slice(0, 1) : held;
      const forms = own.map(({ form }) => form);
      const heads = forms.map(headOf);
      const most = passages[mostFrequent(own.map(({ place }) => place)) ?? 0] ?? '';
      // Little of a talk can be understood without the rest of it.
      const isClear = (passage: string) => lastingIn(passage, heads, { isOwn: false }).length > 0;
      const text = source.kind !== 'session' || isClear(most) ? most : (passages.findLast(isClear) ?? most);
      const sentences = sentencesOfFile(text.replaceAll('**', '').replace(HEADING, '$&:'));
      write.run(withNames(passageOf(sentences, heads), forms), topic, source.id);
    }
  }
}

/** It ends without a stop, and what follows would go on with it. */
const HEADING = /^[ \t]*#{1,6}[ \t].*[\p{L}\p{N})](?=[ \t]*\n)/gmu;

/** A recogniser writes "lisbon". So do web addresses, which must stay as they are. */
const withNames = (text: string, words: readonly string[]): string =>
  words
    .filter((word) => word !== word.toLowerCase())
    .reduce((named, name) => named.replace(new RegExp(`(?<![\\p{L}/.@_=-])${name.toLowerCase()}(?!\\p{L})`, 'gu'), name), text);

/** Whether some of the sources are close enough to each other, and not all of one day. */
function cameBack(holders: readonly Holder[]): boolean {
  const sorted = holders.toSorted((one, other) => one.made_at - other.made_at);
  return sorted.some(({ made_at }, at) => {
    const close = sorted.slice(at).filter((other) => other.made_at - made_at <= CLOSE_SECONDS);
    return close.length >= FEWEST_SOURCES && new Set(close.map(({ day }) => day)).size >= FEWEST_DAYS;
  });
}

/** Whether a message, a meeting and a file of one week hold it. */
function isEverywhere(holders: readonly Holder[]): boolean {
  const isClose = (one: Holder, other: Holder) => Math.abs(one.made_at - other.made_at) <= WEEK_SECONDS;
  const has = (kind: Holder['kind'], note: Holder) => holders.some((other) => other.kind === kind && isClose(note, other));
  return holders.some((note) => note.kind === 'note' && has('session', note) && has('file', note));
}

/** For each stem the passage that holds it beside the most others. */
function placesOf(passages: readonly string[], stems: ReadonlySet<string>): Map<string, number> {
  const places = new Map<string, { readonly place: number; readonly held: number }>();
  const stemOfWord = stemmer();
  for (const [place, passage] of passages.entries()) {
    const words = (passage.match(/\p{L}[\p{L}-]+/gu) ?? []).map(stemOfWord);
    const held = new Set([...words, ...mattersIn(passage).map(({ stem }) => stem)].filter((stem) => stems.has(stem)));
    for (const stem of held) if (held.size > (places.get(stem)?.held ?? 0)) places.set(stem, { place, held: held.size });
  }
  return new Map([...places].map(([stem, { place }]) => [stem, place]));
}

function mostFrequent<T>(values: readonly T[]): T | undefined {
  const counts = new Map<T, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return [...counts].toSorted(([, one], [, other]) => other - one)[0]?.[0];
}

const isName = (form: string) => form !== form.toLowerCase();
/** So does "summer fair", and "rolls" doesn't. */
const saysWhich = (form: string) => isName(form) || form.includes(' ');
/** At the beginning of a sentence nobody sees that a word is a name: whoever writes one shows it so often. */
const NAMED_OF_WRITTEN = 1 / 4;

/**
 * The one that is said most, else "launch" rather than "launches", and a name with its capital. A recogniser that writes all small
 * says nothing about that.
 */
function bestForm(holders: readonly Holder[], known: string | undefined): string {
  const forms = [...holders.map(({ form }) => form), ...(known ? [known] : [])];
  const names = forms.filter(isName);
  const written = holders.filter(({ kind, form }) => kind !== 'session' && !isName(form));
  const meant = names.length > written.length * NAMED_OF_WRITTEN ? names : forms.filter((form) => !isName(form));
  return mostFrequent(meant.toSorted((one, other) => one.length - other.length)) ?? '';
}

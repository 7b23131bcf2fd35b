import type { ServiceContext } from '../context.ts';
import { anyBeginning } from '../full-text.ts';
import { sentencesOf, withRelated, wordsBegunIn } from '../language/language.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import type { Recap } from './recaps.ts';

type Sources = Pick<ServiceContext, 'store' | 'listenings' | 'transcripts' | 'timelines' | 'speakers'>;

/** What must be known of a recap to say where it holds something. */
export type FoundRecap = Pick<Recap, 'key' | 'account' | 'listening' | 'id' | 'started_at' | 'end_at' | 'summary' | 'body'>;

type Place = Pick<Recap, 'key' | 'id' | 'started_at' | 'end_at'>;

/** Something that was said or captured, with how many of the words it holds. */
interface Holder {
  readonly kind: 'paragraph' | 'capture';
  readonly id: number | string;
  readonly count: number;
}

/** The recaps of an account that a search finds: by their texts, and by what was said and captured meanwhile, and by who spoke. */
export class RecapSearch {
  readonly #sources: Sources;
  readonly #account: number;
  readonly #words: readonly string[];
  /** By the listening. */
  readonly #places: ReadonlyMap<number, readonly Place[]>;
  /** For each recap what holds the most words, besides its own text. */
  readonly #best = new Map<number, Holder>();
  readonly #holding: readonly ReadonlySet<number>[];

  constructor(sources: Sources, account: number, words: readonly string[]) {
    this.#sources = sources;
    this.#account = account;
    this.#words = words;
    this.#places = words.length > 0 ? this.#placesOf(account) : new Map();
    const counts = new Map<number | string, number>();
    this.#holding = words.map((word) => this.#search(word, counts));
  }

  /** Whether a recap has the word of that number, or one that begins like it. */
  holds(key: number, word: number): boolean {
    return this.#holding[word]?.has(key) ?? false;
  }

  /** The sentence that tells the most of what was looked for. */
  passage({ key, account, listening, summary, body }: FoundRecap): string {
    const { transcripts, timelines } = this.#sources;
    const own = markdownLines(`${summary}\n\n${body}`).flatMap(({ text }) => sentencesOf(text));
    const holder = this.#best.get(key);
    const others =
      holder?.kind === 'paragraph'
        ? (transcripts.paragraph({ id: listening }, Number(holder.id))?.sentences.map(written) ?? [])
        : [timelines.captures.find(account, String(holder?.id))].flatMap((capture) => capture?.text || capture?.title || []);
    const held = [...own, ...others].map((text) => ({ text, count: wordsBegunIn(text, this.#words).length }));
    return held.reduce((best, each) => (each.count > best.count ? each : best), { text: own[0] ?? '', count: 0 }).text;
  }

  /** The recaps that hold a word. `counts` says how many of the earlier words each paragraph and capture holds. */
  #search(word: string, counts: Map<number | string, number>): Set<number> {
    const { store, transcripts, timelines, speakers } = this.#sources;
    const beginnings = withRelated([word]);
    const byText = store.prepare<[string], number>('SELECT rowid FROM recap_text WHERE recap_text MATCH ?').pluck();
    const found = new Set(byText.all(anyBeginning(beginnings)));
    for (const listening of speakers.listeningsOf(this.#account, word))
      for (const { key } of this.#places.get(listening) ?? []) found.add(key);
    const note = (kind: Holder['kind'], id: Holder['id'], listening: number, time: () => number) => {
      const count = (counts.get(id) ?? 0) + 1;
      counts.set(id, count);
      for (const { key, id: part, started_at, end_at } of this.#places.get(listening) ?? []) {
        if (part !== '' && (time() < started_at || time() >= end_at)) continue;
        found.add(key);
        if (count > (this.#best.get(key)?.count ?? 0)) this.#best.set(key, { kind, id, count });
      }
    };
    const starts = new Map<number, number>();
    const startOf = (listening: number) => {
      const start = starts.get(listening) ?? this.#sources.listenings.find(this.#account, { listeningId: listening })?.started_at ?? 0;
      starts.set(listening, start);
      return start;
    };
    for (const { id, listening, startMs } of transcripts.holding(this.#account, beginnings))
      note('paragraph', id, listening, () => startOf(listening) + startMs / 1000);
    for (const { capture, listening, createdAt } of timelines.captures.holding(this.#account, beginnings))
      note('capture', capture, listening, () => createdAt);
    return found;
  }

  #placesOf(account: number): ReadonlyMap<number, readonly Place[]> {
    const places = new Map<number, Place[]>();
    const find = this.#sources.store.prepare<[number], Place & { readonly listening: number }>(
      'SELECT key, listening, id, started_at, end_at FROM recap WHERE account = ?',
    );
    for (const { listening, ...place } of find.all(account)) places.set(listening, [...(places.get(listening) ?? []), place]);
    return places;
  }
}

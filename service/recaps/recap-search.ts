import type { ServiceContext } from '../context.ts';
import { anyBeginning } from '../full-text.ts';
import { withRelated, wordsIn } from '../language/language.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { written } from '../language/spoken-sentences.ts';
import type { Recap } from './recaps.ts';

type Sources = Pick<ServiceContext, 'store' | 'transcripts' | 'timelines' | 'speakers'>;

/** The best of what was said and captured is among so many. */
const LIMIT = 20;

type Place = Pick<Recap, 'key' | 'listening' | 'id' | 'started_at' | 'end_at'>;
export type FoundRecap = Place & Pick<Recap, 'account' | 'chat' | 'summary' | 'body'>;

/** A recap is found by its text, and by what it is about: what was said and captured meanwhile, and who spoke. */
export class RecapSearch {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    this.#sources = sources;
  }

  /** For each of the words, the keys of the recaps that hold one that begins like it. */
  holding(account: number, words: readonly string[]): Set<number>[] {
    if (words.length === 0) return [];
    const { store, transcripts, timelines, speakers } = this.#sources;
    const byText = store.prepare<[string], number>('SELECT rowid FROM recap_text WHERE recap_text MATCH ?').pluck();
    const recaps = this.#recapsOf(account);
    return words.map((word) => {
      const beginnings = withRelated([word]);
      const found = new Set(byText.all(anyBeginning(beginnings)));
      for (const listening of speakers.listeningsOf(account, word)) for (const { key } of recaps.get(listening) ?? []) found.add(key);
      for (const { listening, at } of [...transcripts.holding(account, beginnings), ...timelines.captures.holding(account, beginnings)])
        for (const { key, id, started_at, end_at } of recaps.get(listening) ?? [])
          if (id === '' || (at >= started_at && at < end_at)) found.add(key);
      return found;
    });
  }

  /** The line that tells the most of what was looked for, in the recap's text or in what was said and captured. */
  passage({ account, chat, listening, id, started_at, end_at, summary, body }: FoundRecap, words: readonly string[]): string {
    const { transcripts, timelines } = this.#sources;
    const own = markdownLines(`${summary}\n\n${body}`).map(({ text }) => text);
    if (words.length === 0) return own[0] ?? '';
    const isWithin = (at: number) => id === '' || (at >= started_at && at < end_at);
    const wanted = withRelated(words);
    const said = transcripts
      .search(account, wanted, LIMIT, chat)
      .filter(({ sessionStartedAt, startMs }) => isWithin(sessionStartedAt + startMs / 1000))
      .flatMap(({ sentences }) => sentences.map(written));
    const captured = timelines.captures
      .search(account, wanted, LIMIT, listening)
      .filter(({ createdAt }) => isWithin(createdAt))
      .map(({ title, text }) => text || title);
    const held = [...own, ...said, ...captured].map((text) => ({ text, count: wordsIn(text, words).length }));
    const best = held.reduce((best, each) => (each.count > best.count ? each : best), { text: own[0] ?? '', count: 0 });
    return best.text;
  }

  #recapsOf(account: number): ReadonlyMap<number, readonly Place[]> {
    const find = this.#sources.store.prepare<[number], Place>('SELECT key, listening, id, started_at, end_at FROM recap WHERE account = ?');
    const places = new Map<number, Place[]>();
    for (const place of find.all(account)) places.set(place.listening, [...(places.get(place.listening) ?? []), place]);
    return places;
  }
}

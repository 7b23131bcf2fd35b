import { sentencesOf } from '../language/language.ts';
import { shorten } from '../language/wording.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE link (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    address TEXT NOT NULL,
    UNIQUE (account, address)
  ) STRICT;
  CREATE TABLE link_mention (
    link INTEGER NOT NULL REFERENCES link ON DELETE CASCADE,
    account INTEGER NOT NULL,
    place TEXT NOT NULL,
    chat INTEGER NOT NULL,
    sentence TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    PRIMARY KEY (link, place)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX link_mention_by_place ON link_mention (account, place);
  CREATE INDEX link_mention_by_chat ON link_mention (chat)`,
];

/** A web address that the user has written, as it stands where they did so last. */
export interface Link {
  readonly id: number;
  readonly address: string;
  readonly chat: number;
  /** What they have written around it. */
  readonly sentence: string;
  /** In seconds. */
  readonly created_at: number;
}

/** Something that the user wrote: a message or a note. */
export interface WrittenText {
  readonly account: number;
  /** Names it among all of them. */
  readonly place: string;
  readonly chat: number;
  readonly text: string;
  /** In seconds. */
  readonly time: number;
}

const ADDRESS = /(?<![\p{L}\p{N}@./])(?:https?:\/\/|www\.)[^\s<>"“”„«»`]+/giu;
const LONGEST_SENTENCE = 300;

/** Stops and brackets belong to the sentence, unless the address has opened the bracket itself. */
function withoutEnd(written: string): string {
  const rest = written.replace(/(?:[.,;:!?'’*_~|]|\]|\)(?<!\([^()]*\)))+$/u, '');
  return rest === written ? rest : withoutEnd(rest);
}

/** The addresses in a text in their usual form, each with the first sentence that has it. */
export function linksIn(text: string): Map<string, string> {
  const links = new Map<string, string>();
  const matches = [...text.matchAll(ADDRESS)];
  const sentences = matches.length > 0 ? sentencesOf(text) : [];
  /** Both follow the text, and people paste whole lists of addresses. */
  let place = 0;
  for (const [match] of matches) {
    const written = withoutEnd(match);
    const whole = /^www\./i.test(written) ? `https://${written}` : written;
    if (!URL.canParse(whole)) continue;
    const { href } = new URL(whole);
    if (links.has(href)) continue;
    const found = sentences.findIndex((each, at) => at >= place && each.includes(written));
    if (found >= 0) place = found;
    links.set(href, shorten(sentences[found] ?? written, LONGEST_SENTENCE));
  }
  return links;
}

/** The web addresses in what users write, each once. All writes belong to those of the texts, and answer which links they concern. */
export class Links {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'links', MIGRATIONS);
    this.#store = store;
  }

  /** Nothing for a link that stands nowhere any more. */
  find(account: number, id: number | string): Link | undefined {
    const find = this.#store.prepare<[number | string, number], Link>(
      `SELECT id, address, chat, sentence, created_at FROM link JOIN link_mention ON link = id
       WHERE id = ? AND link.account = ? ORDER BY created_at DESC, place DESC LIMIT 1`,
    );
    return find.get(id, account);
  }

  /** Takes in a text that is new, or has changed. */
  read({ account, place, chat, text, time }: WrittenText): number[] {
    const found = linksIn(text);
    const old = this.#store.prepare<[number, string], number>('DELETE FROM link_mention WHERE account = ? AND place = ? RETURNING link');
    const concerned = old.pluck().all(account, place);
    if (found.size === 0) return concerned;
    const enter = this.#store.prepare('INSERT OR IGNORE INTO link (account, address) VALUES (?, ?)');
    const find = this.#store.prepare<[number, string], number>('SELECT id FROM link WHERE account = ? AND address = ?').pluck();
    const mention = this.#store.prepare(
      'INSERT INTO link_mention (link, account, place, chat, sentence, created_at) VALUES (?, ?, ?, ?, ?, ?)',
    );
    for (const [address, sentence] of found) {
      enter.run(account, address);
      const link = find.get(account, address) ?? 0;
      mention.run(link, account, place, chat, sentence, time);
      concerned.push(link);
    }
    return [...new Set(concerned)];
  }

  clearChat(chat: number): number[] {
    return [...new Set(this.#store.prepare<[number], number>('DELETE FROM link_mention WHERE chat = ? RETURNING link').pluck().all(chat))];
  }

  /** The texts that have it stay as they are. */
  delete(account: number, id: string): void {
    this.#store.prepare('DELETE FROM link WHERE id = ? AND account = ?').run(id, account);
  }
}

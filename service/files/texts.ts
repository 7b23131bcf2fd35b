import { anyBeginning, anyOf } from '../full-text.ts';
import { partsOf } from '../language/passage.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE resource_passage (
    id INTEGER PRIMARY KEY,
    account INTEGER NOT NULL,
    resource TEXT NOT NULL REFERENCES resource ON DELETE CASCADE,
    text TEXT NOT NULL
  ) STRICT;
  CREATE INDEX resource_passage_by_resource ON resource_passage (resource);
  CREATE VIRTUAL TABLE resource_text USING fts5(
    text, content = 'resource_passage', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  CREATE TRIGGER resource_text_added AFTER INSERT ON resource_passage BEGIN
    INSERT INTO resource_text (rowid, text) VALUES (new.id, new.text);
  END;
  CREATE TRIGGER resource_text_removed AFTER DELETE ON resource_passage BEGIN
    INSERT INTO resource_text (resource_text, rowid, text) VALUES ('delete', old.id, old.text);
  END`,
];

/** A paragraph of a text file, as a search finds it. */
export interface Passage {
  readonly fileId: string;
  readonly fileName: string;
  readonly text: string;
  /** When the file came, in seconds. */
  readonly createdAt: number;
}

interface PassageRow {
  readonly resource: string;
  readonly text: string;
}

/** Longer ones are stored, but not read. Those of documents are cut. */
export const LARGEST_TEXT = 2 * 1024 * 1024;
const PASSAGE_LENGTH = 800;

/** What the bytes say, if they are text. */
export function textOf(bytes: Uint8Array): string | undefined {
  if (bytes.length > LARGEST_TEXT) return undefined;
  const isWide = (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0xfe && bytes[1] === 0xff);
  const encodings = isWide ? [bytes[0] === 0xff ? 'utf-16le' : 'utf-16be'] : ['utf-8', 'windows-1252'];
  for (const encoding of encodings) {
    try {
      const text = new TextDecoder(encoding, { fatal: true }).decode(bytes);
      // biome-ignore lint/suspicious/noControlCharactersInRegex: Only what isn't text has them.
      return /[\0-\x08\x0e-\x1a\x7f]/.test(text) ? undefined : text;
    } catch {
      // It isn't UTF-8. Older programs write another encoding, which is tried next.
    }
  }
  return undefined;
}

/** Paragraphs, each with the headings before it, and long ones in parts. */
function passagesOf(text: string): string[] {
  const passages: string[] = [];
  let passage = '';
  const end = () => {
    if (passage.trim()) passages.push(passage.trim());
    passage = '';
  };
  for (const line of text.split(/\r\n?|\n/)) {
    const isHeading = /^#{1,6}\s/.test(passage) && !passage.trimEnd().includes('\n');
    if (line.trim() === '' && !isHeading) end();
    for (const part of partsOf(line, PASSAGE_LENGTH)) {
      if (passage.length + part.length > PASSAGE_LENGTH) end();
      passage += part;
    }
    passage += '\n';
  }
  end();
  return passages;
}

/** Where files come from that Zelu has put together itself: by its tasks, and by routines. */
const OWN_SOURCES: readonly string[] = ['artifacts', 'routines', 'meetings'];
const OWN = OWN_SOURCES.map((source) => `'${source}'`).join();

export const isMadeByZelu = ({ source }: { readonly source: string }): boolean => OWN_SOURCES.includes(source);

/** The texts of all files that have one. */
export class FileTexts {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'file-texts', MIGRATIONS);
    this.#store = store;
  }

  /** Within the write that stores the file. */
  keep(account: number, file: string, text: string): void {
    const insert = this.#store.prepare('INSERT INTO resource_passage (account, resource, text) VALUES (?, ?, ?)');
    for (const passage of passagesOf(text)) insert.run(account, file, passage);
  }

  /** Within the write that gives the file another text. */
  replace(account: number, file: string, text: string): void {
    this.#store.prepare('DELETE FROM resource_passage WHERE resource = ?').run(file);
    this.keep(account, file, text);
  }

  /**
   * Passages that hold any of the words, the best first; those of some files only, where any are named. Otherwise, what
   * Zelu has put together itself is left out: it repeats what is found anyway.
   */
  search(account: number, words: readonly string[], limit: number, files: readonly string[] = [], since = 0): Passage[] {
    if (words.length === 0) return [];
    const rows = this.#store.prepare<[object], Passage>(
      `SELECT resource.id AS fileId, resource.name AS fileName, resource_passage.text AS text, resource.created_at AS createdAt
       FROM resource_text JOIN resource_passage ON resource_passage.id = resource_text.rowid JOIN resource ON resource.id = resource_passage.resource
       WHERE resource_text MATCH :words AND resource_passage.account = :account
         AND CASE :files WHEN '[]' THEN resource.source NOT IN (${OWN}) ELSE resource.id IN (SELECT value FROM json_each(:files)) END
         AND resource.updated_at >= :since
       ORDER BY bm25(resource_text), resource_passage.id LIMIT :limit`,
    );
    return rows.all({ words: anyOf(words), account, limit, files: JSON.stringify(files), since });
  }

  /** All passages of a file, in their order. */
  of(file: string): string[] {
    return this.#store.prepare<[string], string>('SELECT text FROM resource_passage WHERE resource = ? ORDER BY id').pluck().all(file);
  }

  /** The files whose texts hold a word that begins like one of these. */
  holding(account: number, beginnings: readonly string[]): Set<string> {
    const rows = this.#store.prepare<[string, number], { resource: string }>(
      `SELECT DISTINCT resource FROM resource_text JOIN resource_passage ON resource_passage.id = resource_text.rowid
       WHERE resource_text MATCH ? AND account = ?`,
    );
    return new Set(rows.all(anyBeginning(beginnings), account).map(({ resource }) => resource));
  }

  /** What to show of each of the files: the first passage with one of these beginnings, or else its very first. */
  passages(files: readonly string[], beginnings: readonly string[] = []): Map<string, string> {
    const own = 'resource IN (SELECT value FROM json_each(:files)) GROUP BY resource';
    // With min(), the other columns are those of the row that has it.
    const first = this.#store.prepare<[object], PassageRow>(`SELECT resource, text, min(id) FROM resource_passage WHERE ${own}`);
    const found = this.#store.prepare<[object], PassageRow>(
      `SELECT resource, resource_passage.text AS text, min(id)
       FROM resource_text JOIN resource_passage ON resource_passage.id = resource_text.rowid WHERE resource_text MATCH :words AND ${own}`,
    );
    const named = { files: JSON.stringify(files) };
    const rows = [...first.all(named), ...(beginnings.length > 0 ? found.all({ ...named, words: anyBeginning(beginnings) }) : [])];
    return new Map(rows.map(({ resource, text }) => [resource, text]));
  }
}

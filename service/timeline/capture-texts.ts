import { TimelineCapture, TimelineItem } from '../../common/services/timeline.ts';
import { anyBeginning, anyOf } from '../full-text.ts';
import { migrate, now, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE capture_words (
    seq INTEGER PRIMARY KEY REFERENCES timeline_row ON DELETE CASCADE,
    account INTEGER NOT NULL,
    capture TEXT NOT NULL,
    text TEXT NOT NULL
  ) STRICT;
  CREATE INDEX capture_words_by_capture ON capture_words (capture);
  CREATE VIRTUAL TABLE capture_text USING fts5(
    text, content = 'capture_words', content_rowid = 'seq', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  CREATE TRIGGER capture_text_added AFTER INSERT ON capture_words BEGIN
    INSERT INTO capture_text (rowid, text) VALUES (new.seq, new.text);
  END;
  CREATE TRIGGER capture_text_removed AFTER DELETE ON capture_words BEGIN
    INSERT INTO capture_text (capture_text, rowid, text) VALUES ('delete', old.seq, old.text);
  END;
  CREATE TRIGGER capture_text_changed AFTER UPDATE OF text ON capture_words BEGIN
    INSERT INTO capture_text (capture_text, rowid, text) VALUES ('delete', old.seq, old.text);
    INSERT INTO capture_text (rowid, text) VALUES (new.seq, new.text);
  END`,
];

interface Row {
  readonly seq: number;
  readonly account: number;
  /** In seconds. */
  readonly updated_at: number;
  readonly content: Uint8Array;
}

export interface StoredCapture extends TimelineCapture {
  /** In seconds. */
  readonly updatedAt: number;
}

/** When something was captured, in seconds. */
export interface CapturePlace {
  readonly capture: string;
  readonly listening: number;
  readonly createdAt: number;
}

export const captureIn = (item: TimelineItem | undefined): TimelineCapture | undefined =>
  item?.detail?.$case === 'capture' ? item.detail.capture : undefined;

const toCapture = ({ content, updated_at }: Row): StoredCapture => ({
  ...(captureIn(TimelineItem.decode(content)) ?? TimelineCapture.create()),
  updatedAt: updated_at,
});

/** A text file is found by what it says among all files. */
const wordsOf = ({ captureType, title, text, summary }: TimelineCapture) =>
  [title, text, captureType === 'file' ? '' : summary].filter(Boolean).join('\n');

/** The captures of all timelines, by their words and by their ids. */
export class CaptureTexts {
  readonly #store: Store;
  readonly #writes: ((account: number, capture: TimelineCapture, time: number) => void)[] = [];

  constructor(store: Store) {
    migrate(store, 'capture-texts', MIGRATIONS);
    this.#store = store;
    const unknown = store.prepare<[], Row>(
      "SELECT * FROM timeline_row WHERE object_type = 'capture' AND seq NOT IN (SELECT seq FROM capture_words)",
    );
    for (const row of unknown.all()) this.keep(row.account, row.seq, toCapture(row));
  }

  /** Has a feature write what follows from a new or changed capture in the write that makes it so. The time is in seconds. */
  writeAlso(write: (account: number, capture: TimelineCapture, time: number) => void): void {
    this.#writes.push(write);
  }

  /** Within the write that stores the row. */
  keep(account: number, seq: number, capture: TimelineCapture): void {
    this.#store
      .prepare(
        'INSERT INTO capture_words (seq, account, capture, text) VALUES (?, ?, ?, ?) ON CONFLICT (seq) DO UPDATE SET text = excluded.text',
      )
      .run(seq, account, capture.captureId, wordsOf(capture));
    for (const write of this.#writes) write(account, capture, now());
  }

  find(account: number, captureId: string): StoredCapture | undefined {
    const row = this.#store
      .prepare<[number, string], Row>(
        'SELECT timeline_row.* FROM capture_words JOIN timeline_row USING (seq) WHERE capture_words.account = ? AND capture = ?',
      )
      .get(account, captureId);
    return row && toCapture(row);
  }

  /** Those with a word that begins like one of these. */
  holding(account: number, beginnings: readonly string[]): CapturePlace[] {
    const find = this.#store.prepare<[string, number], CapturePlace>(
      `SELECT capture, listening, created_at AS createdAt FROM capture_text JOIN capture_words ON capture_words.seq = capture_text.rowid
         JOIN timeline_row USING (seq)
       WHERE capture_text MATCH ? AND timeline_row.account = ?`,
    );
    return find.all(anyBeginning(beginnings), account);
  }

  /** Those that hold any of the words, the best first; of all sessions, or of one. */
  search(account: number, words: readonly string[], limit: number, listening?: number, since = 0): StoredCapture[] {
    if (words.length === 0) return [];
    const find = this.#store.prepare<[object], Row>(
      `SELECT timeline_row.* FROM capture_text JOIN timeline_row ON timeline_row.seq = capture_text.rowid
       WHERE capture_text MATCH :words AND timeline_row.account = :account AND (:listening IS NULL OR listening = :listening)
         AND timeline_row.created_at >= :since
       ORDER BY bm25(capture_text), timeline_row.seq LIMIT :limit`,
    );
    return find.all({ words: anyOf(words), account, limit, listening: listening ?? null, since }).map(toCapture);
  }
}

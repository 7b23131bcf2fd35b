import type { Broker } from '../broker.ts';
import type { Chats } from '../chat/chats.ts';
import type { Correction, CorrectionRefusal } from '../dictionary/correct-text.ts';
import { anyOf } from '../full-text.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { migrate, now, type Position, prepareWrite, type Store } from '../store.ts';
import { isSameMatter } from './read-session.ts';
import { correctTexts, type InsightTexts, type KeptCorrection, withCorrections } from './texts.ts';

const MIGRATIONS = [
  `CREATE TABLE insight (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    type TEXT NOT NULL,
    subject TEXT NOT NULL,
    title TEXT NOT NULL,
    summary TEXT NOT NULL,
    texts TEXT NOT NULL,
    corrections TEXT NOT NULL DEFAULT '[]',
    revision INTEGER NOT NULL DEFAULT 1,
    is_read INTEGER NOT NULL DEFAULT 0,
    is_archived INTEGER NOT NULL DEFAULT 0,
    news_at INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    written_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX insight_by_time ON insight (account, written_at, id);
  CREATE TABLE insight_source (
    insight INTEGER NOT NULL REFERENCES insight ON DELETE CASCADE,
    place INTEGER NOT NULL,
    kind TEXT NOT NULL,
    ref TEXT NOT NULL,
    account INTEGER NOT NULL,
    PRIMARY KEY (insight, place)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX insight_source_by_ref ON insight_source (account, kind, ref);
  CREATE TABLE insight_link (
    key TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    insight INTEGER NOT NULL REFERENCES insight ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX insight_link_by_insight ON insight_link (insight);
  CREATE TABLE unwanted_subject (account INTEGER NOT NULL, subject TEXT NOT NULL) STRICT;
  CREATE INDEX unwanted_subject_by_account ON unwanted_subject (account);
  CREATE VIRTUAL TABLE insight_text USING fts5(
    title, summary, content = 'insight', content_rowid = 'id', tokenize = 'porter unicode61 remove_diacritics 2'
  );
  CREATE TRIGGER insight_text_added AFTER INSERT ON insight BEGIN
    INSERT INTO insight_text (rowid, title, summary) VALUES (new.id, new.title, new.summary);
  END;
  CREATE TRIGGER insight_text_removed AFTER DELETE ON insight BEGIN
    INSERT INTO insight_text (insight_text, rowid, title, summary) VALUES ('delete', old.id, old.title, old.summary);
  END;
  CREATE TRIGGER insight_text_changed AFTER UPDATE OF title, summary ON insight BEGIN
    INSERT INTO insight_text (insight_text, rowid, title, summary) VALUES ('delete', old.id, old.title, old.summary);
    INSERT INTO insight_text (rowid, title, summary) VALUES (new.id, new.title, new.summary);
  END`,
];

export type InsightType = 'deep_think' | 'next_direction' | 'signals';

/** The recap of a session by its chat, a to-do or a task by its own id. */
export interface InsightBasis {
  readonly kind: 'recap' | 'todo' | 'task';
  readonly ref: string;
}

interface Row {
  readonly id: number;
  readonly account: number;
  readonly type: InsightType;
  readonly subject: string;
  readonly title: string;
  readonly summary: string;
  readonly texts: string;
  readonly corrections: string;
  /** Rises when it is written anew, and not when the user corrects it. */
  readonly revision: number;
  readonly is_read: number;
  readonly is_archived: number;
  /** When the newest was said that it is based on. Times are in seconds. */
  readonly news_at: number;
  readonly created_at: number;
  readonly written_at: number;
}

export interface Insight extends Omit<Row, 'subject' | 'texts' | 'corrections'>, InsightTexts {
  /** The beginnings of the words that tell what it is about. */
  readonly subject: readonly string[];
  readonly corrections: readonly KeptCorrection[];
}

/** An insight as it is found, before the user has had any part in it. */
export interface NewInsight extends Pick<Insight, 'type' | 'subject' | 'news_at'> {
  readonly texts: InsightTexts;
  readonly bases: readonly InsightBasis[];
}

/** After so long without news, nobody needs it any more. */
export const CURRENT_SECONDS = 30 * DAY_SECONDS;
const IS_CURRENT = 'is_archived = 0 AND written_at > :since';
/** After these, the subject brings no other insight. */
const ENDS_SUBJECT: ReadonlySet<string> = new Set(['not_relevant', 'known']);
const TOP: Position = { time: Number.MAX_SAFE_INTEGER, id: 0 };

const toInsight = ({ subject, texts, corrections, ...row }: Row): Insight => ({
  ...row,
  ...JSON.parse(texts),
  subject: JSON.parse(subject),
  corrections: JSON.parse(corrections),
});

export const isCurrent = ({ is_archived, written_at }: Pick<Insight, 'is_archived' | 'written_at'>): boolean =>
  !is_archived && written_at > now() - CURRENT_SECONDS;

/** What Zelu noticed across meetings. There is one insight for each subject. */
export class Insights {
  readonly #store: Store;
  readonly #broker: Broker;

  constructor(store: Store, broker: Broker, chats: Chats) {
    migrate(store, 'insights', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    chats.clearAlso(({ account, id }) => this.forgetSource(account, { kind: 'recap', ref: String(id) }));
  }

  find(account: number, id: string | number): Insight | undefined {
    const row = this.#store.prepare<[string | number, number], Row>('SELECT * FROM insight WHERE id = ? AND account = ?').get(id, account);
    return row && toInsight(row);
  }

  /** Those that hold, or those that are past, the newest first. */
  list(account: number, status: 'active' | 'archived', limit = -1, after: Position = TOP): Insight[] {
    const rows = this.#store.prepare<[object], Row>(
      `SELECT * FROM insight WHERE account = :account AND ${status === 'active' ? IS_CURRENT : `NOT (${IS_CURRENT})`}
         AND (written_at, id) < (:time, :id) ORDER BY written_at DESC, id DESC LIMIT :limit`,
    );
    return rows.all({ account, limit, since: now() - CURRENT_SECONDS, ...after }).map(toInsight);
  }

  /** Those whose title or summary holds any of the words, the best first. */
  search(account: number, words: readonly string[], limit: number, since = 0): Insight[] {
    if (words.length === 0) return [];
    const rows = this.#store.prepare<[object], Row>(
      `SELECT insight.* FROM insight_text CROSS JOIN insight ON insight.id = insight_text.rowid
       WHERE insight_text MATCH :words AND account = :account AND written_at >= :since ORDER BY bm25(insight_text), insight.id DESC LIMIT :limit`,
    );
    return rows.all({ words: anyOf(words), account, limit, since }).map(toInsight);
  }

  has(account: number): boolean {
    return this.#store.prepare('SELECT 1 FROM insight WHERE account = ? LIMIT 1').get(account) !== undefined;
  }

  basesOf({ id }: Pick<Insight, 'id'>): InsightBasis[] {
    return this.#store.prepare<[number], InsightBasis>('SELECT kind, ref FROM insight_source WHERE insight = ? ORDER BY place').all(id);
  }

  countSince(account: number, time: number): number {
    const count = this.#store
      .prepare<[number, number], number>('SELECT count(*) FROM insight WHERE account = ? AND created_at >= ?')
      .pluck();
    return count.get(account, time) ?? 0;
  }

  /** The insight about a subject, or whether the user wants none about it. */
  about(account: number, subject: readonly string[]): Insight | 'unwanted' | undefined {
    const unwanted = this.#store.prepare<[number], string>('SELECT subject FROM unwanted_subject WHERE account = ?').pluck().all(account);
    if (unwanted.some((each) => isSameMatter(JSON.parse(each), subject))) return 'unwanted';
    const subjects = this.#store.prepare<[number], Pick<Row, 'id' | 'subject'>>(
      'SELECT id, subject FROM insight WHERE account = ? ORDER BY written_at DESC, id DESC',
    );
    const same = subjects.all(account).find((each) => isSameMatter(JSON.parse(each.subject), subject));
    return same && this.find(account, same.id);
  }

  /** Takes the place of `known`, which keeps its id and what the user has corrected in it. */
  write(account: number, { type, subject, news_at, texts, bases }: NewInsight, known?: Insight): Insight {
    const corrected = withCorrections(texts, known?.corrections ?? []);
    const values = {
      ...{ id: known?.id ?? null, account, type, subject: JSON.stringify(subject), news_at, time: now() },
      ...{ title: corrected.title, summary: corrected.summary, texts: JSON.stringify(corrected) },
    };
    const put = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO insight (id, account, type, subject, title, summary, texts, news_at, created_at, written_at)
       VALUES (:id, :account, :type, :subject, :title, :summary, :texts, :news_at, :time, :time)
       ON CONFLICT (id) DO UPDATE SET type = :type, subject = :subject, title = :title, summary = :summary, texts = :texts,
         news_at = :news_at, written_at = :time, revision = revision + 1, is_read = 0, is_archived = 0 RETURNING *`,
    );
    return this.#broker.commit(() => {
      const row = put(values);
      if (!row) throw new Error('The insight was not written');
      this.#store.prepare('DELETE FROM insight_source WHERE insight = ?').run(row.id);
      const add = this.#store.prepare('INSERT INTO insight_source (insight, place, kind, ref, account) VALUES (?, ?, ?, ?, ?)');
      for (const [place, { kind, ref }] of bases.entries()) add.run(row.id, place, kind, ref, account);
      this.#broker.emit(account, 'insight', 'generated', String(row.id), {
        ...{ count: 1, ids: [String(row.id)], byTypeJson: JSON.stringify({ [type]: 1 }) },
      });
      return toInsight(row);
    });
  }

  markRead({ account, id, is_read }: Insight): void {
    if (!is_read) this.#change(account, id, 'is_read = 1');
  }

  archive({ account, id }: Pick<Insight, 'account' | 'id'>): void {
    this.#change(account, id, 'is_archived = 1');
  }

  /** For somebody who doesn't want it. Where `also` writes nothing, they have said so before. */
  putAside(account: number, id: number, reasons: readonly string[], also: () => boolean): void {
    this.#broker.commit(() => {
      const insight = this.find(account, id);
      if (!insight || !also()) return;
      const refuse = this.#store.prepare('INSERT INTO unwanted_subject (account, subject) VALUES (?, ?)');
      if (reasons.some((reason) => ENDS_SUBJECT.has(reason))) refuse.run(account, JSON.stringify(insight.subject));
      this.archive(insight);
    });
  }

  /** Within `also`, something else can be written together with the correction. */
  correct<T>(
    account: number,
    id: string,
    fieldPath: string,
    correction: Correction,
    also: () => T,
  ): { readonly count: number; readonly also: T } | CorrectionRefusal {
    const insight = this.find(account, id);
    if (!insight) return 'not-found';
    const { name, title, summary, why_now, hero, thinking, next_actions } = insight;
    const corrected = correctTexts({ name, title, summary, why_now, hero, thinking, next_actions }, fieldPath, correction);
    // The user has read the words there, so the insight was written anew.
    if (typeof corrected === 'string') return 'conflict';
    const { texts, count, kept } = corrected;
    const write = this.#store.prepare(
      'UPDATE insight SET title = :title, summary = :summary, texts = :texts, corrections = :corrections WHERE id = :id',
    );
    return this.#broker.commit(() => {
      const corrections = JSON.stringify([...insight.corrections, kept]);
      write.run({ id: insight.id, title: texts.title, summary: texts.summary, texts: JSON.stringify(texts), corrections });
      this.#tell(account);
      return { count, also: also() };
    });
  }

  /** Nothing stays readable that was said in a session which is gone. Within the write that removes it. */
  forgetSource(account: number, { kind, ref }: InsightBasis): void {
    const remove = this.#store.prepare(
      'DELETE FROM insight WHERE id IN (SELECT insight FROM insight_source WHERE account = ? AND kind = ? AND ref = ?)',
    );
    if (remove.run(account, kind, ref).changes > 0) this.#tell(account);
  }

  #change(account: number, id: number, change: string): void {
    this.#broker.commit(() => {
      this.#store.prepare(`UPDATE insight SET ${change} WHERE id = ?`).run(id);
      this.#tell(account);
    });
  }

  /** Has pages look at their lists again, which hold no new insight. */
  #tell(account: number): void {
    this.#broker.emit(account, 'insight', 'generated', '', { count: 0 });
  }
}

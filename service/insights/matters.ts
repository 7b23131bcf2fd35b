import { setImmediate as nextTurn } from 'node:timers/promises';
import type { ServiceContext } from '../context.ts';
import { understoodIn, withSpeakers } from '../recaps/speech.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';
import { differing, hasCome, type Mark } from './marks.ts';
import { readSession, type SessionReading } from './read-session.ts';

const MIGRATIONS = [
  `CREATE TABLE insight_reading (
    listening INTEGER PRIMARY KEY REFERENCES listening ON DELETE CASCADE,
    account INTEGER NOT NULL,
    version INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE named_matter (
    account INTEGER NOT NULL,
    subject TEXT NOT NULL,
    listening INTEGER NOT NULL REFERENCES insight_reading ON DELETE CASCADE,
    said_at INTEGER NOT NULL,
    chat INTEGER NOT NULL,
    name TEXT NOT NULL,
    text TEXT NOT NULL,
    PRIMARY KEY (account, subject, listening)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX named_matter_by_listening ON named_matter (listening);
  CREATE TABLE marked_matter (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES insight_reading ON DELETE CASCADE,
    said_at INTEGER NOT NULL,
    chat INTEGER NOT NULL,
    text TEXT NOT NULL,
    stems TEXT NOT NULL,
    size INTEGER NOT NULL,
    things TEXT NOT NULL,
    marks TEXT NOT NULL,
    is_changed INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX marked_matter_by_listening ON marked_matter (listening);
  CREATE INDEX marked_matter_changed ON marked_matter (account, said_at) WHERE is_changed = 1;
  CREATE TABLE marked_stem (
    account INTEGER NOT NULL,
    stem TEXT NOT NULL,
    matter INTEGER NOT NULL REFERENCES marked_matter ON DELETE CASCADE,
    PRIMARY KEY (account, stem, matter)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX marked_stem_by_matter ON marked_stem (matter)`,
  // All are read anew, as more of them can be compared.
  `DELETE FROM insight_reading;
  ALTER TABLE marked_matter ADD COLUMN dated TEXT NOT NULL DEFAULT ''`,
];

/** What was said longer ago says nothing of how a matter stands. */
const LAST_SESSIONS = 20;

/** What a session said of a matter. */
interface Said {
  /** The chat of the session. */
  readonly chat: number;
  /** When the session began, in seconds. */
  readonly said_at: number;
  readonly text: string;
}

export interface NamedMatter extends Said {
  readonly subject: string;
  readonly name: string;
}

export interface MarkedMatter extends Said {
  readonly id: number;
  /** The beginning of the thing whose day it names, or nothing. */
  readonly dated: string;
  readonly stems: readonly string[];
  readonly things: readonly string[];
  readonly marks: readonly Mark[];
}

interface MarkedRow extends Said {
  readonly id: number;
  readonly dated: string;
  readonly stems: string;
  readonly things: string;
  readonly marks: string;
}

interface Unread {
  readonly account: number;
  readonly listening: number;
  readonly chat: number;
  readonly version: number;
}

type Sources = Pick<ServiceContext, 'store' | 'listenings' | 'transcripts' | 'people' | 'speakers'>;

const toMarked = ({ stems, things, marks, ...row }: MarkedRow): MarkedMatter => ({
  ...row,
  ...{ stems: JSON.parse(stems), things: JSON.parse(things), marks: JSON.parse(marks) },
});

/** How the later one of two sessions differs from the other. */
export const changes = (before: MarkedMatter, after: MarkedMatter): readonly (readonly [Mark, Mark])[] =>
  differing(before.marks, after.marks).filter(([mark]) => !hasCome(mark, before.said_at, after.said_at));

/** The matters of all sessions, as far as these can be compared. Each session is read once for all its comparisons. */
export class Matters {
  readonly #store: Store;
  readonly #sources: Sources;

  constructor(sources: Sources) {
    migrate(sources.store, 'matters', MIGRATIONS);
    this.#store = sources.store;
    this.#sources = sources;
  }

  /** Reads the next session that has ended since then and wasn't read yet, or was understood anew. Answers false when there is none. */
  async readNext(account: number, since: number): Promise<boolean> {
    const find = this.#store.prepare<[number, number], Unread>(
      `SELECT recap.account, recap.listening, recap.chat, content_version AS version
       FROM recap LEFT JOIN insight_reading ON insight_reading.listening = recap.listening
       WHERE recap.account = ? AND end_at > ? AND id = '' AND content_state <> 'no_signal' AND status = 'ready'
         AND insight_reading.version IS NOT content_version ORDER BY end_at LIMIT 1`,
    );
    const unread = find.get(account, since);
    const session = unread && this.#sources.listenings.find(account, { listeningId: unread.listening });
    if (!session) return false;
    const speech = understoodIn(this.#sources.transcripts.of(account, session.id));
    const reading = await readSession(withSpeakers(session, speech, this.#sources));
    const kept = this.#keep(unread, session.started_at, reading);
    for (const matter of kept) {
      await nextTurn();
      this.#compare(account, matter);
    }
    // Only now, so that a service which ends meanwhile begins with it anew.
    this.#store.prepare('UPDATE insight_reading SET version = ? WHERE listening = ?').run(unread.version, session.id);
    return true;
  }

  /** Sessions that ended before that are compared with nothing any more. */
  forgetUntil(account: number, time: number): void {
    const forget = this.#store.prepare(
      'DELETE FROM insight_reading WHERE account = ? AND listening IN (SELECT id FROM listening WHERE end_at BETWEEN 1 AND ?)',
    );
    forget.run(account, time);
  }

  #keep({ account, listening, chat }: Unread, said_at: number, { named, marked }: SessionReading): MarkedMatter[] {
    const from = { account, listening, chat, said_at };
    const addNamed = this.#store.prepare(
      `INSERT INTO named_matter (account, subject, listening, said_at, chat, name, text)
       VALUES (:account, :subject, :listening, :said_at, :chat, :name, :text)`,
    );
    const addMarked = prepareWrite<[object], MarkedRow>(
      this.#store,
      `INSERT INTO marked_matter (account, listening, said_at, chat, text, stems, size, dated, things, marks)
       VALUES (:account, :listening, :said_at, :chat, :text, :stems, :size, :dated, :things, :marks) RETURNING *`,
    );
    const addStem = this.#store.prepare('INSERT INTO marked_stem (account, stem, matter) VALUES (?, ?, ?)');
    return this.#store.transaction(() => {
      this.#store.prepare('DELETE FROM insight_reading WHERE listening = ?').run(listening);
      // Its chat may have been deleted meanwhile.
      const begin = this.#store.prepare('INSERT INTO insight_reading SELECT id, account, 0 FROM listening WHERE id = ?');
      if (begin.run(listening).changes === 0) return [];
      for (const each of named) addNamed.run({ ...from, ...each });
      return marked.map(({ text, stems, dated, things, marks }) => {
        const lists = { stems: JSON.stringify(stems), things: JSON.stringify(things), marks: JSON.stringify(marks) };
        const row = addMarked({ ...from, ...lists, text, dated, size: stems.length });
        if (!row) throw new Error('What was said was not written');
        for (const stem of stems) addStem.run(account, stem, row.id);
        return toMarked(row);
      });
    })();
  }

  /** Notes where the later one of two sessions has another mark. */
  #compare(account: number, matter: MarkedMatter): void {
    const mark = this.#store.prepare('UPDATE marked_matter SET is_changed = 1 WHERE id = ?');
    for (const other of this.sameMatter(account, matter)) {
      if (other.chat === matter.chat) continue;
      const [earlier, later] = other.said_at <= matter.said_at ? [other, matter] : [matter, other];
      if (changes(earlier, later).length > 0) mark.run(later.id);
    }
  }

  /** The things that several sessions since then have named, those of the most sessions first. */
  recurring(account: number, since: number, fewest: number, most: number): { readonly subject: string; readonly sessions: number }[] {
    const find = this.#store.prepare<[object], { subject: string; sessions: number }>(
      `SELECT subject, count(*) AS sessions FROM named_matter WHERE account = :account AND said_at > :since
       GROUP BY subject HAVING sessions >= :fewest ORDER BY sessions DESC, max(said_at) DESC LIMIT :most`,
    );
    return find.all({ account, since, fewest, most });
  }

  /** What the last sessions have said of a thing, in their order. */
  saidOf(account: number, subject: string): NamedMatter[] {
    const find = this.#store.prepare<[number, string, number], NamedMatter>(
      `SELECT chat, said_at, text, subject, name FROM named_matter WHERE account = ? AND subject = ?
       ORDER BY said_at DESC, listening DESC LIMIT ?`,
    );
    return find.all(account, subject, LAST_SESSIONS).toReversed();
  }

  /** What was said with another mark than in a session before, the newest first. */
  changed(account: number, since: number, most: number): MarkedMatter[] {
    const find = this.#store.prepare<[number, number, number], MarkedRow>(
      'SELECT * FROM marked_matter WHERE account = ? AND said_at > ? AND is_changed = 1 ORDER BY said_at DESC, id DESC LIMIT ?',
    );
    return find.all(account, since, most).map(toMarked);
  }

  /** What was said last with a mark about the same matter, in the order of the sessions. Where one of them names nothing but a thing, its day is enough. */
  sameMatter(account: number, { stems, dated }: Pick<MarkedMatter, 'stems' | 'dated'>): MarkedMatter[] {
    const find = this.#store.prepare<[object], MarkedRow>(
      `SELECT marked_matter.* FROM marked_matter JOIN (
         SELECT matter, count(*) AS shared FROM marked_stem
         WHERE account = :account AND stem IN (SELECT value FROM json_each(:stems)) GROUP BY matter
       ) ON matter = marked_matter.id
       WHERE (shared >= 2 AND shared * 2 >= :size AND shared * 2 >= size) OR (1 IN (size, :size) AND dated <> '' AND dated = :dated)
       ORDER BY said_at DESC, id DESC LIMIT :most`,
    );
    const found = find.all({ account, stems: JSON.stringify(stems), size: stems.length, dated, most: LAST_SESSIONS });
    return found.toReversed().map(toMarked);
  }
}

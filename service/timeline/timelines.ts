import { contentOf } from '../../common/agent-events.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { TimelineItem } from '../../common/services/timeline.ts';
import type { Broker } from '../broker.ts';
import type { Session } from '../listening/sessions.ts';
import { migrate, prepareWrite, type Store } from '../store.ts';
import { CaptureTexts, captureIn } from './capture-texts.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE timeline_row (
    seq INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    listening INTEGER NOT NULL REFERENCES listening ON DELETE CASCADE,
    id TEXT NOT NULL,
    object_type TEXT NOT NULL,
    is_loading INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    content BLOB NOT NULL,
    UNIQUE (listening, id)
  ) STRICT;
  CREATE INDEX timeline_row_by_type ON timeline_row (listening, object_type);
  CREATE INDEX timeline_row_by_listening ON timeline_row (listening);
  CREATE INDEX timeline_row_unfinished ON timeline_row (object_type) WHERE is_loading = 1`,
  `ALTER TABLE timeline_row ADD COLUMN sort_seq INTEGER;
  ALTER TABLE timeline_row ADD COLUMN object_id TEXT NOT NULL DEFAULT '';
  CREATE INDEX timeline_row_by_object ON timeline_row (account, object_type, object_id) WHERE object_id <> ''`,
];

interface Row {
  readonly seq: number;
  readonly account: number;
  readonly listening: number;
  readonly created_at: number;
  readonly updated_at: number;
  /** Its place on the screen, where that isn't its place in the ledger. */
  readonly sort_seq: number | null;
  /** The item without its place and times. */
  readonly content: Uint8Array;
}

/** The listening that a ledger belongs to. */
export type Listening = Pick<Session, 'id' | 'account'>;

type Kept = 'seq' | 'updatedAt';

/** What a row tells. Its place and its times are the ledger's, unless a new row tells of something older. */
export type TimelineEntry = Partial<Omit<TimelineItem, Kept>> & Pick<TimelineItem, 'id' | 'objectType' | 'objectId'>;

/** Which rows of a ledger are wanted; all without any of these. */
export interface RowFilter {
  readonly objectType?: string;
  /** Only those below; 0 for all. */
  readonly beforeSeq?: number;
  /** At most so many, of the newest; 0 for all. */
  readonly limit?: number;
}

const toItem = ({ seq, sort_seq, created_at, updated_at, content }: Row): TimelineItem => ({
  ...TimelineItem.decode(content),
  seq,
  sortSeq: sort_seq ?? seq,
  createdAt: created_at,
  updatedAt: updated_at,
});

/** The ledgers of all listenings: what each has brought forth, in the order in which it came. They go with their listening. */
export class Timelines {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #changes = new Listeners<[listening: number, item: TimelineItem]>((failure) =>
    logger.error('A listener to the timelines failed:', failure),
  );

  /** What users have added, for whoever looks for it in all ledgers. */
  readonly captures: CaptureTexts;
  readonly #removals = new Listeners<[listening: number, id: string]>((failure) =>
    logger.error('A listener to removed timeline rows failed:', failure),
  );

  constructor(store: Store, broker: Broker) {
    migrate(store, 'timelines', MIGRATIONS);
    this.captures = new CaptureTexts(store);
    this.#store = store;
    this.#broker = broker;
  }

  /** Hears of each row that was added or changed. */
  onChange(listener: (listening: number, item: TimelineItem) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Hears of each row that was removed. */
  onRemoved(listener: (listening: number, id: string) => void): Disposer {
    return this.#removals.add(listener);
  }

  /** Adds a row, or replaces the one of that id, which keeps its place. Within a write of the caller, or as one. */
  put({ id: listening, account }: Listening, entry: TimelineEntry): TimelineItem {
    const time = Math.floor(Date.now() / 1000);
    const { id, objectType, objectId, sortSeq = null, isLoading = false, createdAt = time } = entry;
    const write = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO timeline_row (account, listening, id, object_type, object_id, is_loading, created_at, updated_at, sort_seq, content)
       VALUES (:account, :listening, :id, :objectType, :objectId, :isLoading, :createdAt, :time, :sortSeq, :content)
       ON CONFLICT (listening, id) DO UPDATE SET
         object_type = excluded.object_type, is_loading = excluded.is_loading, updated_at = excluded.updated_at, content = excluded.content
       RETURNING *`,
    );
    const content = TimelineItem.encode(TimelineItem.create({ ...entry, seq: 0, sortSeq: 0, createdAt: 0, updatedAt: 0 })).finish();
    const place = { isLoading: Number(isLoading), createdAt, time, sortSeq };
    return this.#broker.commit(() => {
      const row = write({ account, listening, id, objectType, objectId, ...place, content });
      if (!row) throw new Error('The timeline row was not written');
      const item = toItem(row);
      const capture = captureIn(item);
      if (capture) this.captures.keep(account, row.seq, capture);
      this.#broker.afterCommit(() => this.#changes.emit(listening, item));
      this.#broker.emit(account, 'listening', 'timelineItem', String(listening), toEvent(listening, item));
      return item;
    });
  }

  /** Removes the rows of something that was deleted, from whichever listening. Within a write of the caller, or as one. */
  removeObject(account: number, objectType: string, objectId: string): void {
    this.#broker.commit(() => {
      const remove = this.#store.prepare<[number, string, string], { listening: number; id: string }>(
        'DELETE FROM timeline_row WHERE account = ? AND object_type = ? AND object_id = ? RETURNING listening, id',
      );
      for (const { listening, id } of remove.all(account, objectType, objectId)) {
        this.#broker.afterCommit(() => this.#removals.emit(listening, id));
      }
    });
  }

  find({ id: listening }: Listening, id: string): TimelineItem | undefined {
    const row = this.#store.prepare<[number, string], Row>('SELECT * FROM timeline_row WHERE listening = ? AND id = ?').get(listening, id);
    return row && toItem(row);
  }

  /** In the order of the ledger. */
  rows({ id: listening }: Listening, { objectType = '', beforeSeq = 0, limit = 0 }: RowFilter = {}): TimelineItem[] {
    const conditions = ['listening = :listening', objectType && 'object_type = :objectType', beforeSeq && 'seq < :beforeSeq'];
    const find = this.#store.prepare<[object], Row>(
      `SELECT * FROM timeline_row WHERE ${conditions.filter(Boolean).join(' AND ')} ORDER BY seq DESC LIMIT :limit`,
    );
    return find
      .all({ listening, objectType, beforeSeq, limit: limit || -1 })
      .reverse()
      .map(toItem);
  }

  /** The rows with exactly these numbers. */
  rowsAt({ id: listening }: Listening, seqs: readonly number[]): TimelineItem[] {
    const find = this.#store.prepare<[number, string], Row>(
      'SELECT * FROM timeline_row WHERE listening = ? AND seq IN (SELECT value FROM json_each(?)) ORDER BY seq',
    );
    return find.all(listening, JSON.stringify(seqs)).map(toItem);
  }

  /** The number of the newest row, or 0. */
  latestSeq({ id }: Listening): number {
    const find = this.#store.prepare<[number], { seq: number | null }>('SELECT max(seq) AS seq FROM timeline_row WHERE listening = ?');
    return find.get(id)?.seq ?? 0;
  }

  /** What somebody was still at when the service ended. */
  unfinished(objectType: string): { listening: Listening; item: TimelineItem }[] {
    const find = this.#store.prepare<[string], Row>('SELECT * FROM timeline_row WHERE object_type = ? AND is_loading = 1 ORDER BY seq');
    return find.all(objectType).map((row) => ({ listening: { id: row.listening, account: row.account }, item: toItem(row) }));
  }
}

const toEvent = (listening: number, { detail, id: _id, isLoading: _isLoading, ...fields }: TimelineItem) => ({
  ...fields,
  listeningId: String(listening),
  detailJson: detail?.$case === 'detailJson' ? detail.detailJson : detail && JSON.stringify(contentOf(detail)),
});

import type { Disposer } from '../../common/concurrency/disposers.ts';
import { type TimelineBatch, type TimelineEvent, type TimelineItem, TimelineStatus } from '../../common/services/timeline.ts';
import type { Session } from '../listening/sessions.ts';
import type { Listening, Timelines } from './timelines.ts';

const OLDER_PAGE_SIZE = 100;

/** Somebody who has a timeline open. */
interface Reader {
  readonly chat: number;
  /** Their oldest row. Those before it they don't have yet; 0 when there are none. */
  oldest: number;
  readonly emit: (batch: TimelineBatch) => void;
  readonly end: () => void;
}

const changed = (item: TimelineItem): TimelineEvent => ({ kind: { $case: 'itemChanged', itemChanged: { item } } });

/** How a stream stands. All but "ready" end it. */
export const timelineStatus = (status: number, message = '', listeningId = ''): TimelineEvent => ({
  kind: { $case: 'statusChanged', statusChanged: { status, message, listeningId } },
});

/** The timelines that are open somewhere. */
export class TimelineStreams {
  readonly #timelines: Timelines;
  readonly #readers = new Map<number, Set<Reader>>();

  constructor(timelines: Timelines) {
    this.#timelines = timelines;
    timelines.onChange((listening, item) => {
      for (const { oldest, emit } of this.#readersOf(listening)) if (item.seq >= oldest) emit({ events: [changed(item)] });
    });
    timelines.onRemoved((listening, id) => {
      for (const { emit } of this.#readersOf(listening)) emit({ events: [{ kind: { $case: 'itemRemoved', itemRemoved: { id } } }] });
    });
  }

  /** Tells the newest rows, or with a size of 0 all of them, and from then on what changes. */
  open(listening: Session, pageSize: number, emit: (batch: TimelineBatch) => void, end: () => void): Disposer {
    const [rows, oldest] = this.#page(listening, pageSize);
    const reader = { chat: listening.chat, oldest, emit, end };
    const readers = this.#readers.get(listening.id) ?? new Set();
    this.#readers.set(listening.id, readers.add(reader));
    const ready = timelineStatus(TimelineStatus.TIMELINE_STATUS_READY, '', String(listening.id));
    emit({ events: [...rows.map(changed), ready], olderBeforeSeq: oldest });
    return () => {
      readers.delete(reader);
      if (readers.size === 0 && this.#readers.get(listening.id) === readers) this.#readers.delete(listening.id);
    };
  }

  /** Tells the next older rows to all who miss some. */
  loadOlder(listening: Listening): void {
    for (const reader of this.#readersOf(listening.id)) {
      if (reader.oldest === 0) continue;
      const [rows, oldest] = this.#page(listening, OLDER_PAGE_SIZE, reader.oldest);
      reader.oldest = oldest;
      reader.emit({ events: rows.map(changed), olderBeforeSeq: oldest, olderFetchSettled: true });
    }
  }

  /** Ends the streams of a chat that was deleted. */
  close(chat: number, reason: string): void {
    const readers = [...this.#readers.values()].flatMap((readers) => [...readers]);
    for (const { emit, end } of readers.filter((reader) => reader.chat === chat)) {
      emit({ events: [timelineStatus(TimelineStatus.TIMELINE_STATUS_INVALID_LISTENING_ID, reason)] });
      end();
    }
  }

  #readersOf(listening: number): Reader[] {
    return [...(this.#readers.get(listening) ?? [])];
  }

  /** So many rows, and the first one's number where older ones are left. */
  #page(listening: Listening, size: number, beforeSeq = 0): [rows: TimelineItem[], oldest: number] {
    const found = this.#timelines.rows(listening, { beforeSeq, limit: size && size + 1 });
    if (size === 0 || found.length <= size) return [found, 0];
    const rows = found.slice(1);
    return [rows, rows[0]?.seq ?? 0];
  }
}

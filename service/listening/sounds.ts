import { LOUDNESS_NOTE_BYTES, LOUDNESS_SPAN_BYTES, type SpeakerNote, type StoreSoundRequest } from '../../common/listening-line.ts';
import type { Store } from '../store.ts';

export const BYTES_PER_MS = 32;

/** A place in a run: so many bytes into that segment. */
export interface Place {
  readonly number: number;
  readonly offset: number;
}

/** A part of a segment, from a place on. */
export interface Sound extends Place {
  /** When it was recorded, in milliseconds since 1970. */
  readonly time: number;
  readonly pcm: Uint8Array;
  /** Notes as they are in `StoreSoundRequest`. */
  readonly loudness: Uint8Array;
  /** Those of the whole segment, as far as they were known. */
  readonly speakers: readonly SpeakerNote[];
}

interface Row extends Place {
  readonly started_at: number;
  readonly pcm: Uint8Array;
  readonly loudness: Uint8Array;
  /** As JSON. */
  readonly speakers: string;
}

/** How much of a segment is here. */
interface Segment {
  readonly held: number;
  readonly isWhole: boolean;
}

const notesFrom = (loudness: Uint8Array, bytes: number) => loudness.subarray(Math.floor(bytes / LOUDNESS_SPAN_BYTES) * LOUDNESS_NOTE_BYTES);

/** The part of a row that begins at that offset of its segment. */
function toSound({ number, offset: begin, started_at, pcm, loudness, speakers }: Row, offset = begin): Sound {
  const known = Math.max(0, offset - begin);
  const at = begin + known;
  const time = started_at + at / BYTES_PER_MS;
  return { number, offset: at, time, pcm: pcm.subarray(known), loudness: notesFrom(loudness, known), speakers: JSON.parse(speakers) };
}

/**
 * What was recorded, in parts as small as they came, until it is dropped. Of a segment that was dropped, an empty part at its end
 * remains: it tells how much has been here.
 */
export class Sounds {
  readonly #store: Store;

  constructor(store: Store) {
    this.#store = store;
  }

  segment(run: string, number: number): Segment {
    const find = this.#store.prepare<[string, number], { held: number; wholes: number }>(
      'SELECT COALESCE(MAX(offset + LENGTH(pcm)), 0) AS held, TOTAL(is_last) AS wholes FROM listening_sound WHERE run = ? AND number = ?',
    );
    const { held = 0, wholes = 0 } = find.get(run, number) ?? {};
    return { held, isWhole: wholes > 0 };
  }

  /** Adds what is new in a part, which must not leave a gap. It can stand where an empty one is. */
  add({ run, number, account, startedAt, offset, pcm, loudness, isLast, speakers }: StoreSoundRequest, { held }: Segment): void {
    const known = held - offset;
    const insert = this.#store.prepare(
      `INSERT OR REPLACE INTO listening_sound (run, number, offset, account, started_at, pcm, loudness, speakers, is_last)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    );
    const notes = notesFrom(loudness, known);
    insert.run(run, number, held, account, startedAt, pcm.subarray(known), notes, JSON.stringify(speakers), Number(isLast));
  }

  /** What follows a place, if it is here already. */
  after(run: string, { number, offset }: Place): Sound | undefined {
    const find = this.#store.prepare<[object], Row>(
      `SELECT * FROM listening_sound WHERE run = :run AND number >= :number AND LENGTH(pcm) > 0
       AND (number > :number OR offset + LENGTH(pcm) > :offset) ORDER BY number, offset LIMIT 1`,
    );
    const row = find.get({ run, number, offset });
    return row && toSound(row, row.number === number ? offset : row.offset);
  }

  /** Drops the parts between two places of a run, but for the one that the second place is in. */
  drop(run: string, from: Place, to: Place): void {
    const stretch = { run, from: from.number, number: to.number, offset: to.offset };
    const isWithin = `run = :run AND number BETWEEN :from AND :number AND (number < :number OR offset + LENGTH(pcm) <= :offset)`;
    this.#store
      .prepare<[object]>(
        `DELETE FROM listening_sound AS part WHERE ${isWithin}
         AND offset < (SELECT MAX(offset) FROM listening_sound WHERE run = part.run AND number = part.number)`,
      )
      .run(stretch);
    this.#store
      .prepare<[object]>(
        `UPDATE listening_sound SET offset = offset + LENGTH(pcm), pcm = x'', loudness = x'', speakers = '[]' WHERE ${isWithin} AND LENGTH(pcm) > 0`,
      )
      .run(stretch);
  }

  /** What is still here of a listening, in the order in which it was made: the clock of a device may have been set back meanwhile. */
  of(account: number, listening: number): Sound[] {
    const find = this.#store.prepare<[number, number], Row>(
      `SELECT listening_sound.* FROM listening_sound JOIN listening_run USING (run)
       WHERE listening = ? AND listening_run.account = ? AND LENGTH(pcm) > 0 ORDER BY listening_run.rowid, number, offset`,
    );
    return find.all(listening, account).map((row) => toSound(row));
  }
}

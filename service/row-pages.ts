import type { Position } from './store.ts';

/** Lists that come in pages, each of which says where the next one begins. */

export interface PageRequest {
  readonly limit: number;
  /** Where the page before has ended. */
  readonly cursor?: string | null | undefined;
}

export interface RowPage<Item> {
  readonly items: readonly Item[];
  /** Null after the last page. */
  readonly next_cursor: string | null;
}

/** A time and the id of a row. */
export const CURSOR = /^(\d{1,16})-(\d{1,16})$/;

const readCursor = (cursor: string | null = ''): Position | undefined => {
  const [, time, id] = CURSOR.exec(cursor ?? '') ?? [];
  return time && id ? { time: Number(time), id: Number(id) } : undefined;
};

/** A page of what `read` answers, which gets one more than fits to see whether there is another page. */
export function toPage<Row, Item>(
  { limit, cursor }: PageRequest,
  read: (limit: number, after: Position | undefined) => readonly Row[],
  positionOf: (row: Row) => Position,
  toItem: (row: Row) => Item,
): RowPage<Item> {
  const rows = read(limit + 1, readCursor(cursor));
  const last = rows.length > limit ? rows[limit - 1] : undefined;
  const end = last && positionOf(last);
  return { items: rows.slice(0, limit).map(toItem), next_cursor: end ? `${end.time}-${end.id}` : null };
}

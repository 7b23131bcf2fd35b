import { asRecord } from '../../common/loose-values.ts';
import { stoppedTimelineRows, visibleTimelineRows } from '../timeline/row-filters.ts';
import type { TimelineRecapVM, TimelineRow } from '../timeline/timeline-rows.ts';
import type { TimelineVM } from '../timeline/use-listening-timeline.ts';

/** Which part of a listening's timeline belongs to a recap: all of it, or the rows of one episode. */

/** In milliseconds since 1970. The start belongs to it, the end doesn't. */
export interface EpisodeWindow {
  readonly startMs: number;
  /** Null while the episode goes on. */
  readonly endMs: number | null;
  readonly isFinal: boolean;
}

export interface EpisodeItemIds {
  readonly taskIds: readonly string[];
  readonly todoIds: readonly string[];
}

export interface RecapCaptures {
  readonly status: string;
  readonly loaded: boolean;
  readonly captureIds: readonly string[];
}

export interface EpisodeScope {
  readonly recapId: string;
  readonly window: EpisodeWindow;
  /** Null where the recap names none: time decides then. */
  readonly itemIds: { readonly task: ReadonlySet<string>; readonly todo: ReadonlySet<string> } | null;
  /** Null when they couldn't be read. */
  readonly captureIds: ReadonlySet<string> | null;
}

/** Nothing until all is known that decides about rows. */
export function recapEpisodeScope(
  recapId: string,
  window: EpisodeWindow | null,
  itemIds: EpisodeItemIds | null,
  { status, loaded, captureIds }: RecapCaptures,
): EpisodeScope | null {
  if (!window || (!loaded && status !== 'error')) return null;
  return {
    recapId,
    window,
    itemIds: itemIds && { task: new Set(itemIds.taskIds), todo: new Set(itemIds.todoIds) },
    captureIds: loaded ? new Set(captureIds) : null,
  };
}

const isInWindow = (time: number, { startMs, endMs }: EpisodeWindow) => time >= startMs && (endMs === null || time < endMs);

/** A recap gets its row only when the next stretch has begun: what counts is what it covers. */
const isCovered = ({ startedAt, endAt }: TimelineRecapVM, { startMs, endMs }: EpisodeWindow) =>
  startedAt >= startMs && (endMs === null || endAt <= endMs);

/** The tasks or to-dos that a row stands for. */
function itemIdsOf(row: TimelineRow): string[] {
  const source = row.kind === 'task' || row.kind === 'todo' ? asRecord(row.card.payload?.dataSource) : undefined;
  const listed = Array.isArray(source?.todo_id_strs) ? source.todo_id_strs : [];
  return [row.objectId, source?.id_str, ...listed].filter((id): id is string => typeof id === 'string' && id !== '');
}

/** A message belongs to the recap that it names, whatever its time; captures, tasks and to-dos to the one that names them. */
export function isInEpisode(row: TimelineRow, { recapId, window, itemIds, captureIds }: EpisodeScope): boolean {
  const { objectType } = row;
  if (row.kind === 'chapter') return isInWindow(row.startedAt || row.createdAt, window);
  if (row.kind === 'recap' && row.recap.startedAt > 0) return row.recap.recapId !== recapId && isCovered(row.recap, window);
  if (row.kind === 'listening_message' && row.sourceRecapId) return row.sourceRecapId === recapId;
  if (row.kind === 'capture' && captureIds) return captureIds.has(row.capture.captureId || row.objectId);
  if ((objectType === 'task' || objectType === 'todo') && itemIds) return itemIdsOf(row).some((id) => itemIds[objectType].has(id));
  return isInWindow(row.createdAt, window);
}

/** Without a window, all rows are wanted. An older page that is on its way is waited for. */
export function recapTimelineNeedsOlder({ canLoadOlder, olderBeforeSeq, rows }: TimelineVM, window: EpisodeWindow | null): boolean {
  if (!canLoadOlder) return false;
  // Rows below that place are left from an earlier stream: others may be missing between them and the rest.
  return !window || !rows.some(({ seq, createdAt }) => seq >= olderBeforeSeq && createdAt < window.startMs);
}

export interface RecapTimelineOptions {
  readonly episode: boolean;
  readonly scope: EpisodeScope | null;
  /** The service is still being asked which recaps messages were written for. */
  readonly placing?: boolean;
  /** Older rows are loaded without the user. */
  readonly autoPaging: boolean;
  /** They couldn't be, so the user may try. */
  readonly stalled: boolean;
}

export function recapTimelineVM(source: TimelineVM, options: RecapTimelineOptions): TimelineVM {
  const { episode, scope, placing = false, autoPaging, stalled } = options;
  const nothing = { ...source, rows: [], loadingOlder: false, canLoadOlder: false };
  if (source.status === 'error') return nothing;
  const isWaiting = episode && (!scope || placing);
  const shown = isWaiting ? [] : stoppedTimelineRows(visibleTimelineRows(source.rows));
  const rows = scope ? shown.filter((row) => isInEpisode(row, scope)) : shown;
  const loadingOlder = source.loadingOlder || autoPaging;
  if (isWaiting || (rows.length === 0 && (source.status === 'loading' || loadingOlder))) return { ...nothing, status: 'loading' };
  return { ...source, status: rows.length > 0 || stalled ? 'ready' : 'empty', rows, loadingOlder, canLoadOlder: stalled };
}

export interface RecapTimelineEnd {
  readonly kind: 'session' | 'episode';
  readonly endMs: number;
}

/** Where the session or its part ended; nothing while that isn't known, or without rows before it. */
export function recapTimelineEnd(
  { status, rows }: TimelineVM,
  { episode, window, shellEndMs }: { episode: boolean; window: EpisodeWindow | null; shellEndMs: number | null },
): RecapTimelineEnd | null {
  const endMs = (episode && window && !window.isFinal ? window.endMs : null) ?? shellEndMs;
  if (status !== 'ready' || rows.length === 0 || endMs === null || !Number.isFinite(endMs) || endMs <= 0) return null;
  return { kind: episode ? 'episode' : 'session', endMs };
}

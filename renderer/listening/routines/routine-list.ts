import type { ZeluMethods } from '../../../bridge/contract.ts';
import type { RoutineListeningListEntry } from '../../../common/services/recap.ts';
import { onAccountChange } from '../../store.ts';
import { ListeningSessionQueryStore } from '../session-queries.ts';

/** The user's routines during a listening: those that listen along, those that are paused, and those that work by themselves. */

/** In the order in which they are listed. */
const CATEGORIES = ['listening', 'paused', 'background'] as const;
export type ListeningRoutineCategory = (typeof CATEGORIES)[number];

export interface ListeningRoutine {
  readonly id: string;
  readonly name: string;
  /** A glyph's name. */
  readonly icon: string;
  readonly iconUrl: string;
  /** "active", "paused" and others. */
  readonly status: string;
}

export interface ListeningRoutineRow {
  readonly routine: ListeningRoutine;
  readonly category: ListeningRoutineCategory;
  readonly tagline: string;
  /** Only of routines that listen. */
  readonly unreadCount: number;
  readonly hasUnread: boolean;
  readonly latestOutput?: {
    readonly runId: string;
    readonly outputId: string;
    readonly title: string;
    readonly createdAt: number;
  };
}

export type ListeningRoutineListStore = ListeningSessionQueryStore<readonly ListeningRoutineRow[]>;

/** Which listening a change belongs to. */
export interface ListeningScope {
  readonly chatId: number;
  readonly listeningId?: string | undefined;
}

const isCategory = (value: string): value is ListeningRoutineCategory => CATEGORIES.some((category) => category === value);

export function mapListeningRoutineList(entries: readonly RoutineListeningListEntry[]): ListeningRoutineRow[] {
  return entries.flatMap((entry) => {
    const { category, icon, iconUrl, status, latestOutput } = entry;
    const id = entry.id.trim();
    if (!id || !isCategory(category)) return [];
    const routine = { id, name: entry.name.trim() || id, icon, iconUrl, status };
    const row = { routine, category, tagline: entry.tagline.trim(), unreadCount: 0, hasUnread: false };
    if (category !== 'listening') return [row];
    const { unreadCount, hasUnread } = entry;
    const isWhole = latestOutput?.runId && latestOutput.outputId;
    return [{ ...row, unreadCount, hasUnread, ...(isWhole && { latestOutput: { ...latestOutput, title: latestOutput.title.trim() } }) }];
  });
}

export const listeningSectionRoutines = (rows: readonly ListeningRoutineRow[]): ListeningRoutine[] =>
  rows.filter(({ category }) => category === 'listening').map(({ routine }) => routine);

export interface ListeningRoutineSection {
  readonly category: ListeningRoutineCategory;
  readonly rows: readonly ListeningRoutineRow[];
}

export function groupListeningRoutineList(rows: readonly ListeningRoutineRow[]): ListeningRoutineSection[] {
  const sections = CATEGORIES.map((category) => ({ category, rows: rows.filter((row) => row.category === category) }));
  return sections.filter(({ rows }) => rows.length > 0);
}

const changeRow = (rows: readonly ListeningRoutineRow[], id: string, change: (row: ListeningRoutineRow) => ListeningRoutineRow) =>
  rows.map((row) => (row.routine.id === id ? change(row) : row));

type RecapBridge = Pick<ZeluMethods['recap'], 'fetchRoutineList'>;

export const createListeningRoutineListStore = (bridge: RecapBridge | undefined = window.zelu?.recap): ListeningRoutineListStore =>
  new ListeningSessionQueryStore<readonly ListeningRoutineRow[]>(async (chatId, listeningId) => {
    const answer = await bridge?.fetchRoutineList({ chatId: `${chatId}`, ...(listeningId && { listeningId }) });
    return answer?.ok ? mapListeningRoutineList(answer.routines) : undefined;
  }, []);

let store: ListeningRoutineListStore | undefined;

/** The page's one store. */
export function getListeningRoutineListStore(): ListeningRoutineListStore {
  store ??= createListeningRoutineListStore();
  return store;
}

onAccountChange(() => store?.clear());

type RoutineBridge = Pick<ZeluMethods['routine'], 'markViewed'>;

/** The user has seen what the routine has found. */
export async function markListeningRoutineRead(
  store: ListeningRoutineListStore,
  { chatId, listeningId }: ListeningScope,
  routineId: string,
  bridge: RoutineBridge | undefined = window.zelu?.routine,
): Promise<void> {
  const row = store.getSessionSnapshot(chatId).data.find(({ routine }) => routine.id === routineId);
  if (!row?.hasUnread || !row.latestOutput || !bridge) return;
  const { runId, outputId } = row.latestOutput;
  store.patch(chatId, (rows) => changeRow(rows, routineId, (row) => ({ ...row, hasUnread: false, unreadCount: 0 })));
  const answer = await bridge.markViewed(routineId, { runId, outputId }).catch(() => undefined);
  if (!answer?.ok) store.invalidate(chatId, listeningId);
}

/** Pauses or resumes a routine. Answers whether that was stored; until the service has told it, the page shows it as done. */
export async function changeListeningRoutineStatus(
  store: ListeningRoutineListStore,
  { chatId, listeningId }: ListeningScope,
  routineId: string,
  status: 'active' | 'paused',
  writeStatus: (routineId: string, status: 'active' | 'paused') => Promise<unknown>,
): Promise<boolean> {
  store.patch(chatId, (rows) => changeRow(rows, routineId, (row) => ({ ...row, routine: { ...row.routine, status } })));
  const landed = await writeStatus(routineId, status).then(
    () => true,
    () => false,
  );
  store.invalidate(chatId, listeningId);
  return landed;
}

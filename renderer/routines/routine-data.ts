import type { BridgeResult } from '../../common/bridge-result.ts';
import type { RoutineArtifacts, RoutineStatusChange } from '../../common/routine-records.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { dateFormatter, formatDateWithClock } from '../ui/dates.ts';
import {
  normalizeRoutineLibrary,
  normalizeRoutineList,
  routineEntry,
  type SidekickEntry,
  type SidekickLibrary,
  type SidekickList,
} from './models.ts';
import { closedSidekickDetail, normalizeRoutineDetail, type SidekickDetail } from './routine-detail.ts';
import { noteRoutinesRead } from './sharing/shared-routines.ts';

/** Reading and changing routines, for `useZeluQuery` and `useZeluMutation`. They go through `window.zelu`, not over HTTP. */

/** A refusal counts as the server's answer and is final. A service that isn't there looks like a lost connection, so it is asked again. */
export class RoutineActionError extends Error {
  readonly reason: string;

  constructor(operation: string, reason: string) {
    super(`Routine ${operation} failed: ${reason}`);
    this.name = reason === 'unavailable' ? 'Error' : 'ZeluApiError';
    this.reason = reason;
  }
}

export function routineBridge() {
  const bridge = window.zelu?.routine;
  if (!bridge) throw new Error('Routine bridge is unavailable');
  return bridge;
}

async function succeed<Fields>(operation: string, result: Promise<BridgeResult<Fields>>): Promise<Fields> {
  const answer = await result;
  if (!answer.ok) throw new RoutineActionError(operation, answer.reason);
  return answer;
}

export const sidekickListData = defineZeluQueryOperation('sidekick.list', async (): Promise<SidekickList> => {
  const { list } = await succeed('list', routineBridge().list());
  const routines = normalizeRoutineList(list);
  noteRoutinesRead(routines.sidekicks);
  return routines;
});

/** What the user can turn on, shelf by shelf. */
export const routineLibraryData = defineZeluQueryOperation('sidekick.library', async (): Promise<SidekickLibrary> => {
  const { library } = await succeed('library', routineBridge().fetchLibrary());
  return normalizeRoutineLibrary(library);
});

/** A routine that the service refuses was deleted: that is an answer, and no failure. */
export async function fetchSidekickDetail(id: string, limit = 20, offset = 0): Promise<SidekickDetail> {
  const answer = await routineBridge().fetchDetail({ id, limit, offset, date: '' });
  if (answer.ok) {
    const detail = normalizeRoutineDetail(answer.detail);
    noteRoutinesRead([detail.proactive]);
    return detail;
  }
  if (answer.reason === 'rejected') return closedSidekickDetail(id, limit, offset);
  throw new RoutineActionError('detail', answer.reason);
}

export const sidekickDetailData = defineZeluQueryOperation('sidekick.detail', (id: string, limit?: number, offset?: number) =>
  fetchSidekickDetail(id, limit, offset),
);

export const updateSidekickStatus = defineZeluQueryOperation(
  'sidekick.updateStatus',
  async (id: string, status: RoutineStatusChange): Promise<SidekickEntry> => {
    const { routine } = await succeed('status update', routineBridge().updateStatus({ id, status }));
    return routineEntry(routine);
  },
);

/** Keep `enableRequestId` until the template is enabled: a repeated request with it makes no second routine. */
export const enableRoutineTemplate = defineZeluQueryOperation(
  'sidekick.enableTemplate',
  async (templateId: string, enableRequestId: string) => {
    const { routineId, status } = await succeed('template enable', routineBridge().enableTemplate({ templateId, enableRequestId }));
    return { routineId, status };
  },
);

/** What the routine has made: files and tasks. */
export const routineArtifactsData = defineZeluQueryOperation('sidekick.artifacts', async (routineId: string): Promise<RoutineArtifacts> => {
  const { artifacts } = await succeed('artifacts read', routineBridge().fetchArtifacts({ id: routineId }));
  return artifacts;
});

// Display

/** The line under a routine's name in its chat: what says more than the name. */
export function formatRoutineChatIntro(routine: Pick<SidekickEntry, 'name' | 'tagline' | 'goal'> | undefined): string | undefined {
  if (!routine) return undefined;
  const name = routine.name.trim();
  return [routine.tagline, routine.goal].find((text) => text?.trim() && text.trim() !== name);
}

/** Routine timestamps above are in milliseconds, others in seconds. */
const MILLISECOND_THRESHOLD = 1e10;
const MISSING_TIMESTAMP = '—';

type Timestamp = number | null | undefined;

function sidekickDate(value: Timestamp): Date | undefined {
  if (!value) return undefined;
  const date = new Date(value > MILLISECOND_THRESHOLD ? value : value * 1000);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

export function formatSidekickTimestamp(value: Timestamp, locale: string): string {
  const date = sidekickDate(value);
  return date ? formatDateWithClock(date, locale, { dateStyle: 'medium' }) : MISSING_TIMESTAMP;
}

export function formatSidekickShortDate(value: Timestamp, locale: string): string {
  const date = sidekickDate(value);
  return date ? dateFormatter(locale, { month: '2-digit', day: '2-digit' }).format(date) : MISSING_TIMESTAMP;
}

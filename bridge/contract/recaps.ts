import type { BridgeResult } from '../../common/bridge-result.ts';
import type { RoutineListeningListEntry, RoutineListeningResultGroup, RoutineListeningStarter } from '../../common/services/recap.ts';
import { later, request } from '../rows.ts';

/** `listeningId` saves looking it up: each answer names it. */
interface ListeningOfChat {
  chatId: string;
  listeningId?: string;
}

interface RoutineResults {
  listeningId: string;
  groups: RoutineListeningResultGroup[];
  /** "settling" while more may come, then "settled". */
  settlementStatus: string;
}

export const recaps = {
  recap: {
    resolveListeningChat: later.request(),
    fetchList: later.request(),
    recapNow: later.request(),
    fetchRoutineList:
      request<(listening: ListeningOfChat) => BridgeResult<{ listeningId: string; routines: RoutineListeningListEntry[] }>>(),
    /** For the listening that is running. `pending` counts the questions that are still being written. */
    fetchRoutineStarters: request<(starters: { limit: number }) => BridgeResult<{ items: RoutineListeningStarter[]; pending: number }>>(),
    fetchRoutineResults: request<(results: ListeningOfChat & { recapId?: string; routineId?: string }) => BridgeResult<RoutineResults>>(),
    readForEdit: later.request(),
    edit: later.request(),
  },
};

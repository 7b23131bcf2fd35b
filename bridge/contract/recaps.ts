import type { BridgeFailure, BridgeResult } from '../../common/bridge-result.ts';
import type {
  RecapListRow,
  RoutineListeningListEntry,
  RoutineListeningResultGroup,
  RoutineListeningStarter,
} from '../../common/services/recap.ts';
import { request } from '../rows.ts';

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

/** Without `recapId` it is the recap of the whole session. */
interface RecapOfChat {
  chatId: string;
  recapId?: string;
}

/** What can be edited of a recap. `updatedAt` names the version: an edit of an older one is refused as a "conflict". */
export interface RecapSnapshot {
  title: string;
  summary: string;
  /** Markdown. */
  body: string;
  updatedAt: number;
}

/** A refusal of the service names its kind in `rejectionReason`. */
type RecapNowResult = { ok: true; status: string; recapId: string } | (BridgeFailure & { rejectionReason?: string });

export const recaps = {
  recap: {
    /** The chat of a listening, or nothing where it can't be found. */
    resolveListeningChat: request<(listeningId: string) => number | undefined>(),
    /** In the order of what they cover. */
    fetchList: request<(list: { chatId: string }) => BridgeResult<{ items: RecapListRow[] }>>(),
    /** Asks for a recap of what was said since the last one of these. It is written in the background. */
    recapNow: request<(recap: { chatId: string }) => RecapNowResult>(),
    fetchRoutineList:
      request<(listening: ListeningOfChat) => BridgeResult<{ listeningId: string; routines: RoutineListeningListEntry[] }>>(),
    /** For the listening that is running. `pending` counts the questions that are still being written. */
    fetchRoutineStarters: request<(starters: { limit: number }) => BridgeResult<{ items: RoutineListeningStarter[]; pending: number }>>(),
    fetchRoutineResults: request<(results: ListeningOfChat & { recapId?: string; routineId?: string }) => BridgeResult<RoutineResults>>(),
    /** Fails with "rejected", "not_found", "not_ready" or "unavailable". */
    readForEdit: request<(recap: RecapOfChat) => BridgeResult<{ snapshot: RecapSnapshot }>>(),
    /** Fails with "not_found", "not_ready", "legacy" for a recap that can't be edited, "conflict", "rejected" or "unavailable". */
    edit: request<(edit: RecapOfChat & RecapSnapshot) => BridgeResult<{ snapshot: RecapSnapshot }>>(),
  },
};

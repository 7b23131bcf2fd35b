import type { BridgeResult } from '../../common/bridge-result.ts';
import type { RoutineArtifacts, RoutineStatusChange } from '../../common/routine-records.ts';
import type { ListRoutinesResponse, RoutineEntry } from '../../common/services/routine.ts';
import { later, request } from '../rows.ts';

export const routines = {
  routine: {
    list: request<() => BridgeResult<{ list: ListRoutinesResponse }>>(),
    fetchLibrary: later.request(),
    /** Repeat a request whose outcome is unknown with the same `enableRequestId`: it makes one routine only. */
    enableTemplate:
      request<(request: { templateId: string; enableRequestId: string }) => BridgeResult<{ routineId: string; status: string }>>(),
    updateStatus: request<(request: { id: string; status: RoutineStatusChange }) => BridgeResult<{ routine: RoutineEntry }>>(),
    updateSettings: later.request(),
    updateGoal: later.request(),
    fetchDetail: later.request(),
    fetchDetailV2: later.request(),
    /** Tells that the user has seen a routine's output. */
    markViewed: request<(registrationId: string, watermark: { runId: string; outputId: string }) => { ok: boolean }>(
      'registrationId',
      'watermark',
    ),
    fetchArtifacts: request<(request: { id: string }) => BridgeResult<{ artifacts: RoutineArtifacts }>>(),
    fetchNote: later.request(),
    updateNote: later.request(),
  },
};

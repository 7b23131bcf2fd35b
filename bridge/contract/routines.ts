import type { BridgeResult } from '../../common/bridge-result.ts';
import type { RoutineArtifacts, RoutineNotifications, RoutineStatusChange } from '../../common/routine-records.ts';
import type {
  FetchRoutineDetailResponse,
  FetchRoutineDetailV2Response,
  FetchRoutineLibraryResponse,
  ListRoutinesResponse,
  RoutineEntry,
  RoutineNote,
  RoutineSettings,
} from '../../common/services/routine/routine.ts';
import { request } from '../rows.ts';

/** Of a routine that never had a note, the text alone. */
type Note = Pick<RoutineNote, 'title' | 'content'> & Partial<RoutineNote>;

export const routines = {
  routine: {
    list: request<() => BridgeResult<{ list: ListRoutinesResponse }>>(),
    fetchLibrary: request<() => BridgeResult<{ library: FetchRoutineLibraryResponse }>>(),
    /** Repeat a request whose outcome is unknown with the same `enableRequestId`: it makes one routine only. */
    enableTemplate:
      request<(request: { templateId: string; enableRequestId: string }) => BridgeResult<{ routineId: string; status: string }>>(),
    updateStatus: request<(request: { id: string; status: RoutineStatusChange }) => BridgeResult<{ routine: RoutineEntry }>>(),
    /** What it doesn't name stays as it is. */
    updateSettings:
      request<
        (request: {
          id: string;
          notifications?: RoutineNotifications;
          showOnListeningTimeline?: boolean;
        }) => BridgeResult<{ settings: RoutineSettings }>
      >(),
    updateGoal:
      request<(request: { id: string; goal: string }) => BridgeResult<{ routine: RoutineEntry; changed: boolean; chatId: number }>>(),
    fetchDetail:
      request<
        (request: { id: string; limit: number; offset: number; date: string }) => BridgeResult<{ detail: FetchRoutineDetailResponse }>
      >(),
    fetchDetailV2: request<(request: { id: string; date: string }) => BridgeResult<{ detail: FetchRoutineDetailV2Response }>>(),
    /** Tells that the user has seen a routine's output. */
    markViewed: request<(registrationId: string, watermark: { runId: string; outputId: string }) => { ok: boolean }>(
      'registrationId',
      'watermark',
    ),
    fetchArtifacts: request<(request: { id: string }) => BridgeResult<{ artifacts: RoutineArtifacts }>>(),
    fetchNote: request<(request: { id: string }) => BridgeResult<{ note: Note }>>(),
    updateNote: request<(request: { id: string; title: string; content: string }) => BridgeResult<{ note: Note }>>(),
  },
};

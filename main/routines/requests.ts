import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { ROUTINE_NOTIFICATIONS, ROUTINE_STATUS_CHANGES } from '../../common/routine-records.ts';
import { RoutineError, type RoutineNoteResponse, RoutineReadPolicy } from '../../common/services/routine/routine.ts';
import { answerRequest, guarded, unavailable } from '../bridge/answers.ts';
import { MAX_PAGE_SIZE, nonBlankString, nonEmptyString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' routine requests, each one call of the routine service. */

const day = v.pipe(v.string(), v.regex(/^(?:\d{4}-\d{2}-\d{2})?$/));
const count = v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(MAX_PAGE_SIZE));

const Named = v.object({ id: nonBlankString });
const EnableTemplate = v.object({ templateId: nonBlankString, enableRequestId: nonBlankString });
const MarkViewed = v.object({
  registrationId: nonBlankString,
  watermark: v.object({ runId: nonEmptyString, outputId: nonEmptyString }),
});
const UpdateStatus = v.object({ id: nonBlankString, status: v.picklist(ROUTINE_STATUS_CHANGES) });
const UpdateSettings = v.object({
  id: nonBlankString,
  notifications: v.exactOptional(v.picklist(ROUTINE_NOTIFICATIONS)),
  showOnListeningTimeline: v.exactOptional(v.boolean()),
});
const UpdateGoal = v.object({ id: nonBlankString, goal: nonBlankString });
const UpdateNote = v.object({ id: nonBlankString, title: v.string(), content: v.string() });
const FetchDetail = v.object({ id: nonBlankString, limit: count, offset: count, date: day });
const FetchDetailV2 = v.object({ id: nonBlankString, date: day });

const REASONS: Readonly<Record<number, string>> = {
  [RoutineError.ROUTINE_ERROR_INVALID_INPUT]: 'invalid',
  [RoutineError.ROUTINE_ERROR_REJECTED]: 'rejected',
};

/** The failure in a service's answer. An outcome that isn't known is none that succeeded. */
function refusalIn({ error }: { readonly error: number }): BridgeFailure | undefined {
  if (error === RoutineError.ROUTINE_ERROR_OK) return undefined;
  return failure(REASONS[error] ?? 'unavailable', `the routine service answered ${RoutineError[error] ?? error}`);
}

export function registerRoutineIpc(requests: RequestRegistry, { routine }: Pick<ZeluClient, 'routine'>): void {
  answerRequest(requests, 'routine.list', async () => {
    const list = await routine.listRoutines({ policy: RoutineReadPolicy.ROUTINE_READ_POLICY_NETWORK });
    return refusalIn(list) ?? { ok: true, list };
  });
  answerRequest(
    requests,
    'routine.fetchLibrary',
    guarded('routine-library', async () => {
      const library = await routine.fetchRoutineLibrary({ category: '', scope: '' });
      return refusalIn(library) ?? { ok: true, library };
    }),
  );
  answerRequest(requests, 'routine.enableTemplate', EnableTemplate, 'invalid routine template request', async (request) => {
    const answer = await routine.enableRoutineTemplate(request);
    return refusalIn(answer) ?? { ok: true, routineId: answer.routineId, status: answer.status };
  });
  answerRequest(requests, 'routine.updateStatus', UpdateStatus, 'invalid routine status request', async (request) => {
    const answer = await routine.updateRoutineStatus(request);
    const refusal = refusalIn(answer);
    if (refusal) return refusal;
    return answer.routine ? { ok: true, routine: answer.routine } : failure('rejected', 'the routine service answered no routine');
  });
  answerRequest(requests, 'routine.updateSettings', UpdateSettings, 'invalid routine settings request', async (request) => {
    const answer = await routine.updateRoutineSettings(request);
    const refusal = refusalIn(answer);
    if (refusal) return refusal;
    return answer.settings ? { ok: true, settings: answer.settings } : failure('rejected', 'the routine service answered no settings');
  });
  answerRequest(requests, 'routine.updateGoal', UpdateGoal, 'invalid routine goal request', async (request) => {
    const answer = await routine.updateRoutineGoal(request);
    const refusal = refusalIn(answer);
    if (refusal) return refusal;
    const { routine: changedRoutine, changed, chatId } = answer;
    if (!changedRoutine) return failure('rejected', 'the routine service answered no routine');
    return { ok: true, routine: changedRoutine, changed, chatId };
  });
  answerRequest(requests, 'routine.fetchDetail', FetchDetail, 'invalid routine detail request', async (request) => {
    const detail = await routine.fetchRoutineDetail(request);
    return refusalIn(detail) ?? { ok: true, detail };
  });
  answerRequest(requests, 'routine.fetchDetailV2', FetchDetailV2, 'invalid routine detail request', async (request) => {
    const detail = await routine.fetchRoutineDetailV2(request);
    return refusalIn(detail) ?? { ok: true, detail };
  });
  const note = (answer: RoutineNoteResponse) => refusalIn(answer) ?? { ok: true as const, note: answer.note ?? { title: '', content: '' } };
  answerRequest(
    requests,
    'routine.fetchNote',
    Named,
    'invalid routine note request',
    guarded('routine-note', async (request) => note(await routine.fetchRoutineNote(request))),
  );
  answerRequest(
    requests,
    'routine.updateNote',
    UpdateNote,
    'invalid routine note request',
    guarded('routine-note', async (request) => note(await routine.updateRoutineNote(request))),
  );
  requests.handle('routine.markViewed', async (payload) => {
    const { success, output } = v.safeParse(MarkViewed, payload);
    // The page restores the mark after any failure, and needs no reason for that.
    if (!success) return { ok: false };
    try {
      return { ok: refusalIn(await routine.markRoutineOutputsViewed(output)) === undefined };
    } catch {
      return { ok: false };
    }
  });
  answerRequest(requests, 'routine.fetchArtifacts', Named, 'Routine id is missing', async ({ id }) => {
    try {
      const answer = await routine.fetchRoutineArtifacts({ id: id.trim() });
      const refusal = refusalIn(answer);
      if (refusal) return { ...refusal, message: 'Routine artifacts request failed' };
      const tasks = answer.tasks.map(({ idStr, title, target, status }) => ({ idStr, title, target, status }));
      return { ok: true, artifacts: { files: answer.files, tasks } };
    } catch (error) {
      return { ...unavailable(error, 'routine-fetch-artifacts'), message: 'Routine artifacts are unavailable' };
    }
  });
}

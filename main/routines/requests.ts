import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { ROUTINE_STATUS_CHANGES } from '../../common/routine-records.ts';
import { RoutineError, RoutineReadPolicy } from '../../common/services/routine.ts';
import { answerRequest } from '../bridge/answers.ts';
import { nonBlankString, nonEmptyString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' routine requests, each one call of the routine service. */

const EnableTemplate = v.object({ templateId: nonBlankString, enableRequestId: nonBlankString });
const FetchArtifacts = v.object({ id: nonBlankString });
const MarkViewed = v.object({
  registrationId: nonBlankString,
  watermark: v.object({ runId: nonEmptyString, outputId: nonEmptyString }),
});
const UpdateStatus = v.object({ id: nonBlankString, status: v.picklist(ROUTINE_STATUS_CHANGES) });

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
  answerRequest(requests, 'routine.fetchArtifacts', FetchArtifacts, 'Routine id is missing', async ({ id }) => {
    const answer = await routine.fetchRoutineArtifacts({ id: id.trim() });
    const refusal = refusalIn(answer);
    if (refusal) return refusal;
    const tasks = answer.tasks.map(({ idStr, title, target, status }) => ({ idStr, title, target, status }));
    return { ok: true, artifacts: { files: answer.files, tasks } };
  });
}

import {
  EnableRoutineTemplateResponse,
  FetchRoutineArtifactsResponse,
  ListRoutinesResponse,
  MarkRoutineOutputsViewedResponse,
  Routine,
  RoutineError,
  UpdateRoutineStatusResponse,
} from '../../common/services/routine/routine.ts';
import type { ServiceContext } from '../context.ts';
import { outputsOf } from './artifacts.ts';
import { RoutinesAtWork } from './at-work.ts';
import { ROUTINE_TEMPLATES } from './templates.ts';

const OK = RoutineError.ROUTINE_ERROR_OK;
const INVALID = RoutineError.ROUTINE_ERROR_INVALID_INPUT;
const REJECTED = RoutineError.ROUTINE_ERROR_REJECTED;

export function routines(context: ServiceContext): void {
  const { routines, conversations, tasks, files, native, control, accountOf } = context;
  new RoutinesAtWork(context, () => control.get<number>('questionPatience'));
  routines.onChange((account, id) => conversations.tellRoutine(account, id));
  native.add(Routine, {
    listRoutines: (_, { accessToken }) => {
      const own = routines.list(accountOf(accessToken));
      return ListRoutinesResponse.create({ error: OK, routines: own, templates: [...ROUTINE_TEMPLATES] });
    },
    enableRoutineTemplate: (request, { accessToken }) => {
      const routine = request.enableRequestId ? routines.enable(accountOf(accessToken), request) : undefined;
      return EnableRoutineTemplateResponse.create(
        routine ? { error: OK, routineId: routine.id, status: routine.status } : { error: INVALID },
      );
    },
    updateRoutineStatus: ({ id, status }, { accessToken }) => {
      if (!['active', 'paused', 'closed'].includes(status)) return UpdateRoutineStatusResponse.create({ error: INVALID });
      const routine = routines.setStatus(accountOf(accessToken), id, status);
      return UpdateRoutineStatusResponse.create(routine ? { error: OK, routine } : { error: REJECTED });
    },
    markRoutineOutputsViewed: ({ registrationId, watermark }, { accessToken }) => {
      const { runId = '', outputId = '' } = watermark ?? {};
      const isKnown = routines.markViewed(accountOf(accessToken), registrationId, runId, outputId);
      return MarkRoutineOutputsViewedResponse.create(isKnown ? { error: OK, watermark } : { error: REJECTED });
    },
    fetchRoutineArtifacts: ({ id }, { accessToken }) => {
      const account = accountOf(accessToken);
      // One that was deleted keeps what it has made.
      if (control.take('refuseOutputs') || !routines.find(account, id)) return FetchRoutineArtifactsResponse.create({ error: REJECTED });
      return FetchRoutineArtifactsResponse.create({ error: OK, routineId: id, ...outputsOf(account, id, { tasks, files, routines }) });
    },
  });
}

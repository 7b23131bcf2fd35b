import {
  EnableRoutineTemplateResponse,
  FetchRoutineArtifactsResponse,
  FetchRoutineDetailResponse,
  FetchRoutineLibraryResponse,
  ListRoutinesResponse,
  MarkRoutineOutputsViewedResponse,
  Routine,
  RoutineError,
  UpdateRoutineSettingsResponse,
  UpdateRoutineStatusResponse,
} from '../../common/services/routine/routine.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { writeIfRoom } from '../store.ts';
import { outputsOf } from './artifacts.ts';
import { outputGroupsOf } from './detail.ts';
import { updateGoal } from './instructions.ts';
import { libraryFor } from './library.ts';
import { missingApps } from './missing-apps.ts';
import type { RoutinePlan } from './plan.ts';
import { sectionsOf } from './sections.ts';
import { toRoutineSettings } from './settings.ts';
import { offeredTemplates } from './templates.ts';

const OK = RoutineError.ROUTINE_ERROR_OK;
const INVALID = RoutineError.ROUTINE_ERROR_INVALID_INPUT;
const REJECTED = RoutineError.ROUTINE_ERROR_REJECTED;

export function routines(context: ServiceContext): void {
  const { broker, routines, tasks, files, native, control, identity, accountOf } = context;
  const places = new Map<string, string>();
  /** Notes where the user is and what they speak, whenever one of their devices says something new of that. */
  const enter = ({ accessToken, clientInfo: { timezone } }: Caller): number => {
    const { account, session } = identity.sessions.check(accessToken);
    const zone = String(timezone ?? '');
    const place = `${zone} ${spokenLanguage()}`;
    if (places.get(session) !== place) {
      routines.setTimeZone(account, zone);
      writeIfRoom(() => routines.nameTodos(account));
    }
    places.set(session, place);
    return account;
  };
  native.add(Routine, {
    listRoutines: (_, caller) => {
      const own = routines.list(enter(caller), spokenLanguage());
      return ListRoutinesResponse.create({ error: OK, routines: own, templates: offeredTemplates() });
    },
    enableRoutineTemplate: (request, caller) => {
      if (control.take('rejectTemplate')) return EnableRoutineTemplateResponse.create({ error: REJECTED });
      const routine = request.enableRequestId ? routines.enable(enter(caller), request) : undefined;
      return EnableRoutineTemplateResponse.create(
        routine ? { error: OK, routineId: routine.id, status: routine.status } : { error: INVALID },
      );
    },
    updateRoutineStatus: ({ id, status }, { accessToken }) => {
      if (!['active', 'paused', 'closed'].includes(status)) return UpdateRoutineStatusResponse.create({ error: INVALID });
      const account = accountOf(accessToken);
      const routine = routines.setStatus(account, id, status) && routines.find(account, id, spokenLanguage());
      return UpdateRoutineStatusResponse.create(routine ? { error: OK, routine } : { error: REJECTED });
    },
    fetchRoutineDetail: ({ id, limit, offset }, { accessToken }) => {
      const account = accountOf(accessToken);
      const routine = routines.find(account, id, spokenLanguage());
      if (!routine || routine.status === 'closed') return FetchRoutineDetailResponse.create({ error: REJECTED });
      return FetchRoutineDetailResponse.create({ error: OK, routine, ...outputGroupsOf(account, id, limit, offset, context) });
    },
    updateRoutineGoal: ({ id, goal }, { accessToken }) => updateGoal(context, accountOf(accessToken), id, goal),
    updateRoutineSettings: ({ id, notifications, showOnListeningTimeline }, { accessToken }) => {
      const account = accountOf(accessToken);
      const routine = routines.find(account, id);
      if (!routine || routine.status === 'closed') return UpdateRoutineSettingsResponse.create({ error: REJECTED });
      const settings = broker.commit(() => {
        const setting = routines.settings.change(account, id, {
          ...(notifications !== undefined && { is_silent: Number(notifications === 'off') }),
          ...(showOnListeningTimeline !== undefined && { is_on_timeline: Number(showOnListeningTimeline) }),
        });
        const settings = toRoutineSettings(setting, routine.triggerText);
        broker.emit(account, 'sidekick', 'settingsChanged', id, settings);
        return settings;
      });
      return UpdateRoutineSettingsResponse.create({ error: OK, settings });
    },
    fetchRoutineDetailV2: ({ id, date }, { accessToken }) => sectionsOf(accountOf(accessToken), id, date, context),
    fetchRoutineLibrary: (filter, { accessToken }) => {
      const account = accountOf(accessToken);
      const canWork = (plan: RoutinePlan) => missingApps(account, plan, context).length === 0;
      return FetchRoutineLibraryResponse.create({ error: OK, ...libraryFor(routines.ofTemplates(account), filter, canWork) });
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

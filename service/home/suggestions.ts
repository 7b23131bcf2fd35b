import * as v from 'valibot';
import type { HomeConfirmResult } from '../../common/home-feed.ts';
import type { RoutineEntry } from '../../common/services/routine/routine.ts';
import { ApiFailure } from '../http.ts';
import { requiredText } from '../input.ts';
import { routinesSuiting } from '../onboarding/roles.ts';
import { missingApps } from '../routines/missing-apps.ts';
import { LISTENING_TEMPLATES, PLANS } from '../routines/templates.ts';
import { writeIfRoom } from '../store.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** Routines that suit what the user does. Each is a draft, which they turn on with one press. */

const MOST = 3;
const NEEDS_CONNECTOR = 40904;

const jobsOf = (template: string) => PLANS.get(template)?.jobs ?? [];

/** What is done while the user listens: the routines for it are turned on with the first session. Nobody wants to hear it twice. */
const DONE_ANYWAY = new Set(LISTENING_TEMPLATES.flatMap(({ templateId }) => jobsOf(templateId)));

/** They are made when the user first sees them. */
function draftsFor(account: number, { onboardings, routines }: HomeSources): readonly RoutineEntry[] {
  const role = onboardings.find(account)?.role;
  if (!role) return [];
  const suited = routinesSuiting(role).filter((id) => jobsOf(id).some((job) => !DONE_ANYWAY.has(job)));
  let drafts: readonly RoutineEntry[] = [];
  writeIfRoom(() => {
    drafts = routines.suggest(account, suited, MOST);
  });
  return drafts;
}

function findEntry(account: number, sources: HomeSources): HomeEntry | undefined {
  const drafts = draftsFor(account, sources);
  if (drafts.length === 0) return undefined;
  const children = drafts.map(({ id, name, tagline }) => ({
    ...{ item_id: `suggestion-${id}`, kind: 'routine', title: name, reason: tagline },
    confirm_target: { candidate_id: id, candidate_version: 1, suggestion_id: id },
  }));
  const time = Math.floor(Math.min(...drafts.map(({ createdAt = 0 }) => createdAt)) / 1000);
  return { id: 1, time, show: () => ({ shown: { kind: 'recommendations', title: '', children, chat: null, detail: null }, marks: {} }) };
}

export const suggestedRoutines: HomeSource = {
  name: 'suggestions',
  list: ({ account, routine }, { time, id }, _limit, sources) => {
    const entry = routine === undefined ? findEntry(account, sources) : undefined;
    return entry && (entry.time < time || (entry.time === time && entry.id < id)) ? [entry] : [];
  },
  find: (account, _id, sources) => findEntry(account, sources),
};

export const ConfirmRequest = v.object({
  ...{ presented_snapshot_id: requiredText, target_snapshot_id: requiredText, suggestion_id: requiredText },
});

/** Turns on a suggested routine, once. Answers nothing where it has gone. */
export function turnOn(
  account: number,
  id: string,
  sources: HomeSources,
): Pick<HomeConfirmResult, 'status' | 'routine_id' | 'chat_id'> | undefined {
  const { routines } = sources;
  const known = routines.find(account, id);
  const { plan } = routines.instructionsOf(account, id) ?? {};
  if (!known || !plan || known.status === 'closed') return undefined;
  const toolkits = missingApps(account, plan, sources);
  if (toolkits.length > 0) {
    throw new ApiFailure(NEEDS_CONNECTOR, 'this routine needs an app', { data: { reason: 'needs_connector', toolkits } });
  }
  const isNew = known.status === 'draft';
  if (isNew) routines.setStatus(account, id, 'active');
  const chat = routines.openChat(account, id);
  return chat && { status: isNew ? 'applied' : 'already_applied', routine_id: id, chat_id: chat.id };
}

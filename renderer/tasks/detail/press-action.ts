import type { TaskRecord } from '../../../common/server/api/tasks.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../../analytics/analytics.ts';
import { appliedWhenChanged, revalidateUntilApplied } from '../../server/revalidation.ts';
import { notifyTaskActionFailure } from '../task-action-failure.ts';
import { collectTaskActionInput, isTaskDismissAction, runTaskAction, taskActionVerb } from '../task-actions.ts';
import { committedTaskStatus, startTaskDecision, taskCta, trackTaskStatusChanged } from '../task-reports.ts';
import type { TaskDetailAction } from './task-item.ts';
import { isCommittedTaskResult, taskRowFingerprint } from './task-overlays.ts';
import type { TaskDetailViewModel } from './use-task-detail.ts';

/** What a button of a task's page does to the task. Its effect shows before the list of tasks has it. */

export interface ActionPlace {
  readonly list: TaskDetailViewModel;
  readonly onLeaveDetail: () => void;
}

/** Where the button stands, as it is at each moment. */
export type LatestPlace = { readonly current: ActionPlace };

interface Press extends TaskDetailAction {
  readonly id: string;
  readonly verb: string | undefined;
  readonly cta: string | undefined;
  readonly statusBefore: string | undefined;
}

const SOURCE = 'task_detail';

/** Settles once the task can be pressed again. Tells the user of a failure. */
export async function pressTaskAction(place: LatestPlace, id: string, action: TaskDetailAction): Promise<void> {
  const verb = taskActionVerb(action.action);
  const cta = verb && taskCta(verb);
  const status = place.current.list.analyticsStatusForTask(id);
  const variant = action.kind === 'primary' ? 'primary' : 'secondary';
  if (cta && status) trackEvent(ANALYTICS_EVENTS.TASK_CTA_CLICKED, { task_id: id, cta, variant, status, source: SOURCE });
  const run = isTaskDismissAction(action.action) ? dismiss : commit;
  await run(place, { ...action, id, verb, cta, statusBefore: status });
}

export async function refreshTask({ current: { list } }: LatestPlace): Promise<void> {
  await Promise.allSettled([list.refresh.tasks(), list.refresh.detail(), list.refresh.card()]);
}

/** The task's row as it is now, and how to recognise that it has changed. */
function rowOf({ current: { list } }: LatestPlace, id: string) {
  const fingerprint = (tasks: readonly TaskRecord[]) => taskRowFingerprint(tasks, id);
  return { before: fingerprint(list.committedTaskList ?? []), isApplied: appliedWhenChanged(fingerprint, list.committedTaskList) };
}

/** Takes the task from the page at once. Answers how to bring it back. */
export function hideTask(place: LatestPlace, id: string): () => void {
  const { list, onLeaveDetail } = place.current;
  list.dismissal.begin(id, rowOf(place, id).before);
  if (id === list.selectedTaskId) onLeaveDetail();
  return () => list.dismissal.clear(id);
}

async function dismiss(place: LatestPlace, press: Press): Promise<void> {
  const { id, action, form, statusBefore } = press;
  const { isApplied } = rowOf(place, id);
  const { refresh } = place.current.list;
  const bringBack = hideTask(place, id);
  try {
    const input = await collectTaskActionInput(id, action, form);
    const answer = input && (await runTaskAction(id, action, input.form));
    if (!answer) return bringBack();
    reportStatus(press, answer);
    if (statusBefore === 'suggested') trackEvent(ANALYTICS_EVENTS.TASK_SUGGESTION_DISMISSED, { task_id: id, source: SOURCE });
    void revalidateUntilApplied(refresh.tasks, isApplied).then((isShown) => {
      if (isShown) bringBack();
      return Promise.allSettled([refresh.detail(), refresh.card()]);
    });
  } catch (failure) {
    bringBack();
    notifyTaskActionFailure(failure);
    void refreshTask(place);
  }
}

/** The task stays, and shows what the service has answered. */
async function commit(place: LatestPlace, press: Press): Promise<void> {
  const { id, action, verb, statusBefore } = press;
  let decision: ReturnType<typeof startTaskDecision>;
  try {
    const input = await collectTaskActionInput(id, action, press.form);
    if (!input) return;
    const { form } = input;
    // The user may have taken their time to answer.
    const { before, isApplied } = rowOf(place, id);
    decision = verb ? startTaskDecision({ taskId: id, verb, fromStatus: statusBefore, form, surface: SOURCE }) : undefined;
    const answer = await runTaskAction(id, action, form);
    if (!answer) return;
    decision?.settle('success');
    reportStatus(press, answer);
    const { commitTaskUpdate, refresh } = place.current.list;
    if (isCommittedTaskResult(answer)) commitTaskUpdate(answer, before);
    await revalidateUntilApplied(refresh.tasks, isApplied);
    // The action has succeeded, whether or not the page can be read again.
    await Promise.allSettled([refresh.detail(), refresh.card()]);
  } catch (failure) {
    decision?.settle('error');
    notifyTaskActionFailure(failure);
    void refreshTask(place);
  }
}

function reportStatus({ id, cta, statusBefore }: Press, answer: unknown): void {
  const toStatus = committedTaskStatus(answer);
  if (!cta || !toStatus || toStatus === statusBefore) return;
  trackTaskStatusChanged({ taskId: id, fromStatus: statusBefore ?? 'unknown', toStatus, triggerSource: `cta_${cta}`, source: SOURCE });
}

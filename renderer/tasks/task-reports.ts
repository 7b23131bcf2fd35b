import type { ModuleEvents } from '../../common/agent-events.ts';
import { asRecord, cleanText } from '../../common/loose-values.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import type { CardFormValues } from '../content/cards/card-context.ts';
import { AccountStore } from '../store.ts';
import { TASK_SCHEME_ACTIONS } from '../ui/links/deep-link.ts';

/** What product analytics learn of tasks: how their status changes, and what the user decides about them. */

// Words

const STATUS_ALIASES: Readonly<Record<string, string>> = {
  need: 'needs_you',
  sugg: 'suggested',
  suggestion: 'suggested',
  active: 'in_progress',
};
const TERMINAL_STATUSES: readonly string[] = ['done', 'failed', 'cancelled'];

/** Each status by one name, however the server writes it. Nothing for none. */
export function taskAnalyticsStatus(status: unknown): string | undefined {
  const word = cleanText(status).toLowerCase();
  return (Object.hasOwn(STATUS_ALIASES, word) && STATUS_ALIASES[word]) || word || undefined;
}

/** The status of the task that a server answered a verb with. */
export const committedTaskStatus = (answer: unknown): string | undefined => taskAnalyticsStatus(asRecord(answer)?.status);

/** The verbs that stand on buttons. */
export const taskCta = (verb: string): string | undefined => TASK_SCHEME_ACTIONS.find((each) => each === verb);

// Status changes

/** How long the agent's echo of what the user did can take. */
const USER_TRANSITION_WINDOW_MS = 30_000;

interface UserTransition {
  readonly toStatus: string;
  readonly at: number;
}

/** The last change that the user made to each task. */
const userTransitions = new AccountStore<ReadonlyMap<string, UserTransition>>(new Map());

function rememberTransition(taskId: string, transition?: UserTransition): void {
  const next = new Map(userTransitions.getSnapshot());
  next.delete(taskId);
  if (transition) next.set(taskId, transition);
  userTransitions.set(next);
}

export interface TaskStatusChange {
  readonly taskId: string;
  readonly fromStatus: string;
  readonly toStatus: string;
  readonly triggerSource: string;
  readonly source: string;
}

export function trackTaskStatusChanged({ taskId, fromStatus, toStatus, triggerSource, source }: TaskStatusChange): void {
  if (triggerSource !== 'agent_event') rememberTransition(taskId, { toStatus, at: Date.now() });
  trackEvent(ANALYTICS_EVENTS.TASK_STATUS_CHANGED, {
    task_id: taskId,
    from_status: fromStatus,
    to_status: toStatus,
    trigger_source: triggerSource,
    source,
    is_terminal: TERMINAL_STATUSES.includes(toStatus),
    object_type: 'zelu_task',
  });
}

/** Reports what the agent did to a task by itself. */
export function trackAgentTaskStatusEvent({ header, kind }: ModuleEvents['task']): void {
  if (kind?.$case !== 'statusChanged' || !header?.objectId) return;
  const from = taskAnalyticsStatus(kind.statusChanged.fromStatus);
  const toStatus = taskAnalyticsStatus(kind.statusChanged.toStatus);
  if (!toStatus || toStatus === from || shouldSkipAgentTransition(header.objectId, toStatus)) return;
  const source = 'agent_event';
  trackTaskStatusChanged({ taskId: header.objectId, fromStatus: from ?? 'unknown', toStatus, triggerSource: source, source });
}

/** Whether the agent only tells what the user has just done. Each change of the user answers for one event. */
export function shouldSkipAgentTransition(taskId: string, toStatus: string): boolean {
  const own = userTransitions.getSnapshot().get(taskId);
  if (!own) return false;
  const isOld = Date.now() - own.at >= USER_TRANSITION_WINDOW_MS;
  const isEcho = !isOld && own.toStatus === toStatus;
  if (isOld || isEcho) rememberTransition(taskId);
  return isEcho;
}

// Decisions

const CONNECT_LINK = 'zelu://action/connect';

interface DecisionAction {
  readonly action: string;
  readonly form?: CardFormValues | undefined;
}

export function decisionContentType(actions: readonly DecisionAction[]): 'form' | 'connect' | 'respond_free_text' | 'plain_cta' {
  if (actions.some(({ form }) => form)) return 'form';
  if (actions.some(({ action }) => action.includes(CONNECT_LINK))) return 'connect';
  return actions.some(({ action }) => action.includes('respond')) ? 'respond_free_text' : 'plain_cta';
}

const DECISION_SOURCES: Readonly<Record<string, string>> = { needs_you: 'needs_you', suggested: 'suggested', paused: 'paused' };

/** Nothing for a status in which there is nothing to decide. */
export const decisionSourceFromStatus = (status: string | undefined): string | undefined =>
  status !== undefined && Object.hasOwn(DECISION_SOURCES, status) ? DECISION_SOURCES[status] : undefined;

const DECISIONS: Readonly<Record<string, string>> = { accept: 'approve', cancel: 'reject', resume: 'continue' };

/** For each place that shows a task with what the user can decide about it. */
export function trackSheetDecisionShown(
  taskId: string,
  source: string,
  contentType: ReturnType<typeof decisionContentType>,
  surface: string,
): void {
  const properties = { decision_source: source, surface, content_type: contentType, task_id: taskId };
  trackEvent(ANALYTICS_EVENTS.SHEET_DECISION_SHOWN, properties);
}

/** Nothing for a verb that decides nothing. */
function decisionForVerb(verb: string, hasForm: boolean): string | undefined {
  if (verb === 'respond') return hasForm ? 'edit' : 'approve';
  return Object.hasOwn(DECISIONS, verb) ? DECISIONS[verb] : undefined;
}

export interface TaskDecision {
  /** Only the first outcome counts. */
  settle(outcome: 'success' | 'error'): void;
}

export interface TaskDecisionStart {
  readonly taskId: string;
  readonly verb: string;
  readonly fromStatus?: string | undefined;
  readonly form?: CardFormValues | undefined;
  /** Where the user decides. */
  readonly surface: string;
}

export function startTaskDecision({ taskId, verb, fromStatus, form, surface }: TaskDecisionStart): TaskDecision | undefined {
  const decision = decisionForVerb(verb, form !== undefined);
  const source = decisionSourceFromStatus(fromStatus) ?? (verb === 'respond' ? 'needs_you' : undefined);
  if (!decision || !source) return undefined;
  const startedAt = Date.now();
  let isSettled = false;
  return {
    settle(outcome) {
      if (isSettled) return;
      isSettled = true;
      trackEvent(ANALYTICS_EVENTS.SHEET_DECISION_RESOLVED, {
        decision,
        action: `task-${verb}`,
        decision_source: source,
        task_id: taskId,
        had_form: form !== undefined,
        field_count: Object.keys(form ?? {}).length,
        outcome,
        latency_ms: Date.now() - startedAt,
        surface,
      });
    },
  };
}

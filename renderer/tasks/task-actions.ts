import { i18n } from '../../common/i18n/i18n.ts';
import type { JsonRecord } from '../../common/server/area.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { runConnectorConnectAction } from '../connectors/connect-action.ts';
import type { CardFormValues } from '../content/cards/card-context.ts';
import { promptText } from '../ui/dialogs/alert-queue.ts';
import { type DeepLinkTarget, parseDeepLink } from '../ui/links/deep-link.ts';

/** What the user can have done to a task: a verb such as "pause", alone or in a link that names the task too. */

export interface TaskActionTarget {
  readonly id: string;
  readonly action: string;
}

/** Long enough for a server that is slow, and short enough for a user who waits. */
export const TASK_ACTION_REQUEST_OPTIONS = { timeoutMs: 20_000 } as const;

const TASK_ACTION_PREFIX = 'task-';

/** The name of the application that a link wants to connect; empty when it doesn't say. */
export function connectToolkit(target: DeepLinkTarget | null): string | undefined {
  return target?.kind === 'action' && target.name === 'connect' ? (target.params.get('toolkit') ?? '') : undefined;
}

/** Nothing for an action that does something else. `fallbackId` is the task of a verb that stands alone. */
export function resolveTaskActionTarget(fallbackId: string, rawAction: string): TaskActionTarget | undefined {
  const text = rawAction.trim();
  const link = parseDeepLink(text);
  if (link) return link.kind === 'task-action' ? { id: link.idStr, action: link.action } : undefined;
  const action = text.startsWith(TASK_ACTION_PREFIX) ? text.slice(TASK_ACTION_PREFIX.length).trim() : text;
  return action ? { id: fallbackId, action } : undefined;
}

/** The verb of an action; nothing for a link that leads elsewhere. */
export const taskActionVerb = (action: string): string | undefined => resolveTaskActionTarget('', action)?.action;

/** Whether the user wants to see no more of the task. */
export const isTaskDismissAction = (action: string): boolean => taskActionVerb(action) === 'dismiss';

/** The task whose page a link opens; nothing for other actions. */
export function viewedTaskId(action: string): string | undefined {
  const link = parseDeepLink(action);
  return link?.kind === 'detail' && link.detail.type === 'task' ? link.detail.id : undefined;
}

/** Asks for the words that an answer needs. Nothing when the user gives none: then nothing is to be done. */
export async function collectTaskActionInput(
  id: string,
  action: string,
  form?: CardFormValues,
): Promise<{ readonly form?: CardFormValues | undefined } | undefined> {
  if (form || resolveTaskActionTarget(id, action)?.action !== 'respond') return { form };
  const answer = await promptText({
    title: i18n.t('task.prompt.response'),
    confirmLabel: i18n.t('common.save'),
    cancelLabel: i18n.t('common.cancel'),
  });
  return answer?.trim() ? { form: { answer: answer.trim() } } : undefined;
}

/** Answers the task as the server has it then, or nothing when there was nothing to send. */
export async function runTaskAction(id: string, action: string, form?: CardFormValues): Promise<JsonRecord | undefined> {
  const toolkit = connectToolkit(parseDeepLink(action));
  if (toolkit !== undefined) {
    await runConnectorConnectAction(toolkit);
    return undefined;
  }
  const target = resolveTaskActionTarget(id, action);
  if (!target || (target.action === 'respond' && !form)) return undefined;
  // The verb may set the task going, which then needs the answers.
  if (form) await zeluServerSdk.tasks.cardForm({ id_str: target.id, form }, TASK_ACTION_REQUEST_OPTIONS);
  return sendVerb(target);
}

function sendVerb({ id, action }: TaskActionTarget): Promise<JsonRecord> {
  const { tasks } = zeluServerSdk;
  switch (action) {
    case 'accept':
    case 'pause':
    case 'resume':
    case 'retry':
    case 'respond':
      return tasks[action](id, TASK_ACTION_REQUEST_OPTIONS);
    case 'cancel':
    case 'dismiss':
      return tasks.cancel(id, '', TASK_ACTION_REQUEST_OPTIONS);
    case 'done':
    case 'failed':
      return tasks[action](id, '', TASK_ACTION_REQUEST_OPTIONS);
    default:
      return tasks.action(id, action, {}, TASK_ACTION_REQUEST_OPTIONS);
  }
}

import { ROUTINE_STATUS_CHANGES } from '../../../../common/routine-records.ts';
import { zeluServerSdk } from '../../../../common/server/runtime.ts';
import { runConnectorConnectAction } from '../../../connectors/connect-action.ts';
import type { SidekickEntry } from '../../../routines/models.ts';
import { updateSidekickStatus } from '../../../routines/routine-data.ts';
import { collectTaskActionInput, connectToolkit, runTaskAction } from '../../../tasks/task-actions.ts';
import { readTaskCards } from '../../../tasks/task-card-cache.ts';
import { committedTaskStatus, startTaskDecision, taskCta, trackTaskStatusChanged } from '../../../tasks/task-reports.ts';
import { type DeepLinkParams, parseDeepLink } from '../../../ui/links/deep-link.ts';
import type { CardFormValues } from '../card-context.ts';
import { markCardFormSent } from '../forms/use-card-form-values.ts';

export interface CardSubmission {
  /** The chat that the card belongs to. */
  readonly chatId?: number | undefined;
  readonly cardId: string;
  /** The action of the pressed button: a link of Zelu, or a word that the card's owner on the server understands. */
  readonly button: string;
  /** The ids of the chosen options. */
  readonly selection: readonly string[];
  readonly form?: CardFormValues | undefined;
}

export interface CardSubmissionHandlers {
  onSendMessage(text: string, options: { readonly hiddenText?: string; readonly chatId?: number }): unknown;
}

export interface RoutineStatusResult {
  readonly kind: 'sidekick-status';
  readonly queryId: string;
  readonly data: SidekickEntry;
}

/** Carries out what a button of a card says. Rejects with the failure of whatever it asked for. */
export async function submitCardAction(
  { chatId, cardId, button, selection, form }: CardSubmission,
  { onSendMessage }: CardSubmissionHandlers,
): Promise<RoutineStatusResult | undefined> {
  const link = parseDeepLink(button);
  const toolkit = connectToolkit(link);
  if (toolkit !== undefined) {
    await runConnectorConnectAction(toolkit);
    return undefined;
  }
  if (link?.kind === 'task-action') {
    await submitTaskAction(link.idStr, link.action, button, form);
    if (form) markCardFormSent(chatId, cardId);
    await readTaskCards(link.idStr);
    return undefined;
  }
  if (link?.kind === 'action' && link.name === 'sidekick-update-status') return changeRoutineStatus(link.params);

  if (chatId === undefined) throw new Error('Missing chat id for card form submission');
  const values = form ?? (selection.length > 0 ? { selection } : {});
  await zeluServerSdk.card.form({ chat_id: chatId, card_id: cardId, button, form: values });
  markCardFormSent(chatId, cardId);
  if (link?.kind === 'message') {
    const { text, hiddenText, chatId: target } = link;
    onSendMessage(text, { ...(hiddenText && { hiddenText }), ...(target && { chatId: target }) });
  }
  return undefined;
}

async function submitTaskAction(taskId: string, verb: string, button: string, given: CardFormValues | undefined): Promise<void> {
  const input = await collectTaskActionInput('', button, given);
  if (!input) return;
  const decision = startTaskDecision({ taskId, verb, form: input.form, surface: 'zelu_sheet' });
  let answer: unknown;
  try {
    answer = await runTaskAction('', button, input.form);
  } catch (failure) {
    decision?.settle('error');
    throw failure;
  }
  decision?.settle('success');
  const toStatus = committedTaskStatus(answer);
  const cta = taskCta(verb);
  if (toStatus && cta) {
    trackTaskStatusChanged({ taskId, fromStatus: 'unknown', toStatus, triggerSource: `cta_${cta}`, source: 'task_card_chat' });
  }
}

async function changeRoutineStatus(params: DeepLinkParams): Promise<RoutineStatusResult> {
  const id = params.get('id')?.trim();
  const word = params.get('status')?.trim().toLowerCase();
  const status = ROUTINE_STATUS_CHANGES.find((each) => each === word);
  if (!id || !status) throw new Error('Invalid Routine status action');
  return { kind: 'sidekick-status', queryId: id, data: await updateSidekickStatus(id, status) };
}

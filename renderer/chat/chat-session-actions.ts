/*
 * Carries out renaming and deleting a chat, from the question to the user up to the call of the
 * bridge. The bridge answers failures as values; succeed turns them into thrown errors, so that
 * the steps after a call run only when it worked. useChatSessionActions starts the two dialogs and
 * turns whatever is thrown out of them into a notice.
 */
import { useMemo } from 'react';
import type { BridgeResult } from '../../common/bridge-result.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { NativeBridgeError } from '../files/native-bridge-error.ts';
import { confirm, promptText } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { useLatest } from '../use-latest.ts';
import type { ChatSessionSummary } from './chat-sidebar.ts';
import { forgetChatDraft } from './composer/stored-drafts.ts';

/** Renaming and deleting a chat from wherever it is listed. The list itself hears of it from the service. */

export class ChatSessionManagementError extends NativeBridgeError {
  override readonly name = 'ChatSessionManagementError';
}

async function succeed<Fields>(result: Promise<BridgeResult<Fields>> | undefined): Promise<Fields> {
  // The optional chains in the callers give undefined when the bridge or the method isn't there,
  // which thus fails like a refused call instead of passing for done.
  if (!result) throw new ChatSessionManagementError('unavailable', 'Chat bridge is unavailable');
  const answer = await result;
  if (!answer.ok) throw new ChatSessionManagementError(answer.reason, answer.message);
  return answer;
}

/** Answers the title as it was stored. */
export async function renameChatSession(chatId: number, title: string): Promise<string> {
  return (await succeed(window.zelu?.chat?.renameSession?.({ chatId: `${chatId}`, title }))).title;
}

export async function deleteChatSession(chatId: number): Promise<void> {
  await succeed(window.zelu?.chat?.deleteSession?.({ chatId: `${chatId}` }));
  // Reached only when the service has deleted the chat. After a failure the draft is still there,
  // like the chat.
  forgetChatDraft(chatId);
}

async function askAndRename({ chatId, title }: ChatSessionSummary): Promise<void> {
  const current = title.trim();
  const next = await promptText({
    title: i18n.t('chat.session.rename.title'),
    placeholder: i18n.t('chat.session.rename.placeholder'),
    defaultValue: current,
    selectDefaultValue: true,
    confirmLabel: i18n.t('common.save'),
    cancelLabel: i18n.t('common.cancel'),
  });
  // Nothing is sent for null or for an unchanged title. The comparison is with the trimmed one:
  // for " Plan ", the answer "Plan" makes no call.
  if (next !== null && next !== current) await renameChatSession(chatId, next);
}

async function askAndDelete({ chatId, title }: ChatSessionSummary, onDeleted: () => void): Promise<void> {
  await confirm({
    tone: 'danger',
    title: i18n.t('chat.session.delete.title', { title: title.trim() || i18n.t('chat.session.untitled') }),
    description: i18n.t('chat.session.delete.description'),
    confirmLabel: i18n.t('common.delete'),
    cancelLabel: i18n.t('common.cancel'),
    // The deletion is handed to the dialog as its action, and onDeleted follows only if it
    // succeeds.
    action: async () => {
      await deleteChatSession(chatId);
      onDeleted();
    },
  });
}

export interface ChatSessionActionsOptions {
  readonly selectedChatId: number | null;
  /** The chat that the user looks at is gone. */
  readonly onDeletedSelected: () => void;
}

/** Each action asks the user first, and tells when it fails. The functions stay the same from one drawing to the next. */
export function useChatSessionActions(options: ChatSessionActionsOptions) {
  // The memo depends on this holder alone, so the functions stay the same while they read the
  // newest options through it.
  const latest = useLatest(options);
  return useMemo(
    () => ({
      requestRename(session: ChatSessionSummary): void {
        askAndRename(session).catch(() => notify.error(i18n.t('chat.session.rename.failed')));
      },
      requestDelete(session: ChatSessionSummary): void {
        const onDeleted = () => {
          // Compared after the deletion, not when it was asked for. If the user deletes chat 7 and
          // has moved on to 9 by then, they stay where they are.
          if (latest.current.selectedChatId === session.chatId) latest.current.onDeletedSelected();
        };
        askAndDelete(session, onDeleted).catch(() => notify.error(i18n.t('chat.session.delete.failed')));
      },
    }),
    [latest],
  );
}

/*
 * Builds the `host` for a page that places the context and the to-do dialog itself. The translated
 * error text goes into both the card actions and the to-do actions, which are then merged with the
 * chat's id and the opener of the editor. Each part is memoized on what it uses, so `host` changes
 * only when one of its parts does.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useTodoCardCache } from '../../../todos/todo-card-cache.ts';
import { useTodoEdit } from '../../../todos/todo-edit.ts';
import { createTodoCardActions } from '../../../todos/todo-writes.ts';
import { notify } from '../../../ui/notices/notify.ts';
import type { WorkspaceOpenTarget } from '../../../workspace/navigation/targets.ts';
import type { CardSubmissionHandlers } from '../actions/submit-card-action.ts';
import type { ChatCardHost } from '../card-host.ts';
import { useChatCardActions } from './chat-card-actions.ts';

export interface ChatCardHostOptions extends Pick<ChatCardHost, 'mainChatId' | 'claimPendingListeningRecapRefresh'> {
  readonly onOpenRoute: (target: WorkspaceOpenTarget) => void;
  readonly onSendMessage: CardSubmissionHandlers['onSendMessage'];
}

/** For a page that shows a chat: `host` goes into its `ChatCardHostContext`, and `todoEdit` to its `TaskCreateDialog`. */
export function useChatCardHostController({
  mainChatId,
  claimPendingListeningRecapRefresh,
  onOpenRoute,
  onSendMessage,
}: ChatCardHostOptions) {
  const { t } = useTranslation();
  const errorMessage = t('chat.card.actionError');
  const actions = useChatCardActions(errorMessage, onOpenRoute, onSendMessage, mainChatId);
  const commit = useTodoCardCache();
  // Uses the notice id of failed card actions, so that one failure replaces the other's notice on
  // the screen.
  const todoActions = useMemo(
    () => createTodoCardActions({ onCommitted: commit, onError: () => notify.error(errorMessage, { id: 'card-action' }) }),
    [commit, errorMessage],
  );
  const todoEdit = useTodoEdit(t('task.notice.updateTodoFailed.title'), t('task.notice.updateTodoFailed.detail'));
  // Picked out so that `host` is rebuilt when this function changes, and not for other changes in
  // the dialog's state.
  const { onEditTodo } = todoEdit;
  const host = useMemo<ChatCardHost>(
    () => ({ mainChatId, claimPendingListeningRecapRefresh, ...actions, ...todoActions, onEditTodo }),
    [mainChatId, claimPendingListeningRecapRefresh, actions, todoActions, onEditTodo],
  );
  // Callers get the same pair as long as neither half has changed.
  return useMemo(() => ({ host, todoEdit }), [host, todoEdit]);
}

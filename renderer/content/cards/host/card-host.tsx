import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { TaskCreateDialog } from '../../../tasks/create/task-create-dialog.tsx';
import { useTodoCardCache } from '../../../todos/todo-card-cache.ts';
import { useTodoEdit } from '../../../todos/todo-edit.ts';
import { createTodoCardActions } from '../../../todos/todo-writes.ts';
import { notify } from '../../../ui/notices/notify.ts';
import type { WorkspaceOpenTarget } from '../../../workspace/navigation/targets.ts';
import type { CardSubmissionHandlers } from '../actions/submit-card-action.ts';
import { type ChatCardHost, ChatCardHostContext } from './card-host-context.ts';
import { useChatCardActions } from './chat-card-actions.ts';

interface CardHostHandlers extends Pick<ChatCardHost, 'claimPendingListeningRecapRefresh'> {
  readonly onOpenRoute: (target: WorkspaceOpenTarget) => void;
  readonly onSendMessage: CardSubmissionHandlers['onSendMessage'];
}

export interface CardHostProps extends CardHostHandlers {
  /** The chat that the cards belong to. Null before it is created. */
  chatId: number | null;
  children: ReactNode;
}

/**
 * Every view that shows cards of a chat places them in one. It carries out what the user does on the cards, and has the dialog
 * in which their to-dos are edited.
 */
export function CardHost({ chatId, children, ...handlers }: CardHostProps) {
  // Before the chat exists, null becomes undefined here. An action that names no owner chat is
  // then submitted without a chat id.
  const { host, todoEdit } = useChatCardHostController({ mainChatId: chatId ?? undefined, ...handlers });
  return (
    <ChatCardHostContext value={host}>
      {children}
      <TaskCreateDialog mode="todo" editing {...todoEdit} />
    </ChatCardHostContext>
  );
}

export interface ChatCardHostOptions extends CardHostHandlers, Pick<ChatCardHost, 'mainChatId'> {}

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
  // The notice id is the one that `runForCard` uses for failed card actions, so a failed to-do
  // change and a failed action share one notice instead of piling up.
  const todoActions = useMemo(
    () => createTodoCardActions({ onCommitted: commit, onError: () => notify.error(errorMessage, { id: 'card-action' }) }),
    [commit, errorMessage],
  );
  const todoEdit = useTodoEdit(t('task.notice.updateTodoFailed.title'), t('task.notice.updateTodoFailed.detail'));
  // Taken out so that the memo of `host` depends on this function and not on the whole state of
  // the dialog.
  const { onEditTodo } = todoEdit;
  // Later spreads win over earlier ones of the same name, so the order of the parts counts when a
  // new action is added.
  const host = useMemo<ChatCardHost>(
    () => ({ mainChatId, claimPendingListeningRecapRefresh, ...actions, ...todoActions, onEditTodo }),
    [mainChatId, claimPendingListeningRecapRefresh, actions, todoActions, onEditTodo],
  );
  return useMemo(() => ({ host, todoEdit }), [host, todoEdit]);
}

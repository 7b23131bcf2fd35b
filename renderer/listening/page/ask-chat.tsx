import { memo, useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Conversation } from '../../chat/conversation.tsx';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { ListeningRoutineStarters, useListeningRoutineStarters } from '../routines/routine-starters-block.tsx';

export interface ListeningAskChatProps {
  /** The chat of the session that the page shows. */
  chatId: number;
  /** The session runs, so its routines can be asked. */
  live: boolean;
  /** False while the page is on its way out. */
  enabled: boolean;
  /** The user has opened the panel, and wants to write. */
  focused: boolean;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

/** The session's chat, in the conversation that the workspace keeps for the listening page. */
export const ListeningAskChat = memo(({ chatId, live, enabled, focused, onOpenRoute }: ListeningAskChatProps) => {
  const { t } = useTranslation();
  const { chat, sendMessage } = useChatRuntimeView();
  const { selectedChatId, selectSession } = chat;
  useLayoutEffect(() => {
    if (enabled) selectSession(chatId, 'listening_chat');
  }, [enabled, chatId, selectSession]);
  // Until the runtime has selected the chat, it still shows that of another session.
  const isSelected = selectedChatId === chatId;
  const starters = useListeningRoutineStarters(chatId, enabled && live && isSelected, sendMessage);

  return (
    <Conversation
      offers={{ listening: true, skills: true, routines: true }}
      placeholder={t('listening.workspace.askPlaceholder')}
      onOpenRoute={onOpenRoute}
      emptyTitle={null}
      emptyContent={starters && <ListeningRoutineStarters chatId={chatId} block={starters} />}
      canSend={isSelected}
      countsAsRead={enabled && isSelected ? 'atItsEnd' : 'never'}
      focusOnSight={focused}
    />
  );
});

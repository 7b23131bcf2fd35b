import { memo, useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatComposerRoutineControls } from '../../chat/composer/use-composer-routines.ts';
import { useChatComposerSkillControls } from '../../chat/composer/use-composer-skills.ts';
import { ChatSurface } from '../../chat/feed/chat-surface.tsx';
import { renderRuntimeChatFeed } from '../../chat/feed/runtime-chat-feed.tsx';
import { useChatSessionRead } from '../../chat/page/use-chat-session-read.ts';
import { useListeningControls } from '../../chat/page/use-listening-controls.ts';
import { runtimeComposerProps } from '../../chat/runtime/composer-props.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { useChatVoiceInput } from '../../dictation/use-chat-voice-input.ts';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';
import { useSidekickDividerNavigation } from '../../workspace/divider-navigation.ts';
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
  const { chat, composer, chatList, sendMessage, mainRunSuccessNonce } = useChatRuntimeView();
  const { selectedChatId, selectSession, state } = chat;
  useLayoutEffect(() => {
    if (enabled) selectSession(chatId, 'listening_chat');
  }, [enabled, chatId, selectSession]);
  /** Until then, it still shows the chat of another session. */
  const isSelected = selectedChatId === chatId;

  const onLiveEdgeChange = useChatSessionRead({
    chatId,
    unread: chatList.sessions.find((session) => session.chatId === chatId)?.unread,
    onMarkRead: chatList.markRead,
    enabled: enabled && isSelected,
    ready: state.hydrated && state.status !== 'loading' && state.status !== 'streaming',
    requireLiveEdge: true,
  });
  const onOpenSidekick = useSidekickDividerNavigation(onOpenRoute);
  const { host, todoEdit } = useChatCardHostController({
    mainChatId: selectedChatId ?? undefined,
    onOpenRoute,
    onSendMessage: sendMessage,
    claimPendingListeningRecapRefresh: chat.claimPendingListeningRecapRefresh,
  });
  const starters = useListeningRoutineStarters(chatId, enabled && live && isSelected, sendMessage);
  const voice = useChatVoiceInput({ draft: composer.draft, onDraftChange: composer.setDraft });
  const listening = useListeningControls();
  const skills = useChatComposerSkillControls(composer, onOpenRoute, mainRunSuccessNonce);
  const routines = useChatComposerRoutineControls(composer, onOpenRoute);

  return (
    <ChatCardHostContext value={host}>
      <ChatSurface
        state={state}
        messageCount={chat.messageCount}
        freshSession={chat.freshSession}
        chatId={selectedChatId}
        landingWhenEmpty={false}
        hideEmptyHint
        emptyContent={starters && <ListeningRoutineStarters chatId={chatId} block={starters} />}
        renderFeed={renderRuntimeChatFeed}
        onLiveEdgeChange={onLiveEdgeChange}
        onOpenRoute={onOpenRoute}
        onOpenSidekick={onOpenSidekick}
        composer={{
          ...runtimeComposerProps({ chat, composer }),
          pageReference: composer.pageReference,
          onRemovePageReference: composer.removePageReference,
          canSend: chat.canSend && isSelected,
          focusOnSight: focused,
          placeholder: t('listening.workspace.askPlaceholder'),
          voice,
          listening,
          skills,
          routines,
        }}
      />
      <TaskCreateDialog {...todoEdit} />
    </ChatCardHostContext>
  );
});

import { memo, useCallback, useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatSurface } from '../../chat/feed/chat-surface.tsx';
import { renderRuntimeChatFeed } from '../../chat/feed/runtime-chat-feed.tsx';
import type { RoutineAttribution } from '../../chat/messages/message.ts';
import { useChatSessionRead } from '../../chat/page/use-chat-session-read.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { useChatVoiceInput } from '../../dictation/use-chat-voice-input.ts';
import { type WorkspaceOpenTarget, workspaceEntityTarget } from '../../shell/navigation/targets.ts';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';

export interface ListeningAskChatProps {
  /** The chat of the session that the page shows. */
  chatId: number;
  /** False while the page is on its way out. */
  enabled: boolean;
  /** The microphone is taken. */
  recording: boolean;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
}

/** The session's chat, in the conversation that the workspace keeps for the listening page. */
export const ListeningAskChat = memo(({ chatId, enabled, recording, onOpenRoute }: ListeningAskChatProps) => {
  const { t } = useTranslation();
  const { chat, composer, chatList, sendMessage } = useChatRuntimeView();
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
  const onOpenSidekick = useCallback(
    ({ id }: RoutineAttribution) => id && onOpenRoute(workspaceEntityTarget('sidekick', id)),
    [onOpenRoute],
  );
  const { host, todoEdit } = useChatCardHostController({
    mainChatId: selectedChatId ?? undefined,
    onOpenRoute,
    onSendMessage: sendMessage,
    claimPendingListeningRecapRefresh: chat.claimPendingListeningRecapRefresh,
  });
  const voice = useChatVoiceInput({ draft: composer.draft, onDraftChange: composer.setDraft });

  return (
    <ChatCardHostContext value={host}>
      <ChatSurface
        state={state}
        messageCount={chat.messageCount}
        freshSession={chat.freshSession}
        chatId={selectedChatId}
        landingWhenEmpty={false}
        hideEmptyHint
        transparentBackground
        composerBottomInset="controlBar"
        renderFeed={renderRuntimeChatFeed}
        onLiveEdgeChange={onLiveEdgeChange}
        onOpenRoute={onOpenRoute}
        onOpenSidekick={onOpenSidekick}
        composer={{
          draft: composer.draft,
          onDraftChange: composer.setDraft,
          placeholder: t('listening.workspace.askPlaceholder'),
          attachments: chat.attachments,
          attachmentsFull: chat.attachmentsFull,
          onPickFiles: chat.attachFiles,
          onRemoveAttachment: chat.removeAttachment,
          onRetryAttachment: chat.retryAttachment,
          canSend: chat.canSend && isSelected,
          busy: chat.creatingSession,
          submitting: chat.creatingSession || chat.submittingMessage,
          showStop: chat.stopToken !== '',
          canStop: chat.canStop,
          onStop: () => chat.stop(chat.stopToken),
          onSubmit: composer.submit,
          focusNonce: composer.focusNonce,
          voice,
          ...(recording && { listening: { kind: 'stop' } }),
        }}
      />
      <TaskCreateDialog {...todoEdit} />
    </ChatCardHostContext>
  );
});

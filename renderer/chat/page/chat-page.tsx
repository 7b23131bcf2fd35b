import Pencil from 'lucide-react/icons/pencil';
import Trash from 'lucide-react/icons/trash-2';
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { workspaceEntityTarget } from '../../shell/navigation/targets.ts';
import { useWorkspaceContentTitle } from '../../shell/workspace/content-titles.tsx';
import type { WorkspacePageProps } from '../../shell/workspace/route-view.tsx';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';
import { useScreenKey } from '../../ui/transitions/screen-stack.tsx';
import { DetailPageActions } from '../../ui/workspace/detail-page-actions.tsx';
import { useChatSessionActions } from '../chat-session-actions.ts';
import { useChatComposerRoutineControls } from '../composer/use-composer-routines.ts';
import { useChatComposerSkillControls } from '../composer/use-composer-skills.ts';
import { ChatSurface } from '../feed/chat-surface.tsx';
import { renderRuntimeChatFeed } from '../feed/runtime-chat-feed.tsx';
import type { RoutineAttribution } from '../messages/message.ts';
import { useChatRuntimeView } from '../runtime/use-chat-runtime.ts';
import { WorkspaceChatRuntimeBoundary, WorkspaceChatRuntimeLease } from '../runtime/workspace-runtimes.tsx';
import { useChatSessionRead } from './use-chat-session-read.ts';

/** A chat on a page of its own, in the conversation that the workspace keeps for the page. */
export function ChatPageRoute(props: WorkspacePageProps) {
  const runtimeKey = `page:${useScreenKey()}`;
  return (
    <WorkspaceChatRuntimeLease runtimeKey={runtimeKey}>
      <WorkspaceChatRuntimeBoundary runtimeKey={runtimeKey}>
        <ChatPageView {...props} />
      </WorkspaceChatRuntimeBoundary>
    </WorkspaceChatRuntimeLease>
  );
}

function ChatPageView({ detailTarget, onOpenRoute }: WorkspacePageProps) {
  const { t } = useTranslation();
  const { chat, composer, chatList, sendMessage, mainRunSuccessNonce } = useChatRuntimeView();
  const { selectedChatId, freshSession } = chat;
  const session = freshSession ? undefined : chatList.sessions.find(({ chatId }) => chatId === selectedChatId);
  const { requestRename, requestDelete } = useChatSessionActions({ selectedChatId, onDeletedSelected: () => onOpenRoute('chat') });
  const onLiveEdgeChange = useChatSessionRead({ chatId: selectedChatId, unread: session?.unread, onMarkRead: chatList.markRead });
  const skills = useChatComposerSkillControls(composer, onOpenRoute, mainRunSuccessNonce);
  const routines = useChatComposerRoutineControls(composer, onOpenRoute);
  const isSubmitting = chat.creatingSession || chat.submittingMessage;
  // The first message is about to give the chat its title.
  const title = session?.title.trim() || (isSubmitting ? undefined : t('chat.session.untitled'));
  useWorkspaceContentTitle(detailTarget ?? 'chat', freshSession ? null : title);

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

  const menu = session && [
    { label: t('chat.session.rename.action'), icon: Pencil, onClick: () => requestRename(session) },
    { label: t('common.delete'), icon: Trash, danger: true, onClick: () => requestDelete(session) },
  ];
  return (
    <ChatCardHostContext value={host}>
      <DetailPageActions {...(menu && { menu })} />
      <ChatSurface
        state={chat.state}
        messageCount={chat.messageCount}
        freshSession={freshSession}
        chatId={selectedChatId}
        renderFeed={renderRuntimeChatFeed}
        onLiveEdgeChange={onLiveEdgeChange}
        onOpenRoute={onOpenRoute}
        onOpenSidekick={onOpenSidekick}
        composer={{
          draft: composer.draft,
          onDraftChange: composer.setDraft,
          attachments: chat.attachments,
          attachmentsFull: chat.attachmentsFull,
          onPickFiles: chat.attachFiles,
          onRemoveAttachment: chat.removeAttachment,
          canSend: chat.canSend,
          busy: chat.creatingSession,
          submitting: isSubmitting,
          showStop: chat.stopToken !== '',
          canStop: chat.canStop,
          onStop: () => chat.stop(chat.stopToken),
          onSubmit: composer.submit,
          focusNonce: composer.focusNonce,
          skills,
          routines,
        }}
      />
      <TaskCreateDialog {...todoEdit} />
    </ChatCardHostContext>
  );
}

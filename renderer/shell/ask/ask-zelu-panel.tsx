import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatSurface } from '../../chat/feed/chat-surface.tsx';
import { renderRuntimeChatFeed, renderRuntimeChatFeedWithoutRetry } from '../../chat/feed/runtime-chat-feed.tsx';
import sideChat from '../../chat/feed/side-chat.module.css';
import { useChatSessionRead } from '../../chat/page/use-chat-session-read.ts';
import { runtimeComposerProps } from '../../chat/runtime/composer-props.ts';
import { useChatRuntimeView } from '../../chat/runtime/use-chat-runtime.ts';
import { ChatCardHostContext } from '../../content/cards/card-host.ts';
import { useChatCardHostController } from '../../content/cards/host/chat-card-host.ts';
import { TaskCreateDialog } from '../../tasks/task-create-dialog.tsx';
import { classNames } from '../../ui/class-names.ts';
import { CloseButton } from '../../ui/controls/icon-button.tsx';
import type { WorkspaceOpenTarget } from '../navigation/targets.ts';
import styles from './ask-zelu-panel.module.css';
import { useSidekickDividerNavigation } from './divider-navigation.ts';
import { type AskPanelSessionOptions, useAskPanelSession } from './use-ask-panel-session.ts';
import { useHomeReferenceRecovery } from './use-home-reference-recovery.ts';

export interface AskZeluPanelProps extends AskPanelSessionOptions {
  /** Takes the place of the panel's own header. */
  homeHeader?: ReactNode;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  onClose: () => void;
}

/** The chat beside a page, in the conversation of the nearest runtime. */
export function AskZeluPanel({ homeHeader, onOpenRoute, onClose, ...session }: AskZeluPanelProps) {
  const { t } = useTranslation();
  const { chat, composer, chatList, sendMessage } = useChatRuntimeView();
  const { state, target } = session;
  const { selectedChatId } = chat;
  useAskPanelSession(session);
  useHomeReferenceRecovery(target?.home);
  const { unread } = chatList.sessions.find(({ chatId }) => chatId === selectedChatId) ?? {};
  const onLiveEdgeChange = useChatSessionRead({
    chatId: selectedChatId,
    unread,
    onMarkRead: chatList.markRead,
    enabled: state === 'visible',
  });
  const openSidekick = useSidekickDividerNavigation(onOpenRoute);

  const { host, todoEdit } = useChatCardHostController({
    mainChatId: selectedChatId ?? undefined,
    onOpenRoute,
    onSendMessage: sendMessage,
    claimPendingListeningRecapRefresh: chat.claimPendingListeningRecapRefresh,
  });

  const isFromHome = target?.home !== undefined;
  const { pageReference } = composer;
  // The item may have changed since: it is read again instead.
  const hasHomeReference = isFromHome && pageReference?.refer.home_content !== undefined;
  return (
    <aside
      className={styles.panel}
      aria-label={t('common.askZelu')}
      data-ask-zelu-panel="true"
      data-shell-part="ask-zelu-panel"
      data-state={state}
    >
      {homeHeader ?? <AskZeluPanelHeader onClose={onClose} />}
      <div className={classNames(styles.body, sideChat.chat)} data-app-region-viewport="true">
        <ChatCardHostContext value={host}>
          <ChatSurface
            state={chat.state}
            messageCount={chat.messageCount}
            freshSession={chat.freshSession}
            chatId={selectedChatId}
            landingWhenEmpty={false}
            renderFeed={hasHomeReference ? renderRuntimeChatFeedWithoutRetry : renderRuntimeChatFeed}
            onLiveEdgeChange={onLiveEdgeChange}
            onOpenRoute={onOpenRoute}
            onOpenSidekick={openSidekick}
            hideSentReferences={!isFromHome}
            hideSidekickAttribution={chatTypeOf(target) === 'routine_chat'}
            composer={{
              ...runtimeComposerProps({ chat, composer }),
              // Beside the page it needn't be said which page is meant.
              ...(isFromHome && { home: true, pageReference, onRemovePageReference: composer.removePageReference }),
            }}
          />
          <TaskCreateDialog {...todoEdit} />
        </ChatCardHostContext>
      </div>
    </aside>
  );
}

export function chatTypeOf(target: AskPanelSessionOptions['target']): string | undefined {
  return target?.kind === 'session' ? target.session.chatType : target?.request.chatType;
}

function AskZeluPanelHeader({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <header className={styles.header}>
      <h2>{t('common.askZelu')}</h2>
      <CloseButton label={t('common.closePlain')} onClick={onClose} />
    </header>
  );
}

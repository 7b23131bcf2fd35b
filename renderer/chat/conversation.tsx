import { CardHost } from '../content/cards/host/card-host.tsx';
import { useSidekickDividerNavigation } from '../workspace/divider-navigation.ts';
import type { WorkspaceOpenTarget } from '../workspace/navigation/targets.ts';
import type { ChatComposerProps } from './composer/chat-composer.tsx';
import { type ComposerOffers, useConversationComposer } from './composer/use-conversation-composer.ts';
import { ChatSurface, type ChatSurfaceProps } from './feed/chat-surface.tsx';
import { renderRuntimeChatFeed, renderRuntimeChatFeedWithoutRetry } from './feed/runtime-chat-feed.tsx';
import { useChatSessionRead } from './feed/use-chat-session-read.ts';
import { useChatRuntimeView } from './runtime/use-chat-runtime.ts';

export interface ConversationProps
  extends Pick<
      ChatSurfaceProps,
      'emptyTitle' | 'emptyContent' | 'floatingPanel' | 'hideSidekickAttribution' | 'messageLocation' | 'transparentBackground'
    >,
    Pick<ChatComposerProps, 'placeholder' | 'focusOnSight'> {
  offers?: ComposerOffers;
  onOpenRoute: (target: WorkspaceOpenTarget) => void;
  /** A new chat begins with the composer in the middle, under a title. */
  landing?: boolean;
  /** What the user asks about: an item of the home page, which the composer names, or the page in sight beside the chat. */
  about?: 'homeItem' | 'pageBeside';
  /** False while the runtime may still show another chat than the one that is meant. */
  canSend?: boolean;
  /** When an unread chat becomes a read one: as soon as it is opened, or once its newest message is in sight. */
  countsAsRead?: 'whenOpened' | 'atItsEnd' | 'never';
}

/** The chat of the nearest runtime: its messages with their cards, and the composer. */
export function Conversation({
  offers = {},
  onOpenRoute,
  landing = false,
  about,
  canSend = true,
  countsAsRead = 'whenOpened',
  placeholder,
  focusOnSight,
  emptyTitle,
  ...surface
}: ConversationProps) {
  const view = useChatRuntimeView();
  const { chat, chatList, sendMessage } = view;
  const { state, selectedChatId } = chat;
  const composer = useConversationComposer(view, offers, onOpenRoute);
  const onOpenSidekick = useSidekickDividerNavigation(onOpenRoute);
  const onLiveEdgeChange = useChatSessionRead({
    chatId: selectedChatId,
    unread: chatList.sessions.find(({ chatId }) => chatId === selectedChatId)?.unread,
    onMarkRead: chatList.markRead,
    enabled: countsAsRead !== 'never',
    ...(countsAsRead === 'atItsEnd' && {
      ready: state.hydrated && state.status !== 'loading' && state.status !== 'streaming',
      requireLiveEdge: true,
    }),
  });
  // The item may have changed since. A notice offers to read it again, in place of sending the same once more.
  const isRetryable = composer.pageReference?.refer.home_content === undefined;
  return (
    <CardHost
      chatId={selectedChatId}
      onOpenRoute={onOpenRoute}
      onSendMessage={sendMessage}
      claimPendingListeningRecapRefresh={chat.claimPendingListeningRecapRefresh}
    >
      <ChatSurface
        {...surface}
        state={state}
        messageCount={chat.messageCount}
        freshSession={chat.freshSession}
        chatId={selectedChatId}
        landingWhenEmpty={landing}
        emptyTitle={emptyTitle}
        hideEmptyHint={emptyTitle === null}
        hideSentReferences={about === 'pageBeside'}
        renderFeed={isRetryable ? renderRuntimeChatFeed : renderRuntimeChatFeedWithoutRetry}
        onLiveEdgeChange={onLiveEdgeChange}
        onOpenRoute={onOpenRoute}
        onOpenSidekick={onOpenSidekick}
        composer={{
          ...composer,
          ...(about === 'pageBeside' && { pageReference: null }),
          canSend: composer.canSend && canSend,
          home: about === 'homeItem',
          placeholder,
          focusOnSight,
        }}
      />
    </CardHost>
  );
}

import { useCallback, useMemo, useRef, useSyncExternalStore } from 'react';
import { useListeningState } from '../../listening/listening-state.ts';
import { type ChatMessageVM, LOCAL_SENT_MESSAGE_KEY } from '../messages/message.ts';
import type { TraceStep } from '../messages/trace.ts';
import { useChatRuntimeObject } from '../runtime/chat-runtime.ts';
import type { SessionView } from '../session/session-view.ts';
import { ChatFeed, type ChatFeedFrame } from './chat-feed.tsx';
import { chatServerMessageId } from './feed-turns.ts';
import type { ActiveListening } from './use-listening-anchor.ts';

export interface RuntimeChatFeedProps extends ChatFeedFrame {
  disableRetry?: boolean;
}

/** The feed of the nearest conversation. Each chat gets one of its own. */
export function RuntimeChatFeed({ disableRetry = false, ...frame }: RuntimeChatFeedProps) {
  const { store, composer, getFeed } = useChatRuntimeObject();
  const { state, selectedChatId, awaitingFirstToken, retryMessageKey, canRetry, retry, loadOlder } = useSyncExternalStore(
    store.subscribe,
    getFeed,
  );
  // The button goes, and the focus would be lost with it.
  const retryFromComposer = useCallback(() => {
    composer.value.getSnapshot().requestFocus();
    retry();
  }, [composer, retry]);
  const isServerTurn = state.serverTurn.running && state.status !== 'streaming' && !awaitingFirstToken;
  return (
    <ChatFeed
      key={useFeedKey(selectedChatId, state.messages)}
      {...frame}
      state={state}
      chatId={selectedChatId ?? undefined}
      awaitingFirstToken={awaitingFirstToken}
      localSendAwaitingFirstToken={awaitingFirstToken}
      serverTurnSteps={isServerTurn ? serverTurnSteps(state) : undefined}
      retryMessageKey={retryMessageKey}
      activeListening={useActiveListening()}
      onRetry={canRetry && !disableRetry ? retryFromComposer : undefined}
      onLoadOlder={loadOlder}
    />
  );
}

export const renderRuntimeChatFeed = (frame: ChatFeedFrame) => <RuntimeChatFeed {...frame} />;
export const renderRuntimeChatFeedWithoutRetry = (frame: ChatFeedFrame) => <RuntimeChatFeed {...frame} disableRetry />;

function useActiveListening(): ActiveListening | undefined {
  const { chat_id, listening_id } = useListeningState().session ?? {};
  return useMemo(
    () => (chat_id === undefined ? undefined : { chat_id, ...(listening_id !== undefined && { listening_id }) }),
    [chat_id, listening_id],
  );
}

/** Another chat gets another feed. The chat that a new conversation's first message creates keeps the feed that shows the message. */
function useFeedKey(chatId: number | null, messages: readonly ChatMessageVM[]): string {
  const last = useRef({ chatId, key: `${chatId}` });
  if (last.current.chatId !== chatId) {
    const isCreated = last.current.chatId === null && messages.some(({ key }) => key === LOCAL_SENT_MESSAGE_KEY);
    last.current = { chatId, key: isCreated ? last.current.key : `${chatId}` };
  }
  return last.current.key;
}

/** What the run does that the service began by itself. */
export function serverTurnSteps({ messages, serverTurn: { messageIds, routine } }: SessionView): TraceStep[] {
  return messagesOfTurn().flatMap(({ trace }) => trace?.steps ?? []);

  function messagesOfTurn(): readonly ChatMessageVM[] {
    const id = messageIds?.at(-1);
    if (id !== undefined) return messages.filter((message) => (chatServerMessageId(message) ?? message.msgId) === id);
    return routine ? [] : messages.slice(messages.findLastIndex(({ role }) => role === 'user') + 1);
  }
}

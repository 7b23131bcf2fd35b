import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { useStore } from '../../store.ts';
import { useLatest } from '../../use-latest.ts';
import type { PendingDraft } from '../../workspace/ask-zelu.ts';
import { useChatList } from '../chat-list.ts';
import type { ChatList } from '../chat-sidebar.ts';
import { ChatRuntime, ChatRuntimeContext, readChatStore } from './chat-runtime.ts';
import { type ChatStore, type ChatTarget, getChatStore } from './chat-store.ts';
import type { PendingMessage } from './send-queue.ts';
import { useChatComposerRuntime, useQueuedChatMessageSends } from './use-chat-runtime.ts';

export interface ChatRuntimeProviderProps {
  accountId: string | null;
  store?: ChatStore;
  /** What the conversation begins with; later ones change nothing. */
  initialTarget?: ChatTarget | null;
  persistDraft?: boolean;
  restoreDraft?: boolean;
  /** The account's chats, where a provider further out follows them already. */
  sharedChatList?: ChatList;
  runtime?: ChatRuntime;
  pendingMessage?: PendingMessage;
  pendingDraft?: PendingDraft;
  onMainRunSucceeded?: (count: number) => void;
  children?: ReactNode;
}

/** Runs one conversation for as long as it is mounted. */
export function ChatRuntimeProvider({
  accountId,
  store: givenStore,
  initialTarget = null,
  persistDraft = true,
  restoreDraft = persistDraft,
  sharedChatList,
  runtime: givenRuntime,
  pendingMessage,
  pendingDraft,
  onMainRunSucceeded,
  children,
}: ChatRuntimeProviderProps) {
  const { t } = useTranslation();
  const store = givenStore ?? getChatStore();
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another store makes it another conversation
  const ownRuntime = useMemo(() => givenRuntime ?? new ChatRuntime(store, accountId, restoreDraft), [store, givenRuntime]);
  const runtime = givenRuntime ?? ownRuntime;
  runtime.accountId = accountId;

  const target = useRef(initialTarget);
  const seenAccountId = useRef(accountId);
  useLayoutEffect(() => {
    if (seenAccountId.current !== null && seenAccountId.current !== accountId) store.clearPersistedForSignOut();
    seenAccountId.current = accountId;
    if (accountId === null) return;
    store.attach(target.current);
    return () => store.detach();
  }, [store, accountId]);

  useEffect(() => {
    store.setRunErrorCopy(t('chat.error.run'));
    store.setUploadErrorCopy(t('chat.attachment.uploadError'));
  }, [store, t]);

  const ownList = useChatList(sharedChatList ? null : accountId);
  const chatList = sharedChatList ?? ownList;
  useLayoutEffect(() => runtime.chatList.set(chatList), [runtime, chatList]);

  useStore(store);
  const chat = readChatStore(store);
  useChatComposerRuntime(
    {
      accountId,
      persistDraft,
      restoreDraft,
      chat,
      ...(pendingDraft && { pendingDraft }),
      sidekickFallbackLabel: t('chat.reference.sidekick'),
      skillFallbackLabel: t('memory.kind.skill'),
      annotationFallbackMessage: (title) => t('chat.edit.defaultMessage', { title }),
    },
    runtime.composer,
  );
  const controls = useSyncExternalStore(store.subscribe, runtime.getControls);
  useQueuedChatMessageSends(controls, pendingMessage, t('chat.queuedSend'), accountId, runtime.queue);

  const latestOnSucceeded = useLatest(onMainRunSucceeded);
  const successes = chat.mainRunSuccessNonce;
  useEffect(() => {
    if (successes > 0) latestOnSucceeded.current?.(successes);
  }, [successes, latestOnSucceeded]);

  return <ChatRuntimeContext value={runtime}>{children}</ChatRuntimeContext>;
}

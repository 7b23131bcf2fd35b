import { createContext, useCallback, useContext, useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { type Store, useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { ChatComposerModel, type ComposerOptions, type ComposerSnapshot } from '../composer/composer-model.ts';
import type { ChatControls } from './chat-controls.ts';
import { useChatRuntimeObject } from './chat-runtime.ts';
import { ChatSendQueue, type MessageOptions, type PendingMessage } from './send-queue.ts';

/** How components read a conversation and drive it. */

type Source<T> = Pick<Store<T>, 'subscribe' | 'getSnapshot'>;

/** A part of a value; the component is drawn again only when that part is another one. */
export function useChatSelection<T, S>(source: Source<T>, select: (value: T) => S, equal: (a: S, b: S) => boolean = Object.is): S {
  const getSelection = useMemo(() => {
    let last: { readonly selection: S } | undefined;
    return () => {
      const selection = select(source.getSnapshot());
      if (!last || !equal(last.selection, selection)) last = { selection };
      return last.selection;
    };
  }, [source, select, equal]);
  return useSyncExternalStore(source.subscribe, getSelection);
}

export interface TargetedMessageOptions extends MessageOptions {
  /** The chat that gets the message, in place of the one that the sender belongs to. */
  readonly chatId?: number;
}

export type SendMessage = (text: string, options?: TargetedMessageOptions) => void;

/** The shell's way to open a chat and send a message there. */
export const ChatMessageHandoffContext = createContext<SendMessage | null>(null);

export function useChatMessageSender(sendCurrentMessage: (text: string, options?: MessageOptions) => void): SendMessage {
  const handOff = useContext(ChatMessageHandoffContext);
  return useCallback(
    (text, options) => {
      if (options?.chatId === undefined) return sendCurrentMessage(text, options);
      if (!handOff) throw new Error('Targeted Chat messages require the shell handoff');
      handOff(text, options);
    },
    [handOff, sendCurrentMessage],
  );
}

/** The conversation of the nearest runtime, without its messages. */
export function useChatRuntimeView() {
  const { store, composer, chatList, queue, getControls } = useChatRuntimeObject();
  const chat = useSyncExternalStore(store.subscribe, getControls);
  return {
    chat,
    composer: useStore(composer.value),
    chatList: useStore(chatList),
    sendMessage: useChatMessageSender(queue.sendMessage),
    mainRunSuccessNonce: chat.mainRunSuccessNonce,
  };
}

export function useQueuedChatMessageSends(
  chat: Parameters<ChatSendQueue['advance']>[0],
  pendingMessage: PendingMessage | undefined,
  queuedNoticeMessage: string,
  scopeKey: string | null,
  given?: ChatSendQueue,
) {
  const [own] = useState(() => given ?? new ChatSendQueue(scopeKey));
  const queue = given ?? own;
  const { revision, hasPendingMessages } = useStore(queue.value);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new revision may hold another message to send
  useEffect(() => {
    queue.advance(chat, pendingMessage, () => notify.info(queuedNoticeMessage), scopeKey);
  }, [queue, chat, pendingMessage, queuedNoticeMessage, scopeKey, revision]);
  return { sendMessage: queue.sendMessage, hasPendingMessages: hasPendingMessages || queue.hasUnconsumed(pendingMessage) };
}

export function useChatComposerRuntime(
  options: ComposerOptions & { readonly chat: ChatControls },
  given?: ChatComposerModel,
): ComposerSnapshot {
  const [own] = useState(() => given ?? new ChatComposerModel(options));
  const model = given ?? own;
  const { accountId, restoreDraft } = options;
  model.configure(options);
  const snapshot = useStore(model.value);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another account, or another way to begin
  useLayoutEffect(() => model.resetAccount(), [model, accountId, restoreDraft]);
  // Each may change what the next one looks at.
  useEffect(() => {
    model.reconcileHomeSend();
    model.flushAutoSend();
    model.applyPendingDraft();
  });
  return snapshot;
}

import { createContext, useContext } from 'react';
import type { RoutineAttribution } from '../../workspace/chat-records.ts';
import { NO_CHATS } from '../chat-sidebar.ts';
import { ChatValue, shallowEqual } from '../chat-value.ts';
import { MAX_ATTACHMENTS } from '../composer/composer-attachments.ts';
import { ChatComposerModel } from '../composer/composer-model.ts';
import { routineFromChatMessages } from '../messages/message.ts';
import type { SessionView } from '../session/session-view.ts';
import type { ChatCommands, ChatControls } from './chat-controls.ts';
import type { ChatStore, ChatStoreSnapshot } from './chat-store.ts';
import { awaitingFirstTokenIn, ChatSendQueue } from './send-queue.ts';
import type { LeftMessage } from './unsent-message.ts';

/** Everything that one conversation needs, and what its views read of it. */

const commandsOfStores = new WeakMap<ChatStore, ChatCommands>();
const controlsOfStores = new WeakMap<ChatStore, { readonly snapshot: ChatStoreSnapshot; readonly controls: ChatControls }>();

function commandsOf(store: ChatStore): ChatCommands {
  let commands = commandsOfStores.get(store);
  if (!commands) {
    commands = {
      send: (text, options, onAccepted) => store.send(text, options, onAccepted),
      selectSession: (chatId, chatType) => store.selectMainSession(chatId, chatType),
      startNewSession: (request) => store.startNewMainSession(request),
      stop: (stopToken) => store.stop(stopToken),
      retry: () => store.retry(),
      loadOlder: () => store.loadOlder(),
      claimPendingListeningRecapRefresh: (chatId) => store.claimPendingListeningRecapRefresh(chatId),
      attachFiles: store.attachFiles,
      attachAudioFixture: store.attachAudioFixture,
      removeAttachment: store.removeAttachment,
      retryAttachment: store.retryAttachment,
      clearAttachments: store.clearAttachments,
    };
    commandsOfStores.set(store, commands);
  }
  return commands;
}

/** The same record as long as the store's snapshot is the same. */
export function readChatStore(store: ChatStore): ChatControls {
  const snapshot = store.getSnapshot();
  const last = controlsOfStores.get(store);
  if (last?.snapshot === snapshot) return last.controls;
  const controls = { ...commandsOf(store), ...controlsFrom(snapshot) };
  controlsOfStores.set(store, { snapshot, controls });
  return controls;
}

function controlsFrom(snapshot: ChatStoreSnapshot): Omit<ChatControls, keyof ChatCommands> {
  const { main: state, mainChatId: selectedChatId, creatingMainSession, submittingMessage, composer, attachments } = snapshot;
  const last = state.messages.at(-1);
  const canRetry = snapshot.canRetry && snapshot.lastRunChatId === selectedChatId;
  const canSend = (selectedChatId === null || composer?.canSend === true) && !creatingMainSession && !submittingMessage;
  return {
    selectedChatId,
    creatingSession: creatingMainSession,
    submittingMessage,
    freshSession: snapshot.freshMainSession,
    state,
    awaitingFirstToken: (snapshot.runningChatId !== null || creatingMainSession) && awaitingFirstTokenIn(state.messages),
    ...(canRetry && last?.isError && { retryMessageKey: last.key }),
    mainRunSuccessNonce: snapshot.mainRunSuccessNonce,
    canRetry,
    canSend: canSend && attachments.every(({ status }) => status === 'success'),
    canSendWithoutAttachments: canSend,
    canStop: composer?.canStop ?? false,
    stopToken: composer?.stopToken ?? '',
    attachments,
    uploading: attachments.some(({ status }) => status === 'uploading'),
    attachmentsFull: attachments.length >= MAX_ATTACHMENTS,
  };
}

/** What the conversation's messages are drawn from. It changes with every token. */
export type ChatFeedView = Pick<
  ChatControls,
  'state' | 'selectedChatId' | 'awaitingFirstToken' | 'retryMessageKey' | 'canRetry' | 'retry' | 'loadOlder'
>;

/** Everything else. It stays the same while an answer grows. */
export type ChatControlView = Omit<ChatControls, 'state'> & {
  readonly state: Omit<SessionView, 'messages'>;
  readonly messageCount: number;
  readonly routine?: Required<RoutineAttribution>;
};

/** The last value as long as the next one holds the same. */
const keep = <T>(last: T | undefined, next: T): T => (last !== undefined && shallowEqual(last, next) ? last : next);

export function projectChatControls({ state, ...controls }: ChatControls, last?: ChatControlView): ChatControlView {
  const { messages, ...rest } = state;
  const routine = keep(last?.routine, routineFromChatMessages(messages));
  return keep(last, { ...controls, state: keep(last?.state, rest), messageCount: messages.length, ...(routine && { routine }) });
}

export class ChatRuntime {
  accountId: string | null;
  readonly store: ChatStore;
  readonly composer: ChatComposerModel;
  readonly queue: ChatSendQueue;
  readonly chatList = new ChatValue(NO_CHATS);
  #feed: ChatFeedView | undefined;
  #controls: { readonly of: ChatControls; readonly view: ChatControlView } | undefined;

  constructor(store: ChatStore, accountId: string | null, restoreDraft = true) {
    this.store = store;
    this.accountId = accountId;
    this.queue = new ChatSendQueue(accountId);
    this.composer = new ChatComposerModel({
      accountId,
      restoreDraft,
      persistDraft: false,
      chat: this.getChat(),
      sidekickFallbackLabel: '',
      skillFallbackLabel: '',
      annotationFallbackMessage: (resourceName) => resourceName,
    });
  }

  /** For a conversation that shows another chat from now on. */
  showUnsent({ draft, attachments, choice }: LeftMessage): void {
    this.store.showAttachments(attachments);
    this.composer.showDraft(draft, choice);
  }

  readonly getChat = (): ChatControls => readChatStore(this.store);

  readonly getFeed = (): ChatFeedView => {
    const { state, selectedChatId, awaitingFirstToken, retryMessageKey, canRetry, retry, loadOlder } = this.getChat();
    this.#feed = keep(this.#feed, { state, selectedChatId, awaitingFirstToken, retryMessageKey, canRetry, retry, loadOlder });
    return this.#feed;
  };

  readonly getControls = (): ChatControlView => {
    const chat = this.getChat();
    // Every view asks after each change, and a long chat has many messages to go through.
    if (this.#controls?.of !== chat) this.#controls = { of: chat, view: projectChatControls(chat, this.#controls?.view) };
    return this.#controls.view;
  };
}

export const ChatRuntimeContext = createContext<ChatRuntime | null>(null);

export function useChatRuntimeObject(): ChatRuntime {
  const runtime = useContext(ChatRuntimeContext);
  if (!runtime) throw new Error('A conversation must stand inside ChatRuntimeProvider');
  return runtime;
}

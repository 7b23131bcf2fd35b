import type { ChatComposerState } from '../../../common/services/chat/chat.ts';
import { getZeluEventHub, type ZeluEventHub } from '../../server/event-hub.ts';
import { isTerminalSessionRecapEvent, listeningEventChatId } from '../../server/listening-events.ts';
import { Store } from '../../store.ts';
import type { MessageRefer, NewChatSession } from '../../workspace/chat-records.ts';
import type { ComposerAttachment } from '../composer/attachment-files.ts';
import { ComposerAttachments } from '../composer/composer-attachments.ts';
import { clearStoredDrafts, type PersistedAttachment, restoreMainChatAttachments } from '../composer/stored-drafts.ts';
import type { MessageAttachment } from '../messages/attachments.ts';
import { type ChatMessageVM, createErrorMessage, createSentMessage, LOCAL_SENT_MESSAGE_KEY } from '../messages/message.ts';
import { snapshotChatRefer } from '../messages/refer.ts';
import { ChatSession, type RunInput, type Settlement } from '../session/chat-session.ts';
import { initialChatState, type SessionView } from '../session/session-view.ts';
import type { SendOptions } from './chat-controls.ts';

const DEFAULT_REQUEST: NewChatSession = { chatType: 'main_chat' };
const SNAPSHOT_STORAGE_KEY = 'zelu.chat.main.snapshot.v1';

/** The landing has nothing to wait for, so that messages handed over may go at once. */
const EMPTY_SELECTED_SESSION_VIEW: SessionView = { ...initialChatState, status: 'idle', hydrated: true };

/** What a conversation begins with. Without one it stands on the landing. */
export type ChatTarget =
  | { readonly kind: 'session'; readonly session: { readonly chatId: number; readonly chatType: string } }
  | { readonly kind: 'create'; readonly request: NewChatSession };

/** A message as the store keeps it until it is certain that it needn't be sent again. */
export interface StoredRunInput extends RunInput {
  readonly attachmentLocalIds: readonly string[];
  readonly onAccepted?: () => void;
}

interface HeldRun {
  readonly input: StoredRunInput;
  readonly retryOfFailedRun: boolean;
  readonly bubble: ChatMessageVM;
}

export interface ChatStoreSnapshot {
  readonly main: SessionView;
  readonly mainChatId: number | null;
  readonly creatingMainSession: boolean;
  readonly submittingMessage: boolean;
  readonly composer?: ChatComposerState;
  readonly freshMainSession: boolean;
  readonly runningChatId: number | null;
  readonly lastRunChatId: number | null;
  readonly mainRunSuccessNonce: number;
  readonly attachments: readonly ComposerAttachment[];
  readonly canRetry: boolean;
}

/** Before a conversation begins it takes nothing: what was handed over for it must wait until it does. */
const initialStoreState: ChatStoreSnapshot = {
  main: initialChatState,
  mainChatId: null,
  creatingMainSession: false,
  submittingMessage: false,
  freshMainSession: false,
  runningChatId: null,
  lastRunChatId: null,
  mainRunSuccessNonce: 0,
  attachments: [],
  canRetry: false,
};

export interface ChatStoreOptions {
  readonly persistDrafts?: boolean;
  /** Files to begin with, in place of the stored ones. */
  readonly attachments?: readonly PersistedAttachment[];
}

/**
 * One conversation apart from the text that is being written: the chat that is shown, or the landing before there is one;
 * the message that waits for its chat; the one that can be tried again; and the files in the composer.
 */
export class ChatStore extends Store<ChatStoreSnapshot> {
  readonly #hub: ZeluEventHub;
  readonly #options: ChatStoreOptions;
  readonly #attachments: ComposerAttachments;
  #runErrorCopy = 'Something went wrong.';
  #attached = false;
  #unlisten: (() => void) | undefined;

  #session: ChatSession | undefined;
  /** Runs while the landing's chat is being created. Answers its session, or nothing when there is none after all. */
  #creation: Promise<ChatSession | undefined> | undefined;
  #request = DEFAULT_REQUEST;
  #isFresh = true;
  /** Grows with every change of the selection and of the store's life, so that late answers are known as such. */
  #selection = 0;
  #held: HeldRun | undefined;
  #failedHeldMessages: readonly ChatMessageVM[] | undefined;
  #lastSent: StoredRunInput | undefined;
  #lastSentChatId: number | undefined;
  #canRetry = false;
  #successes = 0;
  readonly #recapRefreshes = new Set<number>();

  constructor(hub = getZeluEventHub(), { persistDrafts = true, attachments }: ChatStoreOptions = {}) {
    super(initialStoreState);
    this.#hub = hub;
    this.#options = { persistDrafts, ...(attachments && { attachments }) };
    this.#attachments = new ComposerAttachments({
      persist: persistDrafts,
      onChange: () => this.#touch(),
      ensureChat: async () => ((await this.ensureMainSession()) ? this.#session?.chatId : undefined),
    });
  }

  // Life

  /** Begins for the signed-in user, on the given chat or on the landing. */
  attach(target?: ChatTarget | null): void {
    if (this.#attached) return;
    this.#attached = true;
    this.#reset();
    this.#touch();
    this.#unlisten = this.#hub.onListening((event) => {
      const chatId = listeningEventChatId(event);
      if (chatId !== null && isTerminalSessionRecapEvent(event)) this.#recapRefreshes.add(chatId);
    });
    if (target?.kind === 'session') this.selectMainSession(target.session.chatId, target.session.chatType);
    else if (target) this.startNewMainSession(target.request);
    // Only now, as the files go into the chat that is shown.
    const { attachments, persistDrafts } = this.#options;
    this.#attachments.restore(attachments ?? (persistDrafts ? restoreMainChatAttachments() : []));
  }

  detach(): void {
    if (!this.#attached) return;
    this.#attached = false;
    this.#unlisten?.();
    this.#reset();
    this.set(initialStoreState);
  }

  clearPersistedForSignOut(): void {
    if (!this.#options.persistDrafts) return;
    clearStoredDrafts();
    try {
      localStorage.removeItem(SNAPSHOT_STORAGE_KEY);
    } catch {
      // There is no storage.
    }
    this.#session?.dispose();
    this.#session = undefined;
    this.set(initialStoreState);
  }

  #reset(): void {
    this.#select(undefined);
    this.#creation = undefined;
    this.#request = DEFAULT_REQUEST;
    this.#isFresh = true;
    this.#forgetLastSent();
    this.#attachments.reset();
    this.#successes = 0;
    this.#recapRefreshes.clear();
  }

  setRunErrorCopy(text: string): void {
    this.#runErrorCopy = text;
    if (this.#session) this.#session.runErrorCopy = text;
  }

  setUploadErrorCopy(text: string): void {
    this.#attachments.errorCopy = text;
  }

  // What the views read

  #touch(): void {
    const session = this.#session;
    this.set({
      main: this.#selectedSessionView(),
      mainChatId: session?.chatId ?? null,
      creatingMainSession: this.#creation !== undefined || this.#held !== undefined,
      submittingMessage: session?.isSubmitting ?? false,
      ...(session && { composer: session.composer }),
      freshMainSession: this.#isFresh,
      runningChatId: this.runningSession()?.chatId ?? null,
      lastRunChatId: this.#lastSentChatId ?? null,
      mainRunSuccessNonce: this.#successes,
      attachments: this.#attachments.list,
      canRetry: this.#canRetry,
    });
  }

  /** With the message that waits for its chat, the user sees an answer being thought of from the first moment on. */
  #selectedSessionView(): SessionView {
    const view = this.#session?.view ?? EMPTY_SELECTED_SESSION_VIEW;
    if (!this.#held && !this.#failedHeldMessages) return view;
    // What the session shows of a failed run is about the same message.
    const messages = view.messages.filter(({ isError, key }) => !isError && key !== LOCAL_SENT_MESSAGE_KEY);
    const held = this.#held ? [this.#held.bubble] : (this.#failedHeldMessages ?? []);
    messages.push(...held.filter(({ isError }) => isError || !this.#session?.hasDelivered));
    if (!this.#held) return { ...view, messages, status: 'error' };
    return {
      ...view,
      messages,
      status: 'streaming',
      reasoningStartedAt: this.#held.bubble.createdAt,
      hydrated: true,
      error: undefined,
    };
  }

  runningSession(): ChatSession | undefined {
    return this.#session?.isRunning ? this.#session : undefined;
  }

  /** Answers true once for each recap that was finished since the last question. */
  claimPendingListeningRecapRefresh(chatId: number): boolean {
    return this.#recapRefreshes.delete(chatId);
  }

  // Which chat is shown

  /** Everything that belongs to the chat shown so far goes. */
  #select(session: ChatSession | undefined): void {
    this.#selection++;
    this.#held = undefined;
    this.#failedHeldMessages = undefined;
    this.#session?.dispose();
    this.#session = session;
  }

  #forgetLastSent(): void {
    this.#lastSent = undefined;
    this.#lastSentChatId = undefined;
    this.#canRetry = false;
  }

  /** Shows the landing. The chat itself is created with the first message or file. */
  startNewMainSession(request = DEFAULT_REQUEST): void {
    if (!this.#attached || this.#creation || this.#held) return;
    this.#select(undefined);
    this.#request = { ...request };
    this.#isFresh = true;
    this.#forgetLastSent();
    this.#attachments.clear();
    this.#touch();
  }

  selectMainSession(chatId: number, chatType = ''): void {
    if (!this.#attached || !Number.isSafeInteger(chatId) || chatId <= 0) return;
    const wasFresh = this.#isFresh;
    this.#isFresh = false;
    if (this.#session?.chatId === chatId) {
      if (wasFresh) this.#touch();
      return;
    }
    this.#select(this.#createSession(chatId, chatType || 'main_chat'));
    this.#creation = undefined;
    this.#request = DEFAULT_REQUEST;
    if (this.#lastSentChatId !== chatId) this.#forgetLastSent();
    this.#touch();
    this.#session?.ensureSubscribed();
  }

  #createSession(chatId: number, chatType: string): ChatSession {
    return new ChatSession({
      chatId,
      chatType,
      runErrorCopy: this.#runErrorCopy,
      hooks: {
        onChange: () => this.#onSessionChanged(),
        onRunSettled: (settlement) => this.#settle(chatId, settlement),
        onRunRecovered: () => this.#recover(chatId),
        onFailedRunFound: (input) => this.#offerAgain(chatId, input),
      },
    });
  }

  /** Creates the landing's chat when none is shown. Calls during the creation share it. Answers whether there is a chat. */
  async ensureMainSession(): Promise<boolean> {
    if (!this.#attached) return false;
    if (this.#session) return true;
    if (!this.#creation) {
      const creation = this.#createChat(this.#request);
      this.#creation = creation;
      this.#touch();
      void creation.then(() => {
        if (this.#creation !== creation) return;
        this.#creation = undefined;
        this.#touch();
        this.#startHeldRun();
      });
    }
    return (await this.#creation) !== undefined;
  }

  async #createChat(request: NewChatSession): Promise<ChatSession | undefined> {
    const selection = this.#selection;
    const result = await window.zelu?.chat?.createSession(request).catch(() => undefined);
    const chatId = result?.ok ? Number(result.chatId) : 0;
    if (!Number.isSafeInteger(chatId) || chatId <= 0 || selection !== this.#selection) return undefined;
    this.#selection++;
    this.#session = this.#createSession(chatId, request.chatType);
    this.#touch();
    this.#session.ensureSubscribed();
    return this.#session;
  }

  #onSessionChanged(): void {
    if (this.#held && this.#session?.view.status === 'error') return this.#failHeldRun();
    this.#touch();
    this.#startHeldRun();
  }

  // Messages

  /** Does nothing when the message can't go now. */
  send(text: string, { refer, hiddenText, withoutAttachments = false }: SendOptions = {}, onAccepted?: () => void): void {
    const session = this.#session;
    const attachments = withoutAttachments ? [] : this.#attachments.list;
    const input = toRunInput(text.trim(), attachments, refer, hiddenText, onAccepted);
    if (!this.#attached || this.runningSession() || this.#held || this.#creation || !isWorthSending(input)) return;
    if (attachments.some(({ status }) => status !== 'success')) return;
    if (!session) return this.#hold(input, false);
    if (!canStart(session)) return;
    this.#dispatch(session, input, false);
  }

  #dispatch(session: ChatSession, input: StoredRunInput, retryOfFailedRun: boolean, reasoningStartedAt?: number): void {
    this.#lastSent = input;
    this.#lastSentChatId = session.chatId;
    this.#canRetry = false;
    this.#failedHeldMessages = undefined;
    this.#isFresh = false;
    void session.startRun(input, {
      retryOfFailedRun,
      ...(reasoningStartedAt && { reasoningStartedAt }),
      onAccepted: () => {
        if (this.#session !== session) return;
        this.#attachments.removeAll(input.attachmentLocalIds);
        input.onAccepted?.();
      },
    });
  }

  /** Shows the message at once and sends it as soon as its chat can take it. */
  #hold(input: StoredRunInput, retryOfFailedRun: boolean): void {
    const held = { input, retryOfFailedRun, bubble: createSentMessage(input) };
    this.#held = held;
    this.#failedHeldMessages = undefined;
    this.#forgetLastSent();
    this.#isFresh = false;
    this.#touch();
    if (this.#session) {
      this.#session.ensureSubscribed();
      return this.#startHeldRun();
    }
    void this.ensureMainSession().then((isThere) => {
      if (this.#held !== held) return;
      if (isThere) this.#startHeldRun();
      else this.#failHeldRun();
    });
  }

  #startHeldRun(): void {
    const held = this.#held;
    const session = this.#session;
    if (!held || this.#creation || !session || !canStart(session)) return;
    this.#held = undefined;
    this.#dispatch(session, held.input, held.retryOfFailedRun, held.bubble.createdAt);
  }

  /** The user's text stays on screen, above an error from which it can be tried again. */
  #failHeldRun(): void {
    if (!this.#held) return;
    const { input, bubble } = this.#held;
    this.#held = undefined;
    this.#failedHeldMessages = [{ ...bubble, pending: false }, createErrorMessage(this.#runErrorCopy)];
    this.#lastSent = input;
    this.#lastSentChatId = this.#session?.chatId;
    this.#canRetry = true;
    this.#touch();
  }

  #settle(chatId: number, settlement: Settlement): void {
    if (this.#lastSentChatId !== chatId) return;
    if (settlement === 'success' && this.#session?.chatId === chatId) this.#successes++;
    if (settlement === 'error') this.#canRetry = true;
    else this.#forgetLastSent();
    this.#touch();
  }

  /** The answer was cut off before this page knew the chat. A message that waits here to be sent is newer. */
  #offerAgain(chatId: number, input: RunInput): void {
    if (this.#held) return;
    this.#lastSent = { ...input, attachmentLocalIds: [] };
    this.#lastSentChatId = chatId;
    this.#canRetry = true;
  }

  /** The last message is being answered after all, so a second one that waits to repeat it must not go. */
  #recover(chatId: number): void {
    if (this.#held?.retryOfFailedRun) {
      this.#lastSent = this.#held.input;
      this.#held = undefined;
    }
    this.#failedHeldMessages = undefined;
    this.#lastSentChatId = chatId;
    this.#canRetry = false;
  }

  /** Sends the last message again, to no other chat than its own. */
  retry(): void {
    const input = this.#lastSent;
    if (!input || !this.#canRetry || this.#held || this.runningSession()) return;
    if (this.#lastSentChatId === this.#session?.chatId) this.#hold(input, true);
  }

  stop(stopToken = this.#session?.composer.stopToken): void {
    if (stopToken) this.#session?.stopRun(stopToken);
  }

  loadOlder(): void {
    void this.#session?.loadOlder();
  }

  // Files

  attachFiles = (files: readonly File[]): void => this.#attachments.add(files);
  attachAudioFixture: ComposerAttachments['addClip'] = (createClip) => this.#attachments.addClip(createClip);
  retryAttachment = (localId: string): void => this.#attachments.retry(localId);
  removeAttachment = (localId: string): void => this.#attachments.remove(localId);
  clearAttachments = (): void => this.#attachments.clear();

  /** Goes on with the files of another chat. */
  showAttachments(attachments: readonly PersistedAttachment[]): void {
    this.#attachments.clear();
    this.#attachments.restore(attachments);
  }

  /** Keeps the composer's files for the next start of the page. */
  persistComposerAttachments = (): void => this.#attachments.persist();
}

const canStart = (session: ChatSession) => session.ready && session.composer.canSend && !session.isSubmitting;

const toMessageAttachment = ({ fileName, isImage, isAudio, resIdStr, resUrl, previewUrl }: ComposerAttachment): MessageAttachment => ({
  name: fileName,
  isImage,
  kind: isImage ? 'image' : isAudio ? 'audio' : 'file',
  ...(resIdStr && { resIdStr }),
  ...(resUrl && { resUrl }),
  ...(previewUrl && { previewUrl }),
});

function toRunInput(
  text: string,
  attachments: readonly ComposerAttachment[],
  refer?: MessageRefer,
  hiddenText?: string,
  onAccepted?: () => void,
): StoredRunInput {
  return {
    text,
    ...(hiddenText && { hiddenText }),
    ...(refer && { refer: snapshotChatRefer(refer) }),
    resourceIds: attachments.flatMap(({ resIdStr }) => resIdStr || []),
    optimisticAttachments: attachments.map(toMessageAttachment),
    attachmentLocalIds: attachments.map(({ localId }) => localId),
    ...(onAccepted && { onAccepted }),
  };
}

/** A message may say nothing itself and only name something to act on. */
const isWorthSending = ({ text, resourceIds, refer }: RunInput): boolean =>
  text !== '' || [resourceIds, refer?.resource_ids, refer?.routine_ids, refer?.output_ids, refer?.task_ids].some((ids) => ids?.length);

let store: ChatStore | undefined;

/** The conversation for parts of the page that have none of their own. */
export function getChatStore(): ChatStore {
  store ??= new ChatStore();
  return store;
}

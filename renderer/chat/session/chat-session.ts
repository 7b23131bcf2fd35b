import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { withoutAbsent } from '../../../common/loose-values.ts';
import {
  type ChatMessage,
  ChatSendPhase,
  type ChatSendStateChanged,
  type ChatServerTurnStateChanged,
  type ChatSessionBatch,
  ChatSessionStatus,
} from '../../../common/services/chat/chat.ts';
import { PageStream } from '../../page-stream.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import { holdUnaskedRestart } from '../../workspace/unsaved-edits.ts';
import type { MessageAttachment } from '../messages/attachments.ts';
import { type ChatMessageVM, createErrorMessage, createSentMessage } from '../messages/message.ts';
import { messageReference, sendReference } from '../messages/refer.ts';
import { RunTelemetry } from './run-telemetry.ts';
import { SessionMessages } from './session-messages.ts';
import { INITIAL_SESSION_COMPOSER, idleServerTurn, initialChatState, type ServerTurn, type SessionView } from './session-view.ts';

const CHAT_HISTORY_PAGE_SIZE = 30;
const UNAVAILABLE = 'Chat is unavailable.';
const ABORTED_OUTCOMES = ['aborted', 'cancelled', 'interrupted'];

export type Settlement = 'success' | 'aborted' | 'error';

export interface ChatSessionHooks {
  /** After every published view, and after every send request. */
  onChange(chatId: number): void;
  onRunSettled?(settlement: Settlement): void;
  /** A run that counted as failed has reached the service after all: it must not be sent again. */
  onRunRecovered?(): void;
  /** The answer to this message was cut off before the page was there. */
  onFailedRunFound?(input: RunInput): void;
}

export interface ChatSessionOptions {
  readonly chatId: number;
  readonly chatType?: string;
  readonly hooks: ChatSessionHooks;
  readonly runErrorCopy?: string;
}

export interface RunInput {
  readonly text: string;
  readonly hiddenText?: string;
  readonly refer?: MessageRefer;
  /** The files of the message. */
  readonly resourceIds: readonly string[];
  readonly optimisticAttachments: readonly MessageAttachment[];
}

export interface RunOptions {
  readonly retryOfFailedRun?: boolean;
  readonly reasoningStartedAt?: number;
  readonly onAccepted?: () => void;
}

/** The user's last message from here, until it is certain what became of it. */
interface SentRun {
  readonly input: RunInput;
  readonly bubble: ChatMessageVM;
  /** The message stands behind this place once the service has it. */
  readonly sortKey: string;
  accept?: () => void;
}

/** What stands under the messages after a run has failed. */
interface Failure {
  readonly error: ChatMessageVM;
  readonly bubble?: ChatMessageVM;
}

interface BatchChanges {
  sendState?: ChatSendStateChanged;
  serverTurn?: ServerTurn;
  hasAnswer: boolean;
}

/** One chat while it is shown: its stream, its messages, and the run that the user began in it. */
export class ChatSession {
  readonly chatId: number;
  runErrorCopy: string;
  view: SessionView = initialChatState;
  composer = INITIAL_SESSION_COMPOSER;

  readonly #chatType: string | undefined;
  readonly #hooks: ChatSessionHooks;
  readonly #messages = new SessionMessages();
  readonly #stream: PageStream<ChatSessionBatch>;
  #disposed = false;
  /** A message was sent, and the service has said nothing about it yet. */
  #sendCommandPending = false;
  #sendRequestPending = false;
  /** The service is at work on the answer. */
  #sdkSending = false;
  /** The stream was lost during a run. The next one tells how it stands. */
  #verdictPending = false;
  #run: SentRun | undefined;
  /** The user's message, shown until the service shows it. */
  #localSentMessage: ChatMessageVM | undefined;
  #failure: Failure | undefined;
  #telemetry: RunTelemetry | undefined;
  /** While a run goes on, Zelu doesn't restart by itself. */
  #releaseRestart: Disposer | undefined;

  constructor({ chatId, chatType, hooks, runErrorCopy = 'Something went wrong.' }: ChatSessionOptions) {
    this.chatId = chatId;
    this.runErrorCopy = runErrorCopy;
    this.#chatType = chatType;
    this.#hooks = hooks;
    const request = { chatId: `${chatId}`, pageSize: CHAT_HISTORY_PAGE_SIZE };
    this.#stream = new PageStream({
      listen: (listener) => window.zelu?.chat?.onSessionEvent(listener),
      subscribe: (subscriptionId) => window.zelu?.chat?.subscribeSession({ subscriptionId, ...request }),
      unsubscribe: (subscriptionId) => window.zelu?.chat?.unsubscribeSession(subscriptionId),
      onBatch: (batch, isFirst) => this.#applyBatch(batch, isFirst),
      onLost: (message = 'Chat session ended unexpectedly.') => this.#failSubscription(message),
    });
  }

  get hydrated(): boolean {
    return this.view.hydrated;
  }

  get ready(): boolean {
    return this.#stream.subscriptionId !== undefined && this.hydrated;
  }

  get isRunning(): boolean {
    return this.#sendCommandPending || this.#sdkSending;
  }

  get isSubmitting(): boolean {
    return this.#sendRequestPending;
  }

  /** What the user sent last from here stands in the chat, whatever became of its run. */
  get hasDelivered(): boolean {
    return this.#isDelivered();
  }

  /** Opens the chat's stream. A lost one is opened again by itself; this does it at once. */
  ensureSubscribed(): void {
    if (this.#disposed || this.#stream.subscriptionId !== undefined) return;
    this.#commit({ ...this.view, status: this.isRunning ? 'streaming' : 'loading', hydrated: false, error: undefined });
    this.#stream.open();
  }

  dispose(): void {
    if (this.#disposed) return;
    this.#disposed = true;
    this.#stream.close();
    this.#messages.clear();
    this.#sendCommandPending = this.#sendRequestPending = this.#sdkSending = false;
    this.#run = this.#localSentMessage = this.#failure = this.#telemetry = undefined;
    this.#holdRestart();
  }

  #holdRestart(): void {
    if (this.isRunning) this.#releaseRestart ??= holdUnaskedRestart();
    else {
      this.#releaseRestart?.();
      this.#releaseRestart = undefined;
    }
  }

  #commit(view: SessionView): void {
    if (this.#disposed) return;
    this.#holdRestart();
    this.view = this.isRunning ? view : { ...view, reasoningStartedAt: undefined };
    this.#hooks.onChange(this.chatId);
  }

  #messageView(): ChatMessageVM[] {
    const { isRunning } = this;
    const messages = this.#messages.project({
      isRunning,
      hasBegun: this.#localSentMessage === undefined,
      pendingAttachments: this.#run?.input.optimisticAttachments ?? [],
    });
    if (isRunning && this.#localSentMessage) messages.push(this.#localSentMessage);
    if (this.#failure?.bubble) messages.push(this.#failure.bubble);
    if (this.#failure) messages.push(this.#failure.error);
    return messages;
  }

  // What the service tells

  #applyBatch({ events, composer, details }: ChatSessionBatch, isFirst: boolean): void {
    const [status] = events.flatMap(({ kind }) => (kind?.$case === 'statusChanged' ? kind.statusChanged : [])).slice(-1);
    switch (status?.status) {
      case ChatSessionStatus.CHAT_SESSION_STATUS_INVALID_CHAT_ID:
      case ChatSessionStatus.CHAT_SESSION_STATUS_NOT_FOUND:
        // Another stream would end in the same way.
        this.#stream.close();
        this.#verdictPending = this.isRunning;
        return this.#failSubscription(status.message);
      case ChatSessionStatus.CHAT_SESSION_STATUS_UNAVAILABLE:
        return this.#stream.lose(status.message);
    }

    if (composer) this.composer = composer;
    const { sendState, serverTurn = this.view.serverTurn, hasAnswer } = this.#applyEvents(events, isFirst);
    const hasFailed = isFirst && this.#run ? this.#judgeRun(this.#run, sendState) : this.#applySendState(sendState, isFirst);
    if (hasAnswer) this.#telemetry?.responded();
    this.#commit({
      ...this.view,
      messages: this.#messageView(),
      status: hasFailed ? 'error' : this.isRunning ? 'streaming' : 'idle',
      hydrated: this.hydrated || status?.status === ChatSessionStatus.CHAT_SESSION_STATUS_READY,
      error: undefined,
      older: this.#olderAfterBatch(),
      serverTurn,
      routineRef: details ? details.routineRef : this.view.routineRef,
    });
  }

  #applyEvents(events: ChatSessionBatch['events'], isFirst: boolean): BatchChanges {
    const changes: BatchChanges = { hasAnswer: false };
    const upserts = events.flatMap(({ kind }) => (kind?.$case === 'messageChanged' ? (kind.messageChanged.message ?? []) : []));
    if (isFirst) this.#messages.beginAnew(upserts.filter(({ id }) => id));
    for (const { kind } of events) {
      switch (kind?.$case) {
        case 'messageChanged':
          if (kind.messageChanged.message?.id) this.#receive(kind.messageChanged.message, isFirst);
          changes.hasAnswer ||= kind.messageChanged.message?.role === 'assistant';
          break;
        case 'messageRemoved':
          this.#messages.remove(kind.messageRemoved.id);
          break;
        case 'sendStateChanged':
          changes.sendState = kind.sendStateChanged;
          break;
        case 'serverTurnStateChanged':
          changes.serverTurn = serverTurnOf(kind.serverTurnStateChanged);
          break;
      }
    }
    if (this.#failure?.bubble && this.#isDelivered()) this.#failure = { error: this.#failure.error };
    return changes;
  }

  #receive(message: ChatMessage, isFirst: boolean): void {
    if (!isFirst) this.#messages.set(message);
    // An older message that was loaded meanwhile says nothing about the new one.
    if (message.role === 'user' && (!this.#run || message.sortKey > this.#run.sortKey)) this.#localSentMessage = undefined;
  }

  #isDelivered(): boolean {
    return this.#run !== undefined && this.#messages.hasUserMessage(this.#run.input.text, this.#run.sortKey);
  }

  /** The first batch of a new stream shows whether the last message arrived, and how its run stands. Answers whether it failed now. */
  #judgeRun(run: SentRun, sendState: ChatSendStateChanged | undefined): boolean {
    const isSending = sendState?.phase === ChatSendPhase.CHAT_SEND_PHASE_SENDING;
    // Without the message, what the batch says of a run is about an earlier one.
    if (!isSending && !this.#isDelivered()) return this.isRunning && this.#endFailedRun('transport_error');
    run.accept?.();
    run.accept = undefined;
    const hasSucceeded = sendState?.phase === ChatSendPhase.CHAT_SEND_PHASE_COMPLETED && sendState.outcome !== 'error';
    if (hasSucceeded) this.#recover();
    return this.#applySendState(sendState, true);
  }

  /** The run that counted as failed goes on, or went on. */
  #recover(): void {
    this.#verdictPending = false;
    if (!this.#failure) return;
    this.#failure = undefined;
    this.#sdkSending = true;
    this.#hooks.onRunRecovered?.();
  }

  /** Answers whether the run failed. */
  #applySendState(state: ChatSendStateChanged | undefined, isFirst: boolean): boolean {
    switch (state?.phase) {
      case ChatSendPhase.CHAT_SEND_PHASE_SENDING:
        this.#recover();
        this.#sendCommandPending = false;
        this.#sdkSending = true;
        this.#localSentMessage = undefined;
        return false;
      case ChatSendPhase.CHAT_SEND_PHASE_COMPLETED:
        if (!this.isRunning && !this.#telemetry) {
          if (isFirst && !this.#run && state.outcome === 'error') this.#takeUpFailedRun();
          return false;
        }
        if (state.outcome === 'error') return this.#endFailedRun('run_error');
        this.#endRun(ABORTED_OUTCOMES.includes(state.outcome) ? 'aborted' : 'success');
        return false;
      case ChatSendPhase.CHAT_SEND_PHASE_FAILED:
        return (this.isRunning || this.#telemetry !== undefined) && this.#endFailedRun('transport_error');
      default:
        // The new stream knows of no run: the one that was going on is over, and its outcome is lost.
        return isFirst && this.isRunning && this.#endFailedRun('transport_error');
    }
  }

  #endRun(settlement: 'success' | 'aborted'): void {
    this.#telemetry?.completed(settlement === 'success' ? 'success' : 'cancelled');
    this.#forgetRun();
    this.#run = undefined;
    this.#hooks.onRunSettled?.(settlement);
  }

  /** The message stays in sight until the service shows it, and the error until the next run. */
  #endFailedRun(reason: 'run_error' | 'transport_error'): true {
    this.#telemetry?.completed('error', reason);
    const bubble = this.#run && !this.#isDelivered() ? { ...this.#run.bubble, pending: false } : undefined;
    this.#failure = { error: createErrorMessage(this.runErrorCopy), ...(bubble && { bubble }) };
    this.#forgetRun();
    this.#hooks.onRunSettled?.('error');
    return true;
  }

  /** Half an answer mustn't pass for a whole one, and its question can be sent again. */
  #takeUpFailedRun(): void {
    const question = this.#messages.newestQuestion();
    if (!question) return;
    const { text, refer } = question.message;
    const input = withoutAbsent({ text, refer: messageReference(refer), resourceIds: [], optimisticAttachments: [] });
    this.#run = { input, bubble: createSentMessage(input), sortKey: question.sortKey };
    this.#failure = { error: createErrorMessage(this.runErrorCopy) };
    this.#hooks.onFailedRunFound?.(input);
  }

  #forgetRun(): void {
    this.#sendCommandPending = this.#sdkSending = this.#verdictPending = false;
    this.#localSentMessage = this.#telemetry = undefined;
  }

  /** The stream is lost. What is shown stays; a run isn't given up before another stream could tell about it. */
  #failSubscription(message: string): void {
    this.composer = INITIAL_SESSION_COMPOSER;
    this.#sendRequestPending = false;
    if (this.#verdictPending) this.#endFailedRun('transport_error');
    this.#verdictPending = this.isRunning;
    this.#commit({
      ...this.view,
      messages: this.#messageView(),
      status: this.isRunning ? 'streaming' : 'error',
      hydrated: false,
      error: { kind: 'network', message: message || UNAVAILABLE },
      older: this.view.older === 'loading' ? 'available' : this.view.older,
      serverTurn: idleServerTurn,
    });
  }

  // Older messages

  #olderAfterBatch(): SessionView['older'] {
    const { older } = this.view;
    if (this.#messages.oldestGapToken()) return older === 'loading' ? older : 'available';
    return older === 'loading' || older === 'error' ? 'atStart' : 'none';
  }

  /** The messages themselves come on the stream. */
  async loadOlder(): Promise<void> {
    const gapToken = this.#messages.oldestGapToken();
    const isLoading = () => this.view.older === 'loading';
    if (!this.hydrated || isLoading() || !gapToken) return;
    this.#commit({ ...this.view, older: 'loading' });
    const result = await window.zelu?.chat?.loadGap({ chatId: `${this.chatId}`, gapToken }).catch(() => undefined);
    if (!isLoading()) return;
    const next = this.#messages.oldestGapToken() ? 'available' : 'atStart';
    this.#commit({ ...this.view, older: result?.ok ? next : 'error' });
  }

  // The user's messages

  /** Answers whether the service took the message. */
  async startRun(input: RunInput, { retryOfFailedRun = false, reasoningStartedAt, onAccepted }: RunOptions = {}): Promise<boolean> {
    if (this.#disposed || this.#sendRequestPending || !this.composer.canSend || !this.ready) return false;
    const { text, hiddenText, refer } = input;
    const bubble = createSentMessage(input);
    // What failed and is sent again keeps its place, where it shows already.
    const repeated = retryOfFailedRun && this.#run?.input.text === text && this.#isDelivered() ? this.#run : undefined;
    const run: SentRun = { input, bubble, sortKey: repeated?.sortKey ?? this.#messages.newestSortKey(), accept: onAccepted };
    this.#run = run;
    this.#messages.rememberSent(input.optimisticAttachments);
    this.#localSentMessage = repeated ? undefined : bubble;
    this.#failure = undefined;
    this.#sendCommandPending = this.#sendRequestPending = true;
    const isListening = this.#chatType === 'listening_chat';
    this.#telemetry = new RunTelemetry({ chatId: this.chatId, isListening, text, refer, isRetry: retryOfFailedRun });
    this.#commit({
      ...this.view,
      messages: this.#messageView(),
      status: 'streaming',
      reasoningStartedAt: reasoningStartedAt ?? bubble.createdAt,
      error: undefined,
    });

    const subscription = this.#stream.subscriptionId;
    const reference = sendReference(input);
    const result = await window.zelu?.chat
      ?.sendMessage({
        chatId: `${this.chatId}`,
        text,
        ...(this.#chatType && { chatType: this.#chatType }),
        ...(hiddenText && { hiddenText }),
        ...(reference && { refer: reference }),
      })
      .catch(() => undefined);
    const isAccepted = result?.ok === true;
    if (isAccepted) {
      run.accept?.();
      run.accept = undefined;
    }
    // After a lost stream, the next one tells what became of the message.
    if (this.#disposed || this.#stream.subscriptionId !== subscription) return isAccepted;
    this.#sendRequestPending = false;
    if (isAccepted) this.#hooks.onChange(this.chatId);
    else this.#refuse(result?.ok === false && result.reason === 'rejected');
    return isAccepted;
  }

  #refuse(isRejected: boolean): void {
    if (isRejected) {
      // The chat takes no message now. That is no failure.
      this.#sendCommandPending = false;
      this.#run = this.#localSentMessage = this.#telemetry = undefined;
    } else if (this.isRunning) this.#endFailedRun('transport_error');
    const status = this.isRunning ? 'streaming' : this.#failure ? 'error' : 'idle';
    this.#commit({ ...this.view, messages: this.#messageView(), status });
  }

  /** How the run ended is told on the stream. */
  stopRun(stopToken: string): void {
    if (this.#disposed || !this.composer.canStop || this.composer.stopToken !== stopToken) return;
    window.zelu?.chat?.interruptSend({ chatId: `${this.chatId}`, stopToken }).catch(() => {});
  }
}

const serverTurnOf = ({ isRunning, holdsSends, turns }: ChatServerTurnStateChanged): ServerTurn => ({
  running: isRunning,
  holdsSends,
  routine: turns.some(({ startedBy }) => startedBy !== ''),
  ...(turns.length > 0 && { messageIds: turns.map(({ messageId }) => messageId) }),
});

import { ChatValue } from '../chat-value.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import type { SessionView } from '../session/session-view.ts';
import type { ChatControls, SendOptions } from './chat-controls.ts';

/** Options of a message that another part of the page sends into a conversation. */
export interface MessageOptions extends SendOptions {
  readonly newSession?: boolean;
  /** The user isn't told that it waits for the answer before it. */
  readonly quietWhileQueued?: boolean;
}

/** A message that the shell hands over. Its number grows with each. */
export interface PendingMessage extends MessageOptions {
  readonly nonce: number;
  readonly text: string;
}

interface SendIntent {
  readonly text: string;
  readonly options: SendOptions;
  readonly needsNewSession: boolean;
  readonly quiet: boolean;
}

const toIntent = (text: string, { hiddenText, refer, newSession, quietWhileQueued }: MessageOptions): SendIntent => ({
  text,
  options: { withoutAttachments: true, ...(hiddenText !== undefined && { hiddenText }), ...(refer && { refer }) },
  needsNewSession: newSession === true,
  quiet: quietWhileQueued === true,
});

type QueueControls = Pick<
  ChatControls,
  'retryMessageKey' | 'creatingSession' | 'canSendWithoutAttachments' | 'startNewSession' | 'send'
> & {
  readonly state: Pick<SessionView, 'status' | 'hydrated'>;
};

export function isChatReadyForQueuedSend(status: SessionView['status'], canSend: boolean, hydrated: boolean): boolean {
  return canSend && status !== 'loading' && hydrated;
}

/** Messages that don't come from the composer. Each goes by itself as soon as the conversation can take it. */
export class ChatSendQueue {
  readonly value = new ChatValue({ revision: 0, hasPendingMessages: false });
  #queue: SendIntent[] = [];
  #lastNonce = -1;
  #scopeKey: string | null;
  /** The failed run before which all that waited was dropped. What comes later may go. */
  #droppedBefore: string | undefined;
  #lastStatus: SessionView['status'] | undefined;

  constructor(scopeKey: string | null) {
    this.#scopeKey = scopeKey;
  }

  readonly sendMessage = (text: string, options: MessageOptions = {}): void => {
    this.#queue.push(toIntent(text, options));
    this.publish();
  };

  hasUnconsumed(pendingMessage: PendingMessage | undefined): boolean {
    return pendingMessage !== undefined && pendingMessage.nonce !== this.#lastNonce;
  }

  publish(): void {
    this.value.set({ revision: this.value.getSnapshot().revision + 1, hasPendingMessages: this.#queue.length > 0 });
  }

  /** Takes the handed-over message in, and sends at most one. To be called after every change of what it is given. */
  advance(chat: QueueControls, pendingMessage: PendingMessage | undefined, onQueued: () => void, scopeKey: string | null): void {
    if (scopeKey !== this.#scopeKey) {
      // What was meant for another user is never sent.
      this.#scopeKey = scopeKey;
      this.#queue = [];
      this.#lastNonce = pendingMessage?.nonce ?? -1;
      this.publish();
    }
    this.#dropBeforeFailure(chat.retryMessageKey, this.#lastStatus === 'loading');
    this.#lastStatus = chat.state.status;
    const isNew = pendingMessage !== undefined && this.hasUnconsumed(pendingMessage);
    if (isNew) {
      this.#lastNonce = pendingMessage.nonce;
      this.#queue.push(toIntent(pendingMessage.text, pendingMessage));
      this.publish();
    }
    const next = this.#queue[0];
    if (!next) return;
    const { status, hydrated } = chat.state;
    const isReady = next.needsNewSession
      ? !chat.creatingSession && status !== 'loading' && status !== 'streaming' && hydrated
      : isChatReadyForQueuedSend(status, chat.canSendWithoutAttachments, hydrated);
    if (!isReady) {
      if (isNew && status === 'streaming' && !next.quiet) onQueued();
      return;
    }
    this.#queue.shift();
    this.publish();
    if (next.needsNewSession) chat.startNewSession();
    chat.send(next.text, next.options);
  }

  /** What waited for a run that failed must not follow it. A failure that was there before the chat was opened kept nothing waiting. */
  #dropBeforeFailure(retryMessageKey: string | undefined, isFound: boolean): void {
    if (retryMessageKey === this.#droppedBefore) return;
    this.#droppedBefore = retryMessageKey;
    if (isFound) return;
    const remaining = this.#queue.filter(({ needsNewSession }) => needsNewSession);
    if (retryMessageKey === undefined || remaining.length === this.#queue.length) return;
    this.#queue = remaining;
    this.publish();
  }
}

/** Nothing of the answer to the last question shows yet. */
export function awaitingFirstTokenIn(messages: readonly ChatMessageVM[]): boolean {
  const question = messages.findLastIndex(({ role }) => role === 'user');
  return !messages
    .slice(question + 1)
    .some(
      ({ role, isStreaming, text, trace, sidekick, cards }) =>
        role === 'assistant' && (isStreaming || text !== '' || trace !== undefined || sidekick !== undefined || cards.length > 0),
    );
}

export const isAwaitingFirstToken = ({ status, messages }: SessionView): boolean =>
  status === 'streaming' && awaitingFirstTokenIn(messages);

import { vi } from 'vitest';
import type { StreamPush } from '../../common/bridge-result.ts';
import {
  ChatComposerState,
  type ChatListBatch,
  ChatMessage,
  ChatSendPhase,
  type ChatSessionBatch,
  type ChatSessionEvent,
  ChatSessionStatus,
} from '../../common/services/chat/chat.ts';

type Listener<Batch> = (push: StreamPush<Batch>) => void;

/** The streams of one kind as the main process offers them to a page, told by a test. */
class FakeStreams<Batch> {
  readonly subscribe = vi.fn(async ({ subscriptionId }: { subscriptionId: string }) => {
    this.ids.push(subscriptionId);
    return this.answer(subscriptionId);
  });
  readonly unsubscribe = vi.fn(async () => ({ ok: true }));
  /** All that were asked for, the last one at the end. */
  readonly ids: string[] = [];
  answer = (subscriptionId: string): object => ({ ok: true, subscriptionId });
  readonly #listeners = new Set<Listener<Batch>>();

  readonly listen = (listener: Listener<Batch>) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #push(push: StreamPush<Batch>): void {
    for (const listener of [...this.#listeners]) listener(push);
  }

  send(batch: Batch, subscriptionId = this.ids.at(-1) ?? ''): void {
    this.#push({ subscriptionId, type: 'batch', batch });
  }

  fail(message = 'gone'): void {
    this.#push({ subscriptionId: this.ids.at(-1) ?? '', type: 'failed', message });
  }
}

/** The namespace `chat` of `window.zelu`, with answers that a test may change. */
export class FakeChatBridge {
  readonly sessions = new FakeStreams<ChatSessionBatch>();
  readonly lists = new FakeStreams<ChatListBatch>();
  readonly sendMessage = vi.fn(async (_message: object): Promise<object> => ({ ok: true }));
  readonly createSession = vi.fn(async (_chat: object): Promise<object> => ({ ok: true, chatId: '7' }));
  readonly loadGap = vi.fn(async (_gap: object): Promise<object> => ({ ok: true }));
  readonly markSessionRead = vi.fn(async (_chat: object): Promise<object> => ({ ok: true }));
  readonly interruptSend = vi.fn(async () => ({ ok: true }));
  readonly loadMore = vi.fn(async () => ({ ok: true }));

  /** Takes the place of the real one until `vi.unstubAllGlobals`. */
  install(others: object = {}): this {
    const { sendMessage, createSession, loadGap, markSessionRead, interruptSend, loadMore } = this;
    const chat = {
      ...{ sendMessage, createSession, loadGap, markSessionRead, interruptSend, loadMore },
      onSessionEvent: this.sessions.listen,
      subscribeSession: this.sessions.subscribe,
      unsubscribeSession: this.sessions.unsubscribe,
      onListEvent: this.lists.listen,
      subscribeList: this.lists.subscribe,
      unsubscribeList: this.lists.unsubscribe,
    };
    vi.stubGlobal('zelu', { chat, ...others });
    return this;
  }

  /** Tells the open chat what a batch says. */
  tell(events: readonly ChatSessionEvent['kind'][], composer?: Partial<ChatComposerState>): void {
    this.sessions.send({
      events: events.map((kind) => ({ kind })),
      composer: composer && ChatComposerState.create(composer),
      details: undefined,
    });
  }

  /** Tells what a new stream says first of a chat that takes messages. */
  ready(...events: ChatSessionEvent['kind'][]): void {
    this.tell([...events, status('READY')], { canSend: true });
  }
}

export const status = (name: 'READY' | 'INVALID_CHAT_ID' | 'UNAVAILABLE' | 'NOT_FOUND', message = ''): ChatSessionEvent['kind'] => ({
  $case: 'statusChanged',
  statusChanged: { status: ChatSessionStatus[`CHAT_SESSION_STATUS_${name}`], message },
});

export const phase = (name: 'SENDING' | 'COMPLETED' | 'FAILED', outcome = ''): ChatSessionEvent['kind'] => ({
  $case: 'sendStateChanged',
  sendStateChanged: { phase: ChatSendPhase[`CHAT_SEND_PHASE_${name}`], outcome, message: '' },
});

/** A message whose id is also its place in the chat. */
export const message = (id: string, text: string, others: Partial<ChatMessage> = {}): ChatSessionEvent['kind'] => ({
  $case: 'messageChanged',
  messageChanged: { message: ChatMessage.create({ id, sortKey: id, role: 'assistant', text, ...others }) },
});

export const question = (id: string, text: string, others: Partial<ChatMessage> = {}) => message(id, text, { role: 'user', ...others });

export const removal = (id: string): ChatSessionEvent['kind'] => ({ $case: 'messageRemoved', messageRemoved: { id } });

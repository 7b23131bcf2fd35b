import type { ChatComposerState, ChatRoutineReference } from '../../../common/services/chat/chat.ts';
import type { ChatMessageVM } from '../messages/message.ts';

/** One chat as its session publishes it. */
export interface SessionView {
  /** Oldest first. */
  readonly messages: readonly ChatMessageVM[];
  readonly status: 'loading' | 'idle' | 'streaming' | 'error';
  /** Everything that is to be shown at first is there. */
  readonly hydrated: boolean;
  /** The connection to the chat is lost. */
  readonly error?: { readonly kind: 'network'; readonly message: string };
  readonly older: 'none' | 'available' | 'loading' | 'error' | 'atStart';
  readonly serverTurn: ServerTurn;
  readonly routineRef?: ChatRoutineReference;
  /** Since when the answer is being thought of, in milliseconds. */
  readonly reasoningStartedAt?: number;
}

/** What runs in the chat without this page having asked for it. */
export interface ServerTurn {
  readonly running: boolean;
  readonly holdsSends: boolean;
  readonly routine: boolean;
  readonly messageIds?: readonly string[];
}

export const idleServerTurn: ServerTurn = { running: false, holdsSends: false, routine: false };

export const initialChatState: SessionView = {
  messages: [],
  status: 'loading',
  hydrated: false,
  older: 'none',
  serverTurn: idleServerTurn,
};

export const INITIAL_SESSION_COMPOSER: ChatComposerState = { canSend: false, stopToken: '', canStop: false };

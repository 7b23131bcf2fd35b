import { BinaryReader } from '@bufbuild/protobuf/wire';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { FeedItemKind } from '../../common/event-feed.ts';
import { type RuntimeEvent, Status } from '../../common/service.ts';
import {
  AgentEventsConnectionState,
  Events,
  SubscribeAgentEventsRequest,
  SubscribeSessionPushRequest,
} from '../../common/services/events/events.ts';
import type { AccountEvents } from './account-events.ts';
import type { Session } from './session.ts';

const { subscribeConnector, subscribeEvents, subscribeConnectionState, subscribePush, subscribeSessionPush, subscribeSystem } =
  Events.methods;

/**
 * Serves the streams of the Events service. Events go on as the bytes that came: only their module is read,
 * which is the number of the one field in an `AgentEvent`, and of the method that streams this module alone.
 */
export class EventStreams {
  readonly #events: AccountEvents;
  readonly #session: Session;

  constructor(events: AccountEvents, session: Session) {
    this.#events = events;
    this.#session = session;
  }

  subscribe(methodId: number, payload: Uint8Array, emit: (event: RuntimeEvent) => void): Disposer {
    const deliver = (message: Uint8Array) => emit({ event: 0, payload: message });
    try {
      switch (methodId) {
        case subscribeEvents.id: {
          const modules = new Set(SubscribeAgentEventsRequest.decode(payload).modules);
          return this.#modules((module, _, event) => modules.has(module) && deliver(event));
        }
        case subscribeConnectionState.id:
          return this.#events.subscribeState((state) => deliver(AgentEventsConnectionState.encode(state).finish()));
        case subscribePush.id:
          return this.#pushes(deliver);
        case subscribeSessionPush.id:
          return this.#sessionPushes(SubscribeSessionPushRequest.decode(payload).userId, deliver, () => emit({ event: 1 }));
        default:
          if (methodId < 1 || methodId > subscribeSystem.id) return fail(emit, Status.NO_SUCH_METHOD);
          return this.#modules((module, content) => module === methodId && deliver(content));
      }
    } catch {
      return fail(emit, Status.INVALID_ARGUMENTS);
    }
  }

  /** Also told after a lost connection, during which something may have happened. */
  followConnectors(listener: () => void): Disposer {
    const stop = this.#modules((module) => void (module === subscribeConnector.id && listener()));
    let connection: number | undefined;
    const forget = this.#events.subscribeState(({ connectionGeneration }) => {
      if (connection !== undefined && connection !== connectionGeneration) listener();
      connection = connectionGeneration;
    });
    return () => {
      stop();
      forget();
    };
  }

  #modules(listener: (module: number, content: Uint8Array, event: Uint8Array) => void): Disposer {
    return this.#events.subscribe(({ kind, content }) => {
      if (kind !== FeedItemKind.FEED_ITEM_KIND_EVENT) return;
      const reader = new BinaryReader(content);
      const [module] = reader.tag();
      listener(module, reader.bytes(), content);
    });
  }

  #pushes(deliver: (push: Uint8Array) => void): Disposer {
    return this.#events.subscribe(({ kind, content }) => {
      if (kind === FeedItemKind.FEED_ITEM_KIND_PUSH) deliver(content);
    });
  }

  /** Ends when the user signs in or out. */
  #sessionPushes(userId: number, deliver: (push: Uint8Array) => void, complete: () => void): Disposer {
    const isOwn = this.#session.state.userId === userId;
    const stop = this.#pushes((push) => isOwn && deliver(push));
    const forget = this.#session.onChange(() => {
      end();
      complete();
    });
    const end = () => {
      stop();
      forget();
    };
    return end;
  }
}

function fail(emit: (event: RuntimeEvent) => void, status: number): Disposer {
  emit({ event: 2, status });
  return () => {};
}

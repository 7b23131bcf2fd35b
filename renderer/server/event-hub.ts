import type { ZeluMethods } from '../../bridge/contract.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';

/** The agent's events in this page: taken once from `window.zelu`, handed to any number of listeners. */

const MODULE_METHODS = [
  'onTask',
  'onTodo',
  'onChat',
  'onListening',
  'onCapture',
  'onEditor',
  'onResource',
  'onCard',
  'onConnector',
  'onInsight',
  'onTopic',
  'onProactive',
  'onSidekick',
] as const;

type Subscribe<T extends unknown[]> = (listener: (...event: T) => void) => Disposer;

type ModuleMethod = (typeof MODULE_METHODS)[number];

export type ZeluEventHub = Pick<ZeluMethods['events'], ModuleMethod> & {
  /** The connection to the events was lost. */
  readonly onDisconnect: Subscribe<[]>;
  /** The connection is there again. Some events may have been missed. */
  readonly onReconnected: Subscribe<[]>;
  readonly dispose: Disposer;
};

/** The namespace `events` of `window.zelu`. A page without it hears nothing. */
export type EventsBridge = Partial<ZeluMethods['events']>;

/** A set of listeners: the same function is in it once, however often it was added. */
class Channel<T extends unknown[]> {
  readonly #listeners = new Set<(...event: T) => void>();

  readonly add: Subscribe<T> = (listener) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** A listener that is added or removed during a delivery counts from the next one on. */
  readonly deliver = (...event: T): void => {
    for (const listener of [...this.#listeners]) {
      try {
        listener(...event);
      } catch (failure) {
        console.error('zelu-event-hub listener threw', failure);
      }
    }
  };
}

export function createZeluEventHub(bridge: EventsBridge = {}): ZeluEventHub {
  const disconnect = new Channel<[]>();
  const reconnected = new Channel<[]>();
  const subscriptions = [bridge.onSignal?.((signal) => (signal === 'reconnected' ? reconnected : disconnect).deliver())];
  const modules = MODULE_METHODS.map((method) => {
    const channel = new Channel<[never]>();
    subscriptions.push(bridge[method]?.(channel.deliver as () => void));
    return [method, channel.add];
  });
  return {
    ...(Object.fromEntries(modules) as Pick<ZeluEventHub, ModuleMethod>),
    onDisconnect: disconnect.add,
    onReconnected: reconnected.add,
    dispose: () => {
      for (const end of subscriptions.splice(0)) end?.();
    },
  };
}

let hub: ZeluEventHub | undefined;

/** The one hub of this page. */
export function getZeluEventHub(): ZeluEventHub {
  hub ??= createZeluEventHub(window.zelu?.events);
  return hub;
}

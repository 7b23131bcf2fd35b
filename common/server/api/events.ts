import { Retry } from '../../concurrency/retry.ts';
import { SerialQueue } from '../../concurrency/serial-queue.ts';
import { toError } from '../../describe-error.ts';
import { createLogger } from '../../logger.ts';
import { area, type JsonRecord } from '../area.ts';
import { consumeSse, type EventStreamMessage } from '../event-stream.ts';
import type { RequestOptions } from '../http-client.ts';

const logger = createLogger('server');

/** An event of the account. Its number is one above that of the event before it. */
export interface EventFrame extends JsonRecord {
  readonly seq: number;
}

/** Keeps the number of the last event that was handed on. */
export interface CursorStore {
  get(): number | null | undefined | Promise<number | null | undefined>;
  set(seq: number): unknown;
}

type Handler<A extends unknown[]> = (...args: A) => unknown;

export interface EventStreamOptions extends Omit<RequestOptions, 'signal'> {
  /** Without it, every connection begins with the next event, and missing or repeated events go unnoticed. */
  readonly cursorStore?: CursorStore;
  /** The modules whose events are wanted. */
  readonly modules?: readonly string[];
  /** How many missed events the server sends at most. */
  readonly replayLimit?: number;
  readonly reconnect?: boolean;
  readonly initialReconnectDelayMs?: number;
  readonly maxReconnectDelayMs?: number;
  readonly onOpen?: Handler<[]>;
  readonly onEvent?: Handler<[frame: EventFrame]>;
  readonly onPush?: Handler<[frame: EventFrame]>;
  /** Told of events that were skipped, before the one that came instead. */
  readonly onGap?: Handler<[gap: { readonly expectedSeq: number; readonly actualSeq: number }, frame: EventFrame]>;
  /** Told of every failure. The subscription goes on. */
  readonly onError?: Handler<[error: Error]>;
}

export interface EventSubscription {
  stop(): void;
}

const isCursor = (value: unknown): value is number => typeof value === 'number' && value > 0;

/** What happens to the signed-in account, on the agent server. */
export class EventsApi extends area({}) {
  /** Follows the events until `stop`, over as many connections as it takes. A cursor belongs to one account: stop when it changes. */
  stream(options: EventStreamOptions = {}): EventSubscription {
    const { cursorStore, modules = [], replayLimit = 500, timeoutMs, headers } = options;
    const controller = new AbortController();
    const { signal } = controller;
    const retry = new Retry(doublingDelays(options.initialReconnectDelayMs, options.maxReconnectDelayMs));
    /** One for all connections: a new one must not read the cursor while events of the last one wait. */
    const queue = new SerialQueue();

    const report = (failure: unknown) => {
      try {
        options.onError?.(toError(failure));
      } catch (own) {
        logger.error('A listener failed:', own);
      }
    };

    const read = async () => {
      const since = await queue.run(() => cursorStore?.get());
      const body = { since: isCursor(since) ? since : undefined, modules, replay_limit: replayLimit };
      const response = await this.http.stream('/agent-s/events', body, { timeoutMs, headers, signal });
      const onOpen = () => {
        if (!response.ok) return;
        retry.reset();
        options.onOpen?.();
      };
      await consumeSse(response, (message) => void queue.run(() => handle(message, options)).catch(report), { onOpen, signal });
      await queue.idle();
    };

    const connect = async () => {
      try {
        await read();
      } catch (failure) {
        if (!signal.aborted) report(failure);
      }
      if (!signal.aborted && options.reconnect !== false) retry.plan(connect);
    };

    void connect();
    return {
      stop: () => {
        controller.abort();
        retry.cancel();
      },
    };
  }
}

async function handle({ event, data }: EventStreamMessage, { cursorStore, onEvent, onPush, onGap }: EventStreamOptions): Promise<void> {
  if (event !== 'message' && event !== 'push') return;
  const frame = JSON.parse(data) as EventFrame;
  const { seq } = frame;
  if (cursorStore) {
    if (!Number.isInteger(seq)) throw new Error('An event has no number');
    const last = await cursorStore.get();
    if (isCursor(last)) {
      if (seq <= last) return;
      if (seq > last + 1) await onGap?.({ expectedSeq: last + 1, actualSeq: seq }, frame);
    }
    await cursorStore.set(seq);
  }
  if (event === 'push') await onPush?.(frame);
  else if (onEvent) await onEvent(frame);
  else throw new Error('Nobody takes the events');
}

/** So many doublings reach any maximum. */
const doublingDelays = (first = 1000, most = 30_000) => Array.from({ length: 32 }, (_, attempt) => Math.min(first * 2 ** attempt, most));

import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import type { ServiceChannelError, StreamEvent } from '../../common/service.ts';

/** After this time, an open stream counts as recovered: when it ends, the delays begin with the shortest again. */
const STEADY_MS = 60_000;

export interface SteadyStreamOptions<T> {
  readonly onMessage: (message: T) => void;
  /** The stream has completed or failed, and will be opened again. */
  readonly onEnd: (end: Exclude<StreamEvent<T>, { type: 'message' }>) => void;
  readonly onReopened?: () => void;
}

/**
 * Keeps a stream open until the disposer is called. One that ends by itself is opened again, after growing delays.
 * Only the first opening may throw.
 */
export function keepOpen<T>(
  subscribe: (callback: (event: StreamEvent<T>) => void) => Disposer,
  { onMessage, onEnd, onReopened = () => {} }: SteadyStreamOptions<T>,
): Disposer {
  const retry = new Retry();
  const streams = new Generation();
  let close: Disposer = () => {};
  let openedAt = 0;

  const open = () => {
    const isCurrent = streams.next();
    openedAt = Date.now();
    const cancel = subscribe((event) => {
      if (!isCurrent()) return;
      if (event.type === 'message') onMessage(event.value);
      else end(event);
    });
    if (isCurrent()) close = cancel;
    else cancel();
    return isCurrent();
  };
  const end = (event: Parameters<typeof onEnd>[0]) => {
    streams.next();
    if (Date.now() - openedAt >= STEADY_MS) retry.reset();
    retry.plan(reopen);
    onEnd(event);
  };
  const reopen = () => {
    try {
      if (open()) onReopened();
    } catch (error) {
      end({ type: 'failed', error: error as ServiceChannelError });
    }
  };

  open();
  return () => {
    streams.next();
    retry.cancel();
    close();
  };
}

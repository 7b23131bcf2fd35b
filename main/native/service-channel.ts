import type { Disposer } from '../../common/concurrency/disposers.ts';
import {
  type CallResult,
  type Runtime,
  type RuntimeCallback,
  ServiceChannelError,
  Status,
  type StreamEvent,
} from '../../common/service.ts';

function statusFailure(status: number): ServiceChannelError {
  switch (status) {
    case Status.NO_SUCH_SERVICE:
    case Status.NO_SUCH_METHOD:
      return new ServiceChannelError('noSuchMethod', `status ${status}`);
    case Status.INVALID_ARGUMENTS:
      return new ServiceChannelError('decodingFailed', 'invalid arguments');
    default:
      return new ServiceChannelError('unavailable', `status ${status}`);
  }
}

/** The main process's one road to the native runtime: bytes in, bytes out. */
export class NativeServiceChannel {
  readonly #runtime: Runtime;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
  }

  async call(serviceId: number, methodId: number, payload: Uint8Array): Promise<Uint8Array> {
    const result: CallResult = await this.#runtime.call(serviceId, methodId, payload);
    if (result.status !== Status.OK) throw statusFailure(result.status);
    return result.payload ?? new Uint8Array();
  }

  /** Opens a stream. The disposer may be called more than once; nothing is delivered after it. */
  subscribe(serviceId: number, methodId: number, payload: Uint8Array, callback: (event: StreamEvent<Uint8Array>) => void): Disposer {
    let disposed = false;
    const deliver: RuntimeCallback = (failure, event) => {
      if (disposed) return;
      if (failure || !event) {
        callback({
          type: 'failed',
          error: new ServiceChannelError('unavailable', 'the stream callback reported an error', failure ?? undefined),
        });
      } else if (event.event === 0) {
        callback({ type: 'message', value: event.payload ?? new Uint8Array() });
      } else if (event.event === 1) {
        callback({ type: 'completed' });
      } else {
        callback({ type: 'failed', error: statusFailure(event.status ?? Status.FAILED) });
      }
    };
    const handle = this.#runtime.subscribe(serviceId, methodId, payload, deliver);
    return () => {
      if (disposed) return;
      disposed = true;
      this.#runtime.cancel(handle);
    };
  }
}

import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { Message } from '../../common/messages.ts';
import { type ProxyOf, type Service, ServiceChannelError, type StreamEvent } from '../../common/service.ts';
import { encodeRequest } from './encode-request.ts';
import type { NativeServiceChannel } from './service-channel.ts';

export function createProxy<S extends Service>(channel: NativeServiceChannel, { serviceId, methods }: S): ProxyOf<S> {
  const proxy: Record<string, unknown> = {};
  for (const [name, { id, form, request, answer }] of Object.entries(methods)) {
    proxy[name] =
      form === 'call'
        ? async (message: unknown) => {
            const payload = encode(() => encodeRequest(request, message));
            return decode(answer, await channel.call(serviceId, id, payload instanceof Uint8Array ? payload : await payload));
          }
        : (message: unknown, callback: (event: StreamEvent<unknown>) => void) =>
            subscribe(
              channel,
              serviceId,
              id,
              encode(() => request.encode(message).finish()),
              answer,
              callback,
            );
  }
  return Object.freeze(proxy) as ProxyOf<S>;
}

function encode<T>(run: () => T): T {
  try {
    return run();
  } catch (failure) {
    throw new ServiceChannelError('encodingFailed', 'the request could not be encoded', failure);
  }
}

function decode<A>(type: Message<A>, payload: Uint8Array): A {
  try {
    return type.decode(payload);
  } catch (failure) {
    throw new ServiceChannelError('decodingFailed', 'the response could not be decoded', failure);
  }
}

/** A message that can't be decoded ends the stream, with exactly one "failed" event, even before `subscribe` has returned. */
function subscribe<A>(
  channel: NativeServiceChannel,
  serviceId: number,
  methodId: number,
  payload: Uint8Array,
  type: Message<A>,
  callback: (event: StreamEvent<A>) => void,
): Disposer {
  let broken = false;
  let dispose: Disposer | undefined;
  dispose = channel.subscribe(serviceId, methodId, payload, (event) => {
    if (broken) return;
    if (event.type !== 'message') return callback(event);
    let value: A;
    try {
      value = decode(type, event.value);
    } catch (failure) {
      broken = true;
      dispose?.();
      return callback({ type: 'failed', error: failure as ServiceChannelError });
    }
    callback({ type: 'message', value });
  });
  if (broken) dispose();
  return dispose;
}

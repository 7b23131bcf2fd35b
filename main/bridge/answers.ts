import * as v from 'valibot';
import type { RowOf } from '../../bridge/contract.ts';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { describeError } from '../../common/describe-error.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { captureMainException } from '../analytics/analytics.ts';
import type { Answer, FallibleChannel, RequestRegistry } from './requests.ts';

type Work<C extends FallibleChannel, Q> = (request: Q, sender: PageDocument) => Answer<RowOf<C>>;

/**
 * Registers what answers a request of the pages. Most requests need no more than this:
 *
 *     const LoadOlder = v.object({ chatId: decimalId, limit: optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE) });
 *
 *     answerRequest(requests, 'timeline.loadOlder', LoadOlder, 'invalid timeline load-older request', async ({ chatId, limit }) => { … });
 *
 * The work gets what the schema makes of the payload; any other payload is answered with the refusal. What the work
 * throws is answered as "unavailable" and reported under the name of the request, here "timeline-load-older".
 * Where reports are to name it otherwise, put the work into `guarded` with that name.
 */
export function answerRequest<C extends FallibleChannel>(requests: RequestRegistry, channel: C, work: Work<C, unknown>): void;
export function answerRequest<C extends FallibleChannel, Schema extends v.GenericSchema>(
  requests: RequestRegistry,
  channel: C,
  schema: Schema,
  refusal: string | BridgeFailure,
  work: Work<C, v.InferOutput<Schema>>,
): void;
export function answerRequest<C extends FallibleChannel>(
  requests: RequestRegistry,
  channel: C,
  ...rest: [Work<C, unknown>] | [v.GenericSchema, string | BridgeFailure, Work<C, unknown>]
): void {
  const run = rest.length === 1 ? rest[0] : checked(...rest);
  // The row of a fallible channel allows for the failures that are added to what the work answers.
  requests.handle(channel, guarded(originOf(channel), run) as Work<C, unknown>);
}

/** "chat.sendMessage" is "chat-send-message" in reports. */
const originOf = (channel: string) => channel.replace('.', '-').replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

type Run<Schema extends v.GenericSchema, S, A> = (request: v.InferOutput<Schema>, sender: S) => A;

/**
 * Hands on only what the schema makes of a payload. Any other is refused without running anything:
 * a text or failure is the answer, and an error rejects the page's call.
 */
export function checked<Schema extends v.GenericSchema, S, A>(
  schema: Schema,
  refusal: Error,
  run: Run<Schema, S, A>,
): (payload: unknown, sender: S) => A;
export function checked<Schema extends v.GenericSchema, S, A>(
  schema: Schema,
  refusal: string | BridgeFailure,
  run: Run<Schema, S, A>,
): (payload: unknown, sender: S) => A | BridgeFailure;
export function checked<Schema extends v.GenericSchema, S, A>(
  schema: Schema,
  refusal: string | BridgeFailure | Error,
  run: Run<Schema, S, A>,
) {
  return (payload: unknown, sender: S): A | BridgeFailure => {
    const { success, output } = v.safeParse(schema, payload, { abortEarly: true });
    if (success) return run(output, sender);
    if (refusal instanceof Error) throw refusal;
    return typeof refusal === 'string' ? failure('invalid', refusal) : refusal;
  };
}

/** Reports whatever the request throws, and answers it as "unavailable". */
export function guarded<Q, A>(origin: string, run: (request: Q, sender: PageDocument) => A | Promise<A>) {
  return async (request: Q, sender: PageDocument): Promise<A | BridgeFailure> => {
    try {
      return await run(request, sender);
    } catch (error) {
      return unavailable(error, origin);
    }
  };
}

export function unavailable(error: unknown, origin: string): BridgeFailure {
  captureMainException(error, { error_origin: origin });
  return failure('unavailable', describeError(error));
}

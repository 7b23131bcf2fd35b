import * as v from 'valibot';
import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { describeError } from '../../common/describe-error.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { captureMainException } from '../diagnostics/analytics.ts';

/**
 * The two layers around the handler of a request:
 *
 *     const LoadOlder = v.object({ chatId: decimalId, limit: optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE) });
 *
 *     requests.handle('timeline.loadOlder', checked(LoadOlder, 'invalid timeline load-older request',
 *       guarded('timeline-load-older', async ({ chatId, limit }) => { … })));
 */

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

import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { describeError } from '../../common/describe-error.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { captureMainException } from '../diagnostics/analytics.ts';
import { InvalidPayload } from './payload.ts';

/**
 * The two layers around the handler of a service request:
 *
 *     requests.handle('timeline.loadOlder', checked(toLoadOlderRequest, 'invalid timeline load-older request',
 *       guarded('timeline-load-older', async ({ chatId }) => { … })));
 */

/** Reads the payload first. One that can't be used is answered without running anything. */
export function checked<Q, S, A>(read: (payload: unknown) => Q, refusal: string | BridgeFailure, run: (request: Q, sender: S) => A) {
  return (payload: unknown, sender: S): A | BridgeFailure => {
    let request: Q;
    try {
      request = read(payload);
    } catch (error) {
      if (!(error instanceof InvalidPayload)) throw error;
      return typeof refusal === 'string' ? failure('invalid', refusal) : refusal;
    }
    return run(request, sender);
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

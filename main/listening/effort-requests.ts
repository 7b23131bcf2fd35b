import * as v from 'valibot';
import { failure } from '../../common/bridge-result.ts';
import type { EffortAnswer, EffortState } from '../../common/listening.ts';
import { ListeningEffortError, type ListeningEffortResponse, type ListeningEffortStateEvent } from '../../common/services/listening.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { answerRequest, checked, guarded } from '../bridge/answers.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import { optionalString, subscriptionId } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** Here alone, the space around the name of a stream doesn't count. */
const streamName = v.pipe(v.string(), v.trim(), subscriptionId);
const Subscribe = v.object({ subscriptionId: streamName });

const record = <const E extends Parameters<typeof v.object>[0]>(entries: E) =>
  v.pipe(
    v.unknown(),
    v.check((value) => !Array.isArray(value)),
    v.object(entries),
  );
const Fetch = v.nullish(record({ listeningId: optionalString }), {});
const Update = record({ listeningId: optionalString, level: optionalString, model: optionalString });

const {
  LISTENING_EFFORT_ERROR_UNSPECIFIED: UNSPECIFIED,
  LISTENING_EFFORT_ERROR_OK: OK,
  LISTENING_EFFORT_ERROR_INVALID_ARGUMENTS: INVALID_ARGUMENTS,
  LISTENING_EFFORT_ERROR_NOT_FOUND: NOT_FOUND,
  LISTENING_EFFORT_ERROR_SESSION_ENDED: SESSION_ENDED,
  LISTENING_EFFORT_ERROR_UNAUTHORIZED: UNAUTHORIZED,
  LISTENING_EFFORT_ERROR_INTERNAL: INTERNAL,
} = ListeningEffortError;

const REASONS: Readonly<Record<number, string>> = {
  [INVALID_ARGUMENTS]: 'invalid_arguments',
  [NOT_FOUND]: 'not_found',
  [SESSION_ENDED]: 'session_ended',
  [UNAUTHORIZED]: 'unauthorized',
  [INTERNAL]: 'internal',
};

/** A refusal tells what holds all the same, so that the page's control can return to it. */
function toActionResult({ error, message, effort }: ListeningEffortResponse): EffortAnswer {
  if (effort && (error === OK || error === UNSPECIFIED)) return { ok: true, effort };
  return { ...failure(REASONS[error] ?? 'unavailable', message), effort: effort ?? null };
}

const toEffortStateSnapshot = (event: ListeningEffortStateEvent): EffortState => ({ ...event, effort: event.effort ?? null });

/** Lets pages follow and change how much the assistant does while it listens. Disposing of it closes all streams. */
export function registerListeningEffortIpc(requests: RequestRegistry, { listening }: Pick<ZeluClient, 'listening'>) {
  const streams = new PageStreams<ListeningEffortStateEvent>('listening.onEffortEvent', 'listening-effort-subscribe', {
    toPush: (event) => ({ type: 'state', state: toEffortStateSnapshot(event) }),
    name: streamName,
  });
  answerRequest(requests, 'listening.subscribeEffort', Subscribe, 'invalid effort subscription', ({ subscriptionId }, page) =>
    streams.subscribe(page, subscriptionId, (callback) => listening.subscribeEffort({}, callback)),
  );
  requests.handle('listening.unsubscribeEffort', streams.unsubscribe);

  const fetch = checked(
    Fetch,
    failure('invalid_arguments', 'invalid effort fetch request'),
    guarded('listening-effort-fetch', async ({ listeningId = '' }) => toActionResult(await listening.fetchEffort({ listeningId }))),
  );
  const update = checked(
    Update,
    failure('invalid_arguments', 'invalid effort update request'),
    guarded('listening-effort-update', async ({ listeningId = '', level = '', model = '' }) =>
      toActionResult(await listening.updateEffort({ listeningId, level, model })),
    ),
  );
  // Where nothing is known of the effort, the answer says so.
  const complete = (answer: typeof fetch) => async (payload: unknown, page: PageDocument) => ({
    effort: null,
    ...(await answer(payload, page)),
  });
  requests.handle('listening.fetchEffort', complete(fetch));
  requests.handle('listening.updateEffort', complete(update));
  return streams;
}

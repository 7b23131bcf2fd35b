import * as v from 'valibot';
import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../../common/quick-capture.ts';
import type { TimelineBatch, TimelineCapture } from '../../common/services/timeline.ts';
import { answerRequest } from '../bridge/answers.ts';
import { PageStreams } from '../bridge/page-streams.ts';
import {
  decimalId,
  MAX_PAGE_SIZE,
  nonBlankString,
  nonEmptyString,
  nonNegativeIntegerArray,
  optionalBoundedNonNegativeInteger,
  optionalNumber,
  optionalString,
  subscriptionId,
} from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' requests for the timeline of a listening, each one call of the timeline service, and its streams. */

const ofChat = { chatId: decimalId };
const pageSize = optionalBoundedNonNegativeInteger(MAX_PAGE_SIZE);
/** The service counts whole milliseconds. */
const optionalMilliseconds = v.pipe(
  optionalNumber,
  v.transform((value) => (value === undefined ? undefined : Math.trunc(value))),
);

const Subscribe = v.object({ ...ofChat, subscriptionId, pageSize });
const CreateCapture = v.object({
  ...ofChat,
  captureType: nonEmptyString,
  text: optionalString,
  title: optionalString,
  resourceId: optionalString,
  highlightedAtMs: optionalBoundedNonNegativeInteger(Number.MAX_SAFE_INTEGER),
  rangeStartMs: optionalMilliseconds,
  rangeEndMs: optionalMilliseconds,
});
const UploadCapture = v.object({
  ...ofChat,
  captureType: v.picklist(['photo', 'video', 'file']),
  fileName: nonBlankString,
  content: v.pipe(
    v.instance(Uint8Array),
    v.check(({ length }) => length > 0 && length <= QUICK_CAPTURE_MAX_UPLOAD_BYTES),
  ),
});
const FetchCaptureList = v.object({ listeningId: decimalId, recapId: v.optional(nonEmptyString) });
const FetchRows = v.object({
  ...ofChat,
  objectType: optionalString,
  beforeSeq: pageSize,
  limit: pageSize,
  seqs: nonNegativeIntegerArray,
});

/** Requests name a listening by its chat. */
const listeningId = '';

interface CaptureAnswer {
  readonly error: string;
  readonly capture?: TimelineCapture | undefined;
}

function toResult({ error, capture }: CaptureAnswer): BridgeResult<{ capture: TimelineCapture }> {
  if (error) return failure('rejected', error);
  return capture ? { ok: true, capture } : failure('unavailable', 'no capture in response');
}

/** Answers how all streams of the pages are closed. */
export function registerTimelineIpc(requests: RequestRegistry, { timeline }: Pick<ZeluClient, 'timeline'>): Disposer {
  const streams = new PageStreams<TimelineBatch>('timeline.onEvent', 'timeline-subscribe');

  answerRequest(
    requests,
    'timeline.subscribe',
    Subscribe,
    'invalid timeline subscription',
    ({ subscriptionId, chatId, pageSize = 0 }, page) =>
      streams.subscribe(page, subscriptionId, (callback) => timeline.subscribeTimeline({ listeningId, chatId, pageSize }, callback)),
  );
  requests.handle('timeline.unsubscribe', streams.unsubscribe);
  answerRequest(requests, 'timeline.loadOlder', v.object(ofChat), 'invalid timeline load-older request', async ({ chatId }) => {
    await timeline.loadOlderTimelineItems({ listeningId, chatId });
    return { ok: true };
  });
  answerRequest(
    requests,
    'timeline.createCapture',
    CreateCapture,
    'invalid quick-capture request',
    async ({ text = '', title = '', resourceId = '', ...capture }) =>
      toResult(await timeline.createQuickCapture({ ...capture, listeningId, text, title, resourceId })),
  );
  answerRequest(requests, 'timeline.uploadCapture', UploadCapture, 'invalid quick-capture upload request', async (upload) =>
    toResult(await timeline.uploadQuickCapture({ ...upload, listeningId })),
  );
  answerRequest(requests, 'timeline.fetchCaptureList', FetchCaptureList, 'invalid quick-capture list request', async (request) => {
    const { error, items } = await timeline.fetchQuickCaptureList(request);
    return error ? failure('rejected', error) : { ok: true, items };
  });
  answerRequest(
    requests,
    'timeline.fetchRows',
    FetchRows,
    'invalid timeline fetch-rows request',
    async ({ objectType = '', beforeSeq = 0, limit = 0, ...query }) => {
      const { error, ...rows } = await timeline.fetchTimelineRows({ ...query, listeningId, objectType, beforeSeq, limit });
      return error ? failure('rejected', error) : { ok: true, ...rows };
    },
  );
  return () => streams.dispose();
}

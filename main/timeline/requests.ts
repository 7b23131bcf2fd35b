import * as v from 'valibot';
import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import type { Disposer } from '../../common/disposers.ts';
import { QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../../common/quick-capture.ts';
import type { TimelineBatch, TimelineCapture } from '../../common/services/timeline.ts';
import { checked, guarded } from '../bridge/answers.ts';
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

  requests.handle(
    'timeline.subscribe',
    checked(Subscribe, 'invalid timeline subscription', ({ subscriptionId, chatId, pageSize = 0 }, page) =>
      streams.subscribe(page, subscriptionId, (callback) => timeline.subscribeTimeline({ listeningId, chatId, pageSize }, callback)),
    ),
  );
  requests.handle('timeline.unsubscribe', streams.unsubscribe);
  requests.handle(
    'timeline.loadOlder',
    checked(
      v.object(ofChat),
      'invalid timeline load-older request',
      guarded('timeline-load-older', async ({ chatId }) => {
        await timeline.loadOlderTimelineItems({ listeningId, chatId });
        return { ok: true };
      }),
    ),
  );
  requests.handle(
    'timeline.createCapture',
    checked(
      CreateCapture,
      'invalid quick-capture request',
      guarded('timeline-create-capture', async ({ text = '', title = '', resourceId = '', ...capture }) =>
        toResult(await timeline.createQuickCapture({ ...capture, listeningId, text, title, resourceId })),
      ),
    ),
  );
  requests.handle(
    'timeline.uploadCapture',
    checked(
      UploadCapture,
      'invalid quick-capture upload request',
      guarded('timeline-upload-capture', async (upload) => toResult(await timeline.uploadQuickCapture({ ...upload, listeningId }))),
    ),
  );
  requests.handle(
    'timeline.fetchCaptureList',
    checked(
      FetchCaptureList,
      'invalid quick-capture list request',
      guarded('timeline-fetch-capture-list', async (request) => {
        const { error, items } = await timeline.fetchQuickCaptureList(request);
        return error ? failure('rejected', error) : { ok: true, items };
      }),
    ),
  );
  requests.handle(
    'timeline.fetchRows',
    checked(
      FetchRows,
      'invalid timeline fetch-rows request',
      guarded('timeline-fetch-rows', async ({ objectType = '', beforeSeq = 0, limit = 0, ...query }) => {
        const { error, ...rows } = await timeline.fetchTimelineRows({ ...query, listeningId, objectType, beforeSeq, limit });
        return error ? failure('rejected', error) : { ok: true, ...rows };
      }),
    ),
  );
  return () => streams.dispose();
}

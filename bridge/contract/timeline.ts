import type { BridgeResult, StreamPush } from '../../common/bridge-result.ts';
import type { TimelineBatch, TimelineCapture, TimelineItem } from '../../common/services/timeline.ts';
import type { Unsubscribe } from '../rows.ts';
import { push, request } from '../rows.ts';

interface NewCapture {
  chatId: string;
  /** "highlight" or "note". */
  captureType: string;
  text?: string;
  title?: string;
  /** A stored file that the capture refers to. */
  resourceId?: string;
  /** When the user asked for it, in milliseconds since 1970. */
  highlightedAtMs?: number;
  /** The part of the listening that it covers, in milliseconds since its start. */
  rangeStartMs?: number;
  rangeEndMs?: number;
}

interface CaptureUpload {
  chatId: string;
  captureType: 'photo' | 'video' | 'file';
  fileName: string;
  /** At most `QUICK_CAPTURE_MAX_UPLOAD_BYTES`. */
  content: Uint8Array;
}

interface RowQuery {
  chatId: string;
  objectType?: string;
  beforeSeq?: number;
  limit?: number;
  /** Names the rows, in place of all other filters. */
  seqs?: number[];
}

export const timeline = {
  timeline: {
    subscribe:
      request<(stream: { subscriptionId: string; chatId: string; pageSize?: number }) => BridgeResult<{ subscriptionId: string }>>(),
    unsubscribe: request<Unsubscribe>('subscriptionId'),
    onEvent: push<StreamPush<TimelineBatch>>(),
    /** The rows come on the streams of the listening. */
    loadOlder: request<(timeline: { chatId: string }) => BridgeResult>(),
    createCapture: request<(capture: NewCapture) => BridgeResult<{ capture: TimelineCapture }>>(),
    uploadCapture: request<(upload: CaptureUpload) => BridgeResult<{ capture: TimelineCapture }>>(),
    /** The newest first. */
    fetchCaptureList: request<(list: { listeningId: string; recapId?: string }) => BridgeResult<{ items: TimelineCapture[] }>>(),
    fetchRows: request<(query: RowQuery) => BridgeResult<{ items: TimelineItem[]; latestSeq: number; listeningId: string }>>(),
  },
};

import { toError } from '../../describe-error.ts';
import { isRecord } from '../answers.ts';
import { area, args, fields, type JsonRecord, member, optionalRequest, post, postForm, request } from '../area.ts';
import { consumeSse, isStaleStreamError, type ReadingOptions } from '../event-stream.ts';
import { type FileArgument, formOf } from '../forms.ts';
import type { RequestOptions } from '../http-client.ts';

/** A listening session by its chat, or one recap of it. */
export type ListeningTarget = number | { readonly listening_chat_id: number; readonly recap_id?: string | null };

function targetFields(target: ListeningTarget): object {
  if (typeof target === 'number') return { chat_id: target };
  return { chat_id: target.listening_chat_id, recap_id: target.recap_id || undefined };
}

export interface ListeningTranscript {
  readonly chat_id: number;
  readonly segments: readonly object[];
  readonly batch_start_ms: number;
  readonly batch_end_ms: number;
  readonly end_at: unknown;
  readonly backfill_complete?: boolean;
  readonly audio_format?: string;
  readonly audio?: FileArgument;
}

function transcriptForm({ chat_id, audio_format, audio, backfill_complete, ...batch }: ListeningTranscript): FormData {
  const { segments, batch_start_ms, batch_end_ms, end_at } = batch;
  const transcript = { segments, batch_start_ms, batch_end_ms, end_at, backfill_complete: backfill_complete === true || undefined };
  return formOf(
    ['chat_id', chat_id],
    ['transcript', JSON.stringify(transcript)],
    ['audio_format', audio_format || undefined],
    ['audio', audio, `listening_${chat_id}_${batch_start_ms}`],
  );
}

/** The server skips a chunk whose `seq` it has, so a batch can be sent again as it is. */
export interface ListeningUpload {
  readonly chat_id: number;
  readonly audio_format?: string;
  readonly route?: string;
  readonly chunks: readonly { readonly manifest: { readonly seq: number }; readonly blob: Blob; readonly filename?: string }[];
}

const uploadForm = ({ chat_id, audio_format, route, chunks }: ListeningUpload) =>
  formOf(
    ['chat_id', chat_id],
    ['audio_format', audio_format || undefined],
    ['route', route || undefined],
    ['manifest', JSON.stringify(chunks.map(({ manifest }) => manifest))],
    ...chunks.map((chunk) => ['files', chunk, `chunk-${chunk.manifest.seq}.wav`] as const),
  );

/** Names what the device still holds of a recording and will upload later. */
export interface PendingBackfill {
  readonly pending_backfill?: unknown;
}

/** One event of a running chat. */
export interface ChatEvent extends JsonRecord {
  readonly type: string;
}

export interface ChatStreamHandlers {
  readonly onEvent: (event: ChatEvent) => void;
  /** Gets "RUN_FINISHED", after `onEvent`. */
  readonly onFinish?: (event: ChatEvent) => void;
  /** Gets the failure that ends the stream. */
  readonly onError?: (error: Error) => void;
}

export interface ChatStreamOptions extends RequestOptions, ReadingOptions {
  /** Gets the text of each event before it is parsed. */
  readonly onRawEvent?: (data: string) => void;
}

const recapItems = member<readonly JsonRecord[]>('items', []);
const firstRecap = (data: unknown): JsonRecord | undefined => recapItems(data)[0];

const artifact = post(
  '/agent/chat-listening-artifact',
  args(2, (target: ListeningTarget, section: object = {}) => ({ ...targetFields(target), ...section })),
);

/** Chats, and the server's side of listening sessions, on the agent server. */
export class ChatApi extends area({
  list: post('/agent/chat-list', optionalRequest()),
  detail: post('/agent/chat-detail', request()),
  create: post('/agent/chat-create', request()),
  interrupt: post(
    '/agent/chat-interrupt',
    args(2, (chat_id: number, req_uniq_id?: string) => ({ chat_id, req_uniq_id: req_uniq_id || undefined })),
  ),
  activeListening: post(
    '/agent/chat-listening-active',
    args(1, (chat_id?: number | null) => ({ chat_id: chat_id ?? undefined })),
  ),
  controlListening: post('/agent/chat-listening-control', fields<[chatId: number, action: string]>('chat_id', 'action')),
  stopListening: post(
    '/agent/chat-listening-control',
    args(2, (chat_id: number, { pending_backfill }: PendingBackfill = {}) => ({
      chat_id,
      action: 'stop',
      pending_backfill: pending_backfill || undefined,
    })),
  ),
  listeningRecapBatch: post('/agent/chat-listening-recap', fields<[listeningChatIds: readonly number[]]>('listening_chat_ids')),
  listeningRecapRefs: post('/agent/chat-listening-recap', fields<[recapRefs: readonly object[]]>('recap_refs')),
  listeningRecapRef: post(
    '/agent/chat-listening-recap',
    args(1, (ref: object) => ({ recap_refs: [ref] })),
    firstRecap,
  ),
  listeningRecap: post(
    '/agent/chat-listening-recap',
    args(1, (id: number) => ({ listening_chat_ids: [id] })),
    firstRecap,
  ),
  listeningRecapViewed: post('/agent/chat-listening-recap-viewed', request()),
  listeningTranscript: postForm('/agent/chat-listening-transcript', args(1, transcriptForm)),
  listeningUploadChunks: postForm('/agent/chat-listening-upload', args(1, uploadForm)),
  recordingRecap: post('/agent/recording-recap', fields<[resourceIdStr: string]>('resource_id_str')),
  listeningArtifact: artifact,
  listeningArtifactSelection: artifact,
  listeningFishbone: post('/agent/chat-listening-fishbone-diagram', args(1, targetFields)),
  listeningLivePoints: post('/agent/chat-listening-live-points', fields<[chatId: number]>('chat_id')),
  assignListeningSpeaker: post('/agent/people-card-assign', request()),
  unassignListeningSpeaker: post('/agent/people-card-unassign', request()),
  cardAction: post('/agent/card-form', request({ form: {} })),
}) {
  listeningRecapRetry(request: object, options?: RequestOptions): Promise<JsonRecord>;
  listeningRecapRetry(listeningChatId: number, recapId?: string | null, options?: RequestOptions): Promise<JsonRecord>;
  listeningRecapRetry(target: object | number, second?: string | RequestOptions | null, third?: RequestOptions): Promise<JsonRecord> {
    const path = '/agent/chat-listening-recap-retry';
    if (typeof target === 'object') return this.http.post(path, target, second as RequestOptions | undefined);
    return this.http.post(path, { chat_id: target, recap_id: typeof second === 'string' ? second : undefined }, third);
  }

  close(chatId: number, options?: RequestOptions): Promise<JsonRecord>;
  close(chatId: number, request: PendingBackfill | undefined, options?: RequestOptions): Promise<JsonRecord>;
  close(chatId: number, second?: PendingBackfill | RequestOptions, third?: RequestOptions): Promise<JsonRecord> {
    const hasRequest = third !== undefined || (isRecord(second) && 'pending_backfill' in second);
    const [request, options] = hasRequest ? [second as PendingBackfill | undefined, third] : [undefined, second as RequestOptions];
    return this.http.post('/agent/chat-close', { chat_id: chatId, pending_backfill: request?.pending_backfill || undefined }, options);
  }

  /** Runs a chat and hands on its events, until the stream ends. */
  async stream(request: object, { onEvent, onFinish, onError }: ChatStreamHandlers, options: ChatStreamOptions = {}): Promise<void> {
    let isFinished = false;
    try {
      const response = await this.http.stream('/agent-s/chat', request, options);
      await consumeSse(
        response,
        ({ data }) => {
          options.onRawEvent?.(data);
          const event = JSON.parse(data) as ChatEvent;
          onEvent(event);
          if (event.type !== 'RUN_FINISHED') return;
          isFinished = true;
          onFinish?.(event);
        },
        options,
      );
    } catch (failure) {
      // Some connections stay open in silence when all has been said.
      if (isFinished && isStaleStreamError(failure)) return;
      const error = toError(failure);
      onError?.(error);
      throw error;
    }
  }
}

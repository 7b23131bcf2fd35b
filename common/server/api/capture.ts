import { answer, area, fields, post, request } from '../area.ts';

/** What the user has added to a listening. */
export interface CaptureRecord {
  readonly capture_id: string;
  /** "note", "highlight", "photo", "video", "file" or "recording". */
  readonly capture_type: string;
  /** The beginning of a note that was given none. */
  readonly title: string;
  /** Of a note. */
  readonly text: string;
  readonly summary: string;
  /** "processing" until its summary is there. */
  readonly status: string;
  /** In seconds, like the next one. */
  readonly created_at: number;
  readonly updated_at: number;
  /** The stored file, or empty. */
  readonly resource_id_str: string;
  readonly chat_id_str: string;
}

/** What users have captured, on the agent server. */
export class CaptureApi extends area({
  create: post('/agent/capture-create', request()),
  list: post('/agent/capture-list', fields<[chatId: number]>('chat_id')),
  detail: post('/agent/capture-detail', fields<[captureId: string | number]>('capture_id'), answer<CaptureRecord>),
}) {}

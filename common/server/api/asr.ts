import { area, args, fields, get, optionalRequest, post, postForm, request } from '../area.ts';
import { type FileArgument, formOf } from '../forms.ts';
import type { Query } from '../url.ts';

export interface TranscribeRequest {
  readonly file: FileArgument;
  readonly filename?: string;
  readonly audio_format?: string;
}

const audioForm = ({ file, filename, audio_format }: TranscribeRequest) =>
  formOf(['file', file, filename || 'audio'], ['audio_format', audio_format || undefined]);

const byTask = fields<[taskId: string]>('task_id');
const byMinutes = fields<[minutesId: string]>('minutes_id');

/** Speech recognition. One chunk at a time is the agent server's work, everything else the API server's. */
export class AsrApi extends area({
  agentTranscribe: postForm('/agent/asr-transcribe', args(1, audioForm)),
  recognize: post('/asr/recognize', request()),
  sonioxTemporaryKey: post('/asr/soniox', optionalRequest()),
  summary: post('/asr/summary', request()),
  summaryTask: get('/asr/summary_tasks', byTask),
  createMeetingMinutes: post('/asr/meeting_minutes', request()),
  meetingMinutes: get('/asr/meeting_minutes', byMinutes),
  listMeetingMinutes: get('/asr/meeting_minutes_list', optionalRequest()),
  retryMeetingMinutes: post('/asr/meeting_minutes_retry', request()),
  deleteMeetingMinutes: post('/asr/meeting_minutes_delete', byMinutes),
  task: get('/asr/tasks', byTask),
  listTasks: get('/asr/tasks_list', optionalRequest()),
}) {
  /** The address of a WebSocket. */
  recognizeStreamUrl(request: Query): string {
    return this.http.urlWithQuery('/asr/recognize_stream', request).replace(/^http/, 'ws');
  }

  /** The address of a stream that takes raw audio and answers lines of JSON. */
  sonioxStreamUrl(request: Query = {}): string {
    return this.http.urlWithQuery('/asr/soniox_stream', request);
  }
}

import type { HttpClient, RequestOptions } from '../http-client.ts';

export interface TranscribeRequest {
  readonly file: Blob | { readonly blob: Blob; readonly filename?: string };
  readonly filename?: string;
  readonly audio_format?: string;
}

/** Speech recognition. One chunk at a time is the agent server's work, everything else the API server's. */
export class AsrApi {
  readonly http: HttpClient;

  constructor(http: HttpClient) {
    this.http = http;
  }

  agentTranscribe<T>({ file, filename, audio_format }: TranscribeRequest, options?: RequestOptions): Promise<T> {
    const { blob, filename: own } = 'blob' in file ? file : { blob: file, filename: undefined };
    const form = new FormData();
    form.set('file', blob, own || filename || 'audio');
    if (audio_format) form.set('audio_format', audio_format);
    return this.http.postMultipart('/agent/asr-transcribe', form, options);
  }

  recognize<T>(request: object, options?: RequestOptions): Promise<T> {
    return this.http.post('/asr/recognize', request, options);
  }
}

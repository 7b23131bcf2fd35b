import type { HttpClient, RequestOptions } from '../http-client.ts';

export interface PushRegistration {
  readonly device_id: string;
  readonly platform: 'macos';
  readonly token: string;
  readonly app_version: string;
}

/** Where the agent server sends the notifications of an account. */
export class PushApi {
  readonly http: HttpClient;

  constructor(http: HttpClient) {
    this.http = http;
  }

  register(registration: PushRegistration, options?: RequestOptions): Promise<void> {
    return this.http.post('/agent/push-register', registration, options);
  }
}

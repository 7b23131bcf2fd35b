import { answer, area, fields, optionalRequest, post, request } from '../area.ts';

export interface PushRegistration {
  readonly device_id: string;
  readonly platform: 'macos';
  readonly token: string;
  readonly app_version: string;
}

/** Where the agent server sends the notifications of an account. */
export class PushApi extends area({
  register: post('/agent/push-register', request<PushRegistration>(), answer<void>),
  unregister: post('/agent/push-unregister', fields<[deviceId: string]>('device_id')),
  test: post('/agent/push-test', optionalRequest()),
}) {}

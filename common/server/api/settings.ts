import { answer, area, get, nothing, post, request } from '../area.ts';

/** How the user wants to be spoken to, in their own words. */
export interface ToneSetting {
  readonly tone_instruction?: string;
}

/** How the assistant writes, on the agent server. */
export class SettingsApi extends area({
  tone: get('/agent/tone', nothing, answer<ToneSetting>),
  updateTone: post('/agent/tone', request<ToneSetting>(), answer<ToneSetting>),
  /** For older callers: the servers keep themselves in step, and each setting is written through its own operation. */
  sync: post('/agent/settings-sync', request()),
}) {}

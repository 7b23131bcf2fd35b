import { area, get, nothing, post, request } from '../area.ts';

/** How the assistant writes, on the agent server. */
export class SettingsApi extends area({
  tone: get('/agent/tone', nothing),
  updateTone: post('/agent/tone', request()),
  /** For older callers: the servers keep themselves in step, and each setting is written through its own operation. */
  sync: post('/agent/settings-sync', request()),
}) {}

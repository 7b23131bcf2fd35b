import { area, fields, type JsonRecord, member, nothing, post, request } from '../area.ts';

/** The user's routines, on the agent server. */
export class SidekickApi extends area({
  list: post('/agent/sidekick-list', nothing),
  detail: post('/agent/sidekick-detail', request()),
  updateStatus: post(
    '/agent/sidekick-update-status',
    fields<[id: string | number, status: string | number]>('id', 'status'),
    member<JsonRecord>('proactive'),
  ),
}) {}

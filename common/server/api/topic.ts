import { area, optionalRequest, post, request } from '../area.ts';

/** What the user's work is about, on the agent server. */
export class TopicApi extends area({
  list: post(
    '/agent/topic-list',
    optionalRequest({ status: 'active', query: '', sort: 'last_active_desc', include_counts: true, limit: 30 }),
  ),
  detail: post('/agent/topic-detail', request({ tab: 'summary' })),
  cardDetail: post('/agent/topic-card-detail', request()),
  rename: post('/agent/topic-rename', request()),
  delete: post('/agent/topic-delete', request()),
  archive: post('/agent/topic-archive', request()),
  restore: post('/agent/topic-restore', request()),
  merge: post('/agent/topic-merge', request()),
}) {}

import { area, args, optionalRequest, post, request } from '../area.ts';

/** What the assistant remembers: files, days, people, skills and the user, on the agent server. */
export class MemoryApi extends area({
  home: post('/agent/memory-home', optionalRequest()),
  search: post('/agent/memory-search', request({ scopes: ['all'], sort: 'relevance_desc' })),
  chronicleDays: post('/agent/memory-chronicle-days', optionalRequest({ filters: ['all'] })),
  chronicle: post('/agent/memory-chronicle', optionalRequest({ filters: ['all'], sort: 'occurred_at_desc' })),
  fileList: post('/agent/memory-file-list', optionalRequest({ tab: 'recent', query: '', sort: 'updated_at_desc', limit: 50 })),
  fileDetail: post('/agent/memory-file-detail', request()),
  fileDelete: post(
    '/agent/memory-file-delete',
    args(2, (file_id: string, client_context?: unknown) => ({ file_id, client_context })),
  ),
  artifactVersions: post(
    '/agent/memory-artifact-versions',
    args(2, (artifact_id: string, request: object = {}) => ({ artifact_id, ...request })),
  ),
  aboutYou: post('/agent/memory-about-you', optionalRequest()),
  aboutYouFeedback: post('/agent/memory-about-you-feedback', request()),
  aboutYouDetail: post(
    '/agent/memory-about-you-detail',
    args(1, (profile: string | object) => (typeof profile === 'string' ? { profile_id: profile } : profile)),
  ),
  aboutYouWhy: post(
    '/agent/memory-about-you-why',
    args(1, (profile_id: string) => ({ profile_id })),
  ),
  peopleList: post('/agent/memory-people-list', optionalRequest({ query: '', include_candidate: true, limit: 50 })),
  speakerTargetsSearch: post('/agent/memory-speaker-targets-search', request({ limit: 20 })),
  personDetail: post(
    '/agent/memory-person-detail',
    args(2, (person_id: string, include?: unknown) => ({ person_id, include })),
  ),
  personRelated: post('/agent/memory-person-related', request()),
  personConfirm: post('/agent/memory-person-confirm', request()),
  personReject: post('/agent/memory-person-reject', request()),
  personUpdateName: post('/agent/memory-person-update-name', request()),
  personMerge: post('/agent/memory-person-merge', request()),
  personDelete: post('/agent/memory-person-delete', request()),
  skillsList: post('/agent/memory-skills-list', optionalRequest()),
  skillDetail: post(
    '/agent/memory-skills-detail',
    args(1, (skill_id: string) => ({ skill_id })),
  ),
  skillAction: post('/agent/memory-skills-action', request()),
  skillCandidates: post('/agent/memory-skill-candidates-list', optionalRequest()),
  skillCandidateAction: post('/agent/memory-skill-candidates-action', request()),
  objectDetail: post('/agent/memory-object-detail', request()),
  sourcePreview: post('/agent/memory-source-preview', request()),
  promotionRun: post('/agent/memory-promotion-run', optionalRequest()),
  promotionEvents: post('/agent/memory-promotion-events', optionalRequest()),
  promotionReset: post('/agent/memory-promotion-reset', request()),
}) {}

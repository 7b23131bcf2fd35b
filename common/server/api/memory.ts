import { area, args, fields, optionalRequest, post, request } from '../area.ts';
import { ABOUT_YOU_EDIT_PATH, ABOUT_YOU_PATH, type MemoryDocumentEdit } from './memory-document.ts';
import {
  PEOPLE_DELETE_PATH,
  PEOPLE_LIST_PATH,
  PEOPLE_MERGE_PATH,
  PERSON_CONFIRM_PATH,
  PERSON_REJECT_PATH,
  PERSON_RENAME_PATH,
} from './people.ts';

/** What the assistant remembers: files, days, people, skills and the user, on the agent server. */
export class MemoryApi extends area({
  home: post('/agent/memory-home', optionalRequest()),
  search: post('/agent/memory-search', request({ scopes: ['all'], sort: 'relevance_desc' })),
  chronicleDays: post('/agent/memory-chronicle-days', optionalRequest({ filters: ['all'] })),
  chronicle: post('/agent/memory-chronicle', optionalRequest({ filters: ['all'], sort: 'occurred_at_desc' })),
  fileList: post('/agent/memory-file-list', optionalRequest({ tab: 'recent', query: '', sort: 'updated_at_desc', limit: 50 })),
  fileDetail: post('/agent/memory-file-detail', request()),
  fileDelete: post('/agent/memory-file-delete', fields<[fileId: string, clientContext?: unknown]>('file_id', 'client_context')),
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
  aboutYouWhy: post('/agent/memory-about-you-why', fields<[profileId: string]>('profile_id')),
  aboutYouDocument: post(ABOUT_YOU_PATH, optionalRequest()),
  aboutYouDocumentEdit: post(ABOUT_YOU_EDIT_PATH, request<MemoryDocumentEdit>()),
  peopleList: post(PEOPLE_LIST_PATH, optionalRequest({ query: '', include_candidate: true, limit: 50 })),
  speakerTargetsSearch: post('/agent/memory-speaker-targets-search', request({ limit: 20 })),
  personDetail: post('/agent/memory-person-detail', fields<[personId: string, include?: unknown]>('person_id', 'include')),
  personRelated: post('/agent/memory-person-related', request()),
  personConfirm: post(PERSON_CONFIRM_PATH, request()),
  personReject: post(PERSON_REJECT_PATH, request()),
  personUpdateName: post(PERSON_RENAME_PATH, request()),
  personMerge: post(PEOPLE_MERGE_PATH, request()),
  personDelete: post(PEOPLE_DELETE_PATH, request()),
  skillsList: post('/agent/memory-skills-list', optionalRequest()),
  skillDetail: post('/agent/memory-skills-detail', fields<[skillId: string]>('skill_id')),
  skillAction: post('/agent/memory-skills-action', request()),
  skillCandidates: post('/agent/memory-skill-candidates-list', optionalRequest()),
  skillCandidateAction: post('/agent/memory-skill-candidates-action', request()),
  objectDetail: post('/agent/memory-object-detail', request()),
  sourcePreview: post('/agent/memory-source-preview', request()),
  promotionRun: post('/agent/memory-promotion-run', optionalRequest()),
  promotionEvents: post('/agent/memory-promotion-events', optionalRequest()),
  promotionReset: post('/agent/memory-promotion-reset', request()),
}) {}

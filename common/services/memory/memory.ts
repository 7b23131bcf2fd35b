import { enumeration, type Message, message, optional, plain } from '../../messages.ts';
import { call, service } from '../../service.ts';
import {
  MemoryDataMemoryChronicle,
  MemoryDataMemoryChronicleDays,
  MemoryDataMemoryChronicleDaysRequest,
  MemoryDataMemoryChronicleRequest,
  MemoryDataSpeakerTargetSearch,
  MemoryDataSpeakerTargetSearchRequest,
} from './chronicle.ts';
import {
  MemoryDataFileDetailRequest,
  MemoryDataMemoryArtifactVersions,
  MemoryDataMemoryArtifactVersionsRequest,
  MemoryDataMemoryFileDelete,
  MemoryDataMemoryFileDeleteRequest,
  MemoryDataMemoryFileDetail,
  MemoryDataMemoryFileList,
  MemoryDataMemoryFileListRequest,
} from './files.ts';
import { MemoryDataMemoryHome, MemoryDataMemoryHomeRequest } from './home.ts';
import {
  MemoryDataMemorySkillsAction,
  MemoryDataMemorySkillsActionRequest,
  MemoryDataMemorySkillsDetail,
  MemoryDataMemorySkillsDetailRequest,
  MemoryDataMemorySkillsList,
  MemoryDataMemorySkillsListRequest,
} from './skills.ts';
import {
  MemoryDataTopicDeleteRequest,
  MemoryDataTopicDetail,
  MemoryDataTopicDetailRequest,
  MemoryDataTopicList,
  MemoryDataTopicListRequest,
  MemoryDataTopicMergeRequest,
  MemoryDataTopicRenameRequest,
} from './topics.ts';

export * from './chronicle.ts';
export * from './files.ts';
export * from './home.ts';
export * from './skills.ts';
export * from './topic-summary.ts';
export * from './topics.ts';

/** What the assistant remembers. The pages ask for files here, and the agent server for all else. */

/** Where an answer may come from. */
export const MemoryReadPolicy = enumeration({ MEMORY_READ_POLICY_NETWORK: 0, MEMORY_READ_POLICY_CACHE_ONLY: 1 });

/** How a request ended. An answer that says nothing is no success. */
export const MemoryError = enumeration({
  MEMORY_ERROR_UNSPECIFIED: 0,
  MEMORY_ERROR_OK: 1,
  MEMORY_ERROR_REJECTED: 2,
  MEMORY_ERROR_UNAVAILABLE: 3,
  MEMORY_ERROR_SIGNED_OUT: 4,
  MEMORY_ERROR_INVALID_INPUT: 5,
});

// Each method has a request and a response of its own, which are named after it and alike in all else.

const read = <T>(name: string, data: Message<T>) =>
  message(`${name}Request`, { arguments: optional(1, data), policy: plain(2, MemoryReadPolicy) });
const ask = <T>(name: string, data: Message<T>) => message(`${name}Request`, { arguments: optional(1, data) });
const answer = <T>(name: string, data: Message<T>) => message(`${name}Response`, { error: plain(1, MemoryError), data: optional(2, data) });
const outcome = (name: string) => message(`${name}Response`, { error: plain(1, MemoryError) });

export const FetchMemoryHomeRequest = read('FetchMemoryHome', MemoryDataMemoryHomeRequest);
export const FetchMemoryHomeResponse = answer('FetchMemoryHome', MemoryDataMemoryHome);
export const FetchMemoryFilesRequest = read('FetchMemoryFiles', MemoryDataMemoryFileListRequest);
export const FetchMemoryFilesResponse = answer('FetchMemoryFiles', MemoryDataMemoryFileList);
export const DeleteMemoryFileRequest = ask('DeleteMemoryFile', MemoryDataMemoryFileDeleteRequest);
export const DeleteMemoryFileResponse = answer('DeleteMemoryFile', MemoryDataMemoryFileDelete);
export const FetchMemoryTopicsRequest = read('FetchMemoryTopics', MemoryDataTopicListRequest);
export const FetchMemoryTopicsResponse = answer('FetchMemoryTopics', MemoryDataTopicList);
export const FetchMemoryTopicDetailRequest = read('FetchMemoryTopicDetail', MemoryDataTopicDetailRequest);
export const FetchMemoryTopicDetailResponse = answer('FetchMemoryTopicDetail', MemoryDataTopicDetail);
export const FetchMemorySkillsRequest = read('FetchMemorySkills', MemoryDataMemorySkillsListRequest);
export const FetchMemorySkillsResponse = answer('FetchMemorySkills', MemoryDataMemorySkillsList);
export const FetchMemorySkillDetailRequest = ask('FetchMemorySkillDetail', MemoryDataMemorySkillsDetailRequest);
export const FetchMemorySkillDetailResponse = answer('FetchMemorySkillDetail', MemoryDataMemorySkillsDetail);
export const PerformMemorySkillActionRequest = ask('PerformMemorySkillAction', MemoryDataMemorySkillsActionRequest);
export const PerformMemorySkillActionResponse = answer('PerformMemorySkillAction', MemoryDataMemorySkillsAction);
export const FetchMemoryChronicleDaysRequest = read('FetchMemoryChronicleDays', MemoryDataMemoryChronicleDaysRequest);
export const FetchMemoryChronicleDaysResponse = answer('FetchMemoryChronicleDays', MemoryDataMemoryChronicleDays);
export const FetchMemoryChronicleRequest = read('FetchMemoryChronicle', MemoryDataMemoryChronicleRequest);
export const FetchMemoryChronicleResponse = answer('FetchMemoryChronicle', MemoryDataMemoryChronicle);
export const SearchMemorySpeakerTargetsRequest = ask('SearchMemorySpeakerTargets', MemoryDataSpeakerTargetSearchRequest);
export const SearchMemorySpeakerTargetsResponse = answer('SearchMemorySpeakerTargets', MemoryDataSpeakerTargetSearch);
export const DeleteMemoryTopicRequest = ask('DeleteMemoryTopic', MemoryDataTopicDeleteRequest);
export const DeleteMemoryTopicResponse = outcome('DeleteMemoryTopic');
export const MergeMemoryTopicsRequest = ask('MergeMemoryTopics', MemoryDataTopicMergeRequest);
export const MergeMemoryTopicsResponse = outcome('MergeMemoryTopics');
export const RenameMemoryTopicRequest = ask('RenameMemoryTopic', MemoryDataTopicRenameRequest);
export const RenameMemoryTopicResponse = outcome('RenameMemoryTopic');
export const FetchMemoryFileDetailRequest = read('FetchMemoryFileDetail', MemoryDataFileDetailRequest);
export const FetchMemoryFileDetailResponse = answer('FetchMemoryFileDetail', MemoryDataMemoryFileDetail);
export const FetchMemoryArtifactVersionsRequest = read('FetchMemoryArtifactVersions', MemoryDataMemoryArtifactVersionsRequest);
export const FetchMemoryArtifactVersionsResponse = answer('FetchMemoryArtifactVersions', MemoryDataMemoryArtifactVersions);

export const Memory = service(19, 'Memory', {
  fetchMemoryHome: call(1, FetchMemoryHomeRequest, FetchMemoryHomeResponse),
  fetchMemoryFiles: call(2, FetchMemoryFilesRequest, FetchMemoryFilesResponse),
  deleteMemoryFile: call(3, DeleteMemoryFileRequest, DeleteMemoryFileResponse),
  fetchMemoryTopics: call(4, FetchMemoryTopicsRequest, FetchMemoryTopicsResponse),
  fetchMemoryTopicDetail: call(5, FetchMemoryTopicDetailRequest, FetchMemoryTopicDetailResponse),
  fetchMemorySkills: call(6, FetchMemorySkillsRequest, FetchMemorySkillsResponse),
  fetchMemorySkillDetail: call(7, FetchMemorySkillDetailRequest, FetchMemorySkillDetailResponse),
  performMemorySkillAction: call(8, PerformMemorySkillActionRequest, PerformMemorySkillActionResponse),
  fetchMemoryChronicleDays: call(9, FetchMemoryChronicleDaysRequest, FetchMemoryChronicleDaysResponse),
  fetchMemoryChronicle: call(10, FetchMemoryChronicleRequest, FetchMemoryChronicleResponse),
  searchMemorySpeakerTargets: call(11, SearchMemorySpeakerTargetsRequest, SearchMemorySpeakerTargetsResponse),
  deleteMemoryTopic: call(12, DeleteMemoryTopicRequest, DeleteMemoryTopicResponse),
  mergeMemoryTopics: call(13, MergeMemoryTopicsRequest, MergeMemoryTopicsResponse),
  renameMemoryTopic: call(14, RenameMemoryTopicRequest, RenameMemoryTopicResponse),
  fetchMemoryFileDetail: call(15, FetchMemoryFileDetailRequest, FetchMemoryFileDetailResponse),
  fetchMemoryArtifactVersions: call(16, FetchMemoryArtifactVersionsRequest, FetchMemoryArtifactVersionsResponse),
});

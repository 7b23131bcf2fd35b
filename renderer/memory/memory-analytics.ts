import { asRecord, asWord, listOf, textOf } from '../../common/loose-values.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import type { FileListItem } from '../files/file-list.ts';
import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';
import type { MemoryPageTarget, MemorySection } from '../workspace/navigation/targets.ts';

/** What the pages of the memory report of their use. */

/** How many memories there are in a part of the memory. */
export function memoryDirectoryCount(home: unknown, key: string): number {
  const { memory_count, directories } = asRecord(home) ?? {};
  const directory = listOf(directories).find((each) => asRecord(each)?.key === key);
  const counts = [asRecord(asRecord(memory_count)?.breakdown)?.[key], asRecord(directory)?.count];
  return counts.find((count): count is number => Number.isFinite(count)) ?? 0;
}

/** The parts that the overview opens, and by which key the service counts what is in them. */
const DIRECTORIES: Readonly<Partial<Record<MemorySection, { readonly directory: string; readonly countKey?: string }>>> = {
  topics: { directory: 'topics', countKey: 'topics' },
  files: { directory: 'files', countKey: 'files' },
  skills: { directory: 'skills', countKey: 'skills' },
  people: { directory: 'people', countKey: 'people' },
  recaps: { directory: 'listening_recaps' },
  about: { directory: 'about_you' },
};

export function trackMemoryDirectoryOpened(target: MemoryPageTarget, home: unknown): void {
  const opened = typeof target === 'string' ? DIRECTORIES[target] : undefined;
  if (!opened) return;
  const { directory, countKey } = opened;
  const item_count = countKey ? memoryDirectoryCount(home, countKey) : 0;
  trackEvent(ANALYTICS_EVENTS.MEMORY_DIRECTORY_OPENED, { directory, source: 'memory_home', item_count });
}

export function trackMemoryTopicOpened(topicId: string, row: { readonly badge?: string } | undefined): void {
  const is_new = Boolean(row?.badge);
  trackEvent(ANALYTICS_EVENTS.MEMORY_TOPIC_OPENED, { topic_id: topicId, source: 'topic_list', is_new, has_anchor: false });
}

export function trackMemoryTopicSourceOpened(topicId: string, type: 'task' | 'file'): void {
  const source = type === 'task' ? 'tasks_tab' : 'files_tab';
  trackEvent(ANALYTICS_EVENTS.MEMORY_TOPIC_SOURCE_OPENED, { topic_id: topicId, source, target_type: type });
}

interface TopicEdit {
  readonly topicId: string;
  readonly action: 'rename' | 'delete';
  /** The topic was open. */
  readonly fromDetail: boolean;
}

export function trackMemoryTopicEdited({ topicId, action, fromDetail }: TopicEdit): void {
  const source = fromDetail ? 'topic_detail' : 'topic_list';
  trackEvent(ANALYTICS_EVENTS.MEMORY_TOPIC_EDITED, { topic_id: topicId, action, source, selected_count: 1 });
}

const analyticsPreviewMode = (kind: FilePreviewKind) => (kind === 'image' ? 'image_native' : kind === 'html' ? 'webview' : undefined);

type OpenedFile = Pick<FileListItem, 'id' | 'previewKind'>;

const fileProperties = ({ id, previewKind }: OpenedFile) => ({ file_id: id, file_type: previewKind });

export function trackMemoryFileOpened(file: FileListItem): void {
  const preview_mode = analyticsPreviewMode(file.previewKind);
  trackEvent(ANALYTICS_EVENTS.MEMORY_FILE_OPENED, { ...fileProperties(file), preview_mode, source: 'file_list' });
}

export function trackMemoryFileDeleted(file: OpenedFile, outcome: 'success' | 'error'): void {
  trackEvent(ANALYTICS_EVENTS.MEMORY_FILE_DELETED, { ...fileProperties(file), outcome });
}

export function trackMemoryFileEditRequested(file: OpenedFile, action: 'edit_started' | 'edits_saved'): void {
  trackEvent(ANALYTICS_EVENTS.MEMORY_FILE_EDIT_REQUESTED, { ...fileProperties(file), action });
}

export function trackMemorySkillOpened(skillId: string, list: unknown): void {
  const card = listOf(asRecord(list)?.items)
    .map(asRecord)
    .find((item) => textOf(item?.skill_id) === skillId);
  const known = {
    skill_source: textOf(card?.skill_source) || undefined,
    maturity: textOf(card?.maturity) || undefined,
    activation_status: asWord(card?.activation_status, ['active', 'paused', 'disabled']),
  };
  trackEvent(ANALYTICS_EVENTS.MEMORY_SKILL_OPENED, { skill_id: skillId, ...known, source: 'memory_skills' });
}

export function trackMemorySkillUsed(skillId: string): void {
  trackEvent(ANALYTICS_EVENTS.MEMORY_SKILL_USED, { skill_id: skillId, action: 'use', source: 'skill_detail' });
}

export function trackAboutYouSectionToggled({ sectionKey, expanded }: { readonly sectionKey: string; readonly expanded: boolean }): void {
  trackEvent(ANALYTICS_EVENTS.MEMORY_ABOUT_YOU_SECTION_TOGGLED, { section_key: sectionKey, expanded });
}

import type { ListedFile } from '../../memory-files.ts';
import { area, optionalRequest, post, request } from '../area.ts';

/** A topic as lists have it. All times are in seconds. */
export interface TopicCard {
  readonly topic_id: string;
  readonly title: string;
  /** The newest that was said or written of it. */
  readonly summary: string;
  readonly status: 'active';
  /** It has grown since the user opened it. */
  readonly is_new: boolean;
  readonly last_active_at: number;
  readonly source_count: number;
  readonly task_count: number;
  readonly file_count: number;
  /** Files that Zelu has made. */
  readonly artifact_count: number;
}

export type TopicTab = 'summary' | 'task' | 'files';

/** Something that the user said or wrote of a topic. */
export interface TopicMoment {
  readonly id: string;
  readonly moment_id: string;
  /** That of the meeting, chat, file or task. */
  readonly title: string;
  /** Markdown: a quote, and in a paragraph of its own a link to where it is from. */
  readonly summary: string;
  readonly occurred_at: number;
  /** Where it was written. Chats have no links, but for those of meetings. */
  readonly chat?: { readonly chat_id: number; readonly chat_type: string };
}

export interface TopicTask {
  readonly id: string;
  readonly task_id: string;
  readonly title: string;
  readonly status: string;
  readonly updated_at: number;
}

/** As lists of files have it, with the time at which it came. */
export interface TopicFile extends ListedFile {
  readonly id: string;
  readonly occurred_at: number;
}

/** Null after the last page. */
export interface TopicSection<T> {
  readonly items: readonly T[];
  readonly next_cursor: string | null;
}

/** The page of a topic, with the content of one tab. */
export interface TopicDetail {
  readonly header: TopicCard;
  readonly tabs: readonly { readonly key: TopicTab; readonly count?: number }[];
  readonly summary?: {
    /** Markdown, a line for each point. */
    readonly recent_update: { readonly title: string; readonly summary: string; readonly updated_at: number };
    /** What was asked in its meetings, and not answered. */
    readonly open_questions: readonly string[];
    readonly progress_recap: TopicSection<TopicMoment>;
  };
  readonly tasks?: TopicSection<TopicTask>;
  readonly files?: TopicSection<TopicFile>;
}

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

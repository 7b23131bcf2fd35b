import { recordOf, textOf } from '../../../common/loose-values.ts';
import type { MessageRefer } from '../../workspace/chat-records.ts';
import {
  listeningRecapTarget,
  type WorkspaceEntityKind,
  type WorkspaceOpenTarget,
  workspaceEntityTarget,
} from '../../workspace/navigation/targets.ts';
import { CHAT_EDIT_QUICK_ACTION_ANNOTATE, CHAT_EDIT_QUICK_ACTION_INSTRUCT } from '../composer/annotations.ts';

/** What a message of the user is about, and which page shows it. */

export type SentReferenceType =
  | 'annotation'
  | 'text'
  | 'task'
  | 'todo'
  | 'skill'
  | 'daily_brief'
  | 'insight'
  | 'file'
  | 'about_you'
  | 'chronicle'
  | 'listening'
  | 'sidekick'
  | 'topic';

export interface SentReference {
  readonly type: SentReferenceType;
  readonly quotedText: string;
  /** How many passages were marked. */
  readonly count?: number;
}

const inOneLine = (text: string) => text.replace(/\s+/g, ' ');
const firstId = (ids: readonly string[] | undefined): string => ids?.find((id) => id.trim())?.trim() ?? '';

/** The passages of a document that the message is about; none where it isn't about any. */
export function annotatedPassages({ editor }: MessageRefer): readonly string[] | undefined {
  const { annotations, text } = recordOf(editor?.selection);
  switch (editor?.quick_action) {
    case CHAT_EDIT_QUICK_ACTION_ANNOTATE:
      return (Array.isArray(annotations) ? annotations : []).map((each) => textOf(recordOf(each).text)).filter(Boolean);
    case CHAT_EDIT_QUICK_ACTION_INSTRUCT:
      return [textOf(text)].filter(Boolean);
    default:
      return undefined;
  }
}

/** The document on which the passages were marked. */
export const annotatedResourceId = ({ editor }: MessageRefer): string => textOf(recordOf(editor?.view).resource_id_str);

const PAGE_TYPES: Readonly<Record<string, SentReferenceType | undefined>> = {
  daily_briefing_list: 'daily_brief',
  insight_list: 'insight',
  insight_detail: 'insight',
  insight_action: 'insight',
  file_list: 'file',
  file_detail: 'file',
  skill_list: 'skill',
  skill_detail: 'skill',
  about_you: 'about_you',
  chronicle_list: 'chronicle',
  listening_detail: 'listening',
  sidekick_detail: 'sidekick',
};

export const pageReferenceType = (page: string): SentReferenceType => PAGE_TYPES[page] ?? 'topic';

export function sentMessageReference(refer: MessageRefer | undefined): SentReference | undefined {
  if (!refer) return undefined;
  const passages = annotatedPassages(refer);
  if (passages) return { type: 'annotation', quotedText: passages.map(inOneLine).join(' · '), count: Math.max(1, passages.length) };
  const quotedText = inOneLine(refer.quoted_text ?? '').trim();
  return quotedText ? { type: referenceType(refer), quotedText } : undefined;
}

export function referenceType({ output_ids, task_ids, todo_ids, skill_edit_id, view }: MessageRefer): SentReferenceType {
  if (output_ids?.length) return 'text';
  if (task_ids?.length) return 'task';
  if (todo_ids?.length) return 'todo';
  if (skill_edit_id?.trim()) return 'skill';
  return view?.page ? pageReferenceType(view.page) : 'text';
}

export function sentMessageReferenceTarget(refer: MessageRefer): WorkspaceOpenTarget | undefined {
  const { task_ids, todo_ids, skill_edit_id, view } = refer;
  const snapshot = recordOf(view?.snapshot);
  const detail = (kind: WorkspaceEntityKind, id: string) => (id ? workspaceEntityTarget(kind, id) : undefined);
  if (annotatedPassages(refer)) return detail('resource', annotatedResourceId(refer));
  const taskId = firstId(task_ids);
  if (taskId) return workspaceEntityTarget('task', taskId);
  if (todo_ids?.length) return detail('task', textOf(snapshot.task_id));
  const skillId = skill_edit_id?.trim();
  if (skillId) return workspaceEntityTarget('skill', skillId);
  switch (view?.page) {
    case 'daily_briefing_list':
      return 'for-you';
    case 'insight_list':
      return { routeId: 'insight-list' };
    case 'insight_detail':
    case 'insight_action': {
      const insightId = textOf(snapshot.insight_id);
      return insightId ? { routeId: 'insight', insightId } : { routeId: 'insight-list' };
    }
    case 'topic_list':
      return 'memory.topic';
    case 'topic_detail':
      return detail('topic', textOf(snapshot.topic_id) || firstId(refer.topic_ids)) ?? 'memory.topic';
    case 'file_list':
      return 'memory.file';
    case 'file_detail':
      return detail('file', textOf(snapshot.file_id)) ?? detail('resource', firstId(refer.resource_ids)) ?? 'memory.file';
    case 'skill_list':
      return 'memory.skill';
    case 'skill_detail':
      return detail('skill', textOf(snapshot.skill_id) || firstId(refer.skill_ids)) ?? 'memory.skill';
    case 'about_you':
      return detail('about-you', textOf(snapshot.profile_id) || firstId(refer.profile_ids)) ?? 'memory.about-you';
    case 'chronicle_list':
      return 'memory';
    case 'listening_detail':
      return recapTarget(snapshot);
    case 'sidekick_detail':
      return detail('sidekick', textOf(snapshot.sidekick_id)) ?? 'sidekick';
    default:
      return undefined;
  }
}

function recapTarget({ listening_chat_id, recap_id }: Readonly<Record<string, unknown>>): WorkspaceOpenTarget {
  const listeningChatId = Number(typeof listening_chat_id === 'number' ? listening_chat_id : textOf(listening_chat_id));
  if (!Number.isSafeInteger(listeningChatId) || listeningChatId <= 0) return 'memory.listening-recap';
  return listeningRecapTarget(listeningChatId, textOf(recap_id));
}

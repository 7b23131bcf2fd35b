import { i18n } from '../../../common/i18n/i18n.ts';
import { asRecord, type JsonRecord, listOf, recordOf, textOf } from '../../../common/loose-values.ts';
import type { TaskDetailRecord, TaskRecord } from '../../../common/server/api/tasks.ts';
import { agentCardToLocal, type LocalCard } from '../../content/cards/model/local-card.ts';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import {
  type PreviewRow,
  taskCardActions,
  taskCardContext,
  taskCardEmailPreview,
  taskCardFileNames,
  taskCardHeadline,
  taskCardLocationPreview,
  taskCardPreviewRows,
  taskCardTimestamp,
  taskCardTopic,
  topicForTask,
} from '../task-card-readers.ts';
import { mapBackendStatus, type TaskStatus } from '../task-status.ts';
import { detailActivityRows, detailAgentOutputRows, listBackedActivityRows } from './activity-rows.ts';
import {
  detailArtifactRows,
  firstOf,
  gmailConnectorName,
  IMAGE_EXTENSION,
  listBackedArtifactRows,
  referenceRowsFromIds,
  referenceTitleResolver,
  type Titles,
} from './reference-rows.ts';
import type {
  FollowUpEntry,
  TaskAttachment,
  TaskDetailAction,
  TaskEmailDetail,
  TaskItem,
  TaskItemDetail,
  TaskPreview,
} from './task-item.ts';
import { numberOf, type TaskHydration } from './task-records.ts';

/** Makes of what the service tells about a task what its page draws. */

export interface MapTaskOptions {
  readonly fileTitleById?: Titles;
  readonly taskTitleById?: Titles;
  readonly topicTitleById?: Titles;
  readonly hydration?: TaskHydration;
}

export function mapTask(task: TaskRecord, locale: string, options: MapTaskOptions = {}): TaskItem {
  const { cardData: card, detail } = options.hydration ?? {};
  const status = mapBackendStatus((detail ?? task).status);
  const changedAt = detail?.updated_at ?? taskCardTimestamp(card) ?? task.updated_at;
  const time = formatRelativeTime(numberOf(changedAt), locale, undefined, { fallback: 'justNow' });
  const title = taskTitle(detail) || taskTitle(task);
  const cardHeadline = taskCardHeadline(card);
  const target = targetOf(task, detail);
  const source = toTaskSource(task, card);
  return {
    id: task.id_str,
    status,
    topic: topicForTaskHydration(task, card),
    ...source,
    time,
    headline: cardHeadline || title || target,
    preview: card && mapTaskCardPreview(card),
    attachments: outputResourceAttachments(task),
    detailTitle: title || cardHeadline || target,
    detail: detailFromBackendTask({ ...options, card, detail, locale, status, task, time }),
    source,
  };
}

export const taskTitle = (task: Partial<TaskRecord> | undefined): string => textOf(task?.title);

const targetOf = (task: TaskRecord, detail: TaskDetailRecord | undefined) => firstOf(detail?.target, task.target);

export const topicForTaskHydration = (task: TaskRecord, card: JsonRecord | undefined): string =>
  taskCardTopic(card).label || topicForTask(task);

export function toTaskSource(task: TaskRecord, card: JsonRecord | undefined): TaskItem['source'] {
  const topicId = taskCardTopic(card).id || textOf(recordOf(task.refer_ids).topic_id);
  return topicId ? { topicId } : {};
}

export const taskTitleIndex = (tasks: readonly TaskRecord[]): Titles =>
  new Map(tasks.map((task) => [task.id_str, taskTitle(task) || textOf(task.target)] as const).filter(([, title]) => title));

interface DetailInput extends MapTaskOptions {
  readonly card: JsonRecord | undefined;
  readonly detail: TaskDetailRecord | undefined;
  readonly locale: string;
  readonly status: TaskStatus;
  readonly task: TaskRecord;
  readonly time: string;
}

const NO_TITLES: Titles = new Map();

export function detailFromBackendTask(input: DetailInput): TaskItemDetail {
  const { card, detail, hydration, locale, status, task, time } = input;
  const { fileTitleById = NO_TITLES, taskTitleById = NO_TITLES, topicTitleById = NO_TITLES } = input;
  const referIds = recordOf(detail?.refer_ids ?? task.refer_ids);
  const referContext = recordOf(detail?.refer_context ?? task.refer_context);
  const titles = { cardTopic: taskCardTopic(card), fileTitleById, taskTitleById, topicTitleById, referContext };
  const references = detail ? detailArtifactRows(detail, locale) : listBackedArtifactRows(task);
  return {
    email: (card && emailDetailFromCard(card)) ?? emailDetailFromGmailReference(referIds, referContext),
    meta: `${time} · ${i18n.t('task.detail.artifactCount', { count: references.length })}`,
    summaryText: firstOf(detail?.output_summary, task.output_summary) || undefined,
    detailCard: card && taskDetailCard(card),
    agentOutputs: detail ? detailAgentOutputRows(detail, locale) : [],
    extractedContext: targetOf(task, detail) || undefined,
    followUps: detail ? mapTaskFollowUps(detail) : [],
    activity: detail ? detailActivityRows(detail, locale) : listBackedActivityRows({ hydration, status, time }),
    references,
    sources: referenceRowsFromIds(referIds, referenceTitleResolver(titles), referContext),
    actions: card ? mapTaskActions(card) : [],
  };
}

export function taskDetailCard({ id_str, shell, slots }: JsonRecord): LocalCard {
  const card = { cardId: `task-detail-${id_str}`, type: 'TaskCard', shell, slots, dataSource: { id_str } };
  return agentCardToLocal(card, 'task-detail', 0);
}

// Previews

/** The first that the card has something for: a message, facts, files, a place, or a line about it. */
export function mapTaskCardPreview(card: JsonRecord): TaskPreview | undefined {
  const email = emailDetailFromCard(card);
  if (email) return { type: 'email', ...email };
  const note = taskCardContext(card);
  const rows = taskCardPreviewRows(card);
  if (rows.length > 0) return { type: 'kv', rows, note };
  const files = taskCardFileNames(card).map((name, index): PreviewRow => [i18n.t('task.preview.fileIndex', { value: index + 1 }), name]);
  if (files.length > 0) return { type: 'kv', rows: files, note };
  const place = taskCardLocationPreview(card);
  if (place) {
    const location = i18n.t('task.preview.location');
    return { type: 'place', name: place.title ?? location, meta: place.address ?? place.mapType ?? location, tag: place.mapType };
  }
  return note ? { type: 'kv', rows: [[i18n.t('task.preview.context'), note]] } : undefined;
}

export function emailDetailFromCard(card: JsonRecord): TaskEmailDetail | undefined {
  const email = taskCardEmailPreview(card);
  if (!email) return undefined;
  const note = taskCardContext(card) ?? '';
  const rows = emailRows(email.sender, email.to, email.subject);
  return { rows: rows.length > 0 ? rows : [[i18n.t('task.title'), note]], body: email.snippet ?? note };
}

const emailRows = (sender = '', to: readonly string[] = [], subject = ''): PreviewRow[] =>
  compactPreviewRows([
    [i18n.t('task.preview.sender'), sender],
    [i18n.t('task.preview.to'), to.join(', ')],
    [i18n.t('task.preview.subject'), subject],
  ]);

const compactPreviewRows = (rows: readonly PreviewRow[]): PreviewRow[] => rows.filter(([, value]) => value.trim());

export function emailDetailFromGmailReference(referIds: JsonRecord, referContext: JsonRecord): TaskEmailDetail | undefined {
  if (!gmailConnectorName(referIds)) return undefined;
  const { from, sender, to, subject, title, snippet, preview, body } = referContext;
  const recipients = (Array.isArray(to) ? listOf(to) : [to]).map(textOf).filter(Boolean);
  const rows = emailRows(firstOf(from, sender), recipients, firstOf(subject, title));
  const text = firstOf(snippet, preview, body);
  return rows.length > 0 || text ? { rows, body: text } : undefined;
}

// What can be done

export const mapTaskFollowUps = ({ follow_ups }: TaskDetailRecord): FollowUpEntry[] =>
  listOf(follow_ups).flatMap((entry) => {
    const followUp = recordOf(entry);
    const [id, title, createdTaskId, action] = [followUp.id, followUp.title, followUp.created_task_id, followUp.action].map(textOf);
    if (!id || !title) return [];
    const status = followUp.status === 'created' || createdTaskId ? 'created' : 'suggested';
    return { id, title, status, createdTaskId: createdTaskId ?? '', ...(action && { action }) };
  });

/** Only what changes the task: its page has no use for buttons that lead to other pages. */
export const mapTaskActions = (card: JsonRecord): TaskDetailAction[] =>
  taskCardActions(card).flatMap((button) => {
    const { action, label, variant } = asRecord(button) ?? {};
    const entry = { label: textOf(label), action: textOf(action), kind: variant === 'primary' ? 'primary' : 'ghost' } as const;
    return entry.label && entry.action && !isNavigationOnlyAction(entry.action) ? entry : [];
  });

export function isNavigationOnlyAction(action: string): boolean {
  const link = parseDeepLink(action);
  return link !== null && link.kind !== 'task-action';
}

// Files

export function outputResourceAttachments(task: TaskRecord): TaskAttachment[] {
  const [names, types] = [listOf(task.output_resource_name), listOf(task.output_resource_type)];
  return listOf(task.output_resource_id_strs).flatMap((id, index) => {
    const resourceId = textOf(id);
    const name = textOf(names[index]) || resourceId;
    return resourceId ? { name, resourceId, kind: outputResourceKind(textOf(types[index]), name) } : [];
  });
}

const RESOURCE_KINDS: readonly [kind: TaskAttachment['kind'], type: RegExp, name: RegExp][] = [
  ['pdf', /pdf/i, /\.pdf$/i],
  ['sheet', /sheet/i, /\.(?:xlsx?|csv)$/i],
  ['slides', /presentation|slide/i, /\.pptx?$/i],
  ['image', /^image/i, IMAGE_EXTENSION],
];

export const outputResourceKind = (type: string, name: string): TaskAttachment['kind'] =>
  RESOURCE_KINDS.find(([, ofType, ofName]) => ofType.test(type) || ofName.test(name))?.[0] ?? 'text';

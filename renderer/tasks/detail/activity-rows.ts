/*
 * Turns the loosely formed events of a task into rows that can be drawn. Status events become the
 * steps of its history and log events become the agent's output; both look through a payload by an
 * ordered list of keys and take the first usable text. English phrases known from the service are
 * then exchanged for the user's language, and other text passes through. Until the full detail is
 * there, rows are made from the status in the list and the state of loading.
 */
import { i18n } from '../../../common/i18n/i18n.ts';
import { isRecord, type JsonRecord, listOf, lookUp, recordOf, textOf } from '../../../common/loose-values.ts';
import type { TaskDetailRecord } from '../../../common/server/api/tasks.ts';
import { STATUS_META } from '../../content/cards/frame/card-status.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { humanize } from '../task-card-readers.ts';
import { mapBackendStatus, type TaskStatus } from '../task-status.ts';
import type { ActivityRow, AgentOutputRow } from './task-item.ts';
import { numberOf, type TaskHydration } from './task-records.ts';

/** What a task has done, read from events whose payloads follow no fixed form. */

/** The service writes these in English. */
const PRESET_ACTIVITY_TITLE_KEYS = {
  'task started': 'task.activity.taskStarted',
  'task created': 'task.activity.taskCreated',
  'task done': 'task.activity.taskDone',
  'task completed': 'task.activity.taskDone',
  'task failed': 'task.activity.taskFailed',
  'task cancelled': 'task.activity.taskCancelled',
  'task canceled': 'task.activity.taskCancelled',
  files: 'task.activity.files',
} as const;

const FILE_CHANGE_SUFFIX_KEYS = {
  created: 'task.activity.fileChange.created',
  updated: 'task.activity.fileChange.updated',
  modified: 'task.activity.fileChange.modified',
  deleted: 'task.activity.fileChange.deleted',
} as const;

type KeyOf<T> = T[keyof T];

const statusLabel = (status: TaskStatus) => i18n.t(STATUS_META[status].labelKey);

/** The name in the user's language, if it is one that the service gives to many events. */
export function presetActivityTitle(name: string): string | undefined {
  // The keys are in lower case, so "Task Done" is found as "task done". The whole name has to
  // match; a longer sentence stays as it is.
  const key = lookUp<KeyOf<typeof PRESET_ACTIVITY_TITLE_KEYS>>(PRESET_ACTIVITY_TITLE_KEYS, name.toLowerCase());
  return key && i18n.t(key);
}

/** Translates what became of a file at the end of a line, as in "Lisbon.md - created". */
export function localizeFileChangeSuffixes(text: string): string {
  // The dash comes with the blanks around it and is put back unchanged; only the word is
  // exchanged. Blanks after the word belong to neither group and fall away.
  const localize = (_: string, dash: string, word: string) => {
    const key = lookUp<KeyOf<typeof FILE_CHANGE_SUFFIX_KEYS>>(FILE_CHANGE_SUFFIX_KEYS, word.toLowerCase());
    return dash + (key ? i18n.t(key) : word);
  };
  // The pattern's $ means the end of the whole string, so the lines are treated one by one. In
  // "a.md - created" above "b.md - deleted", both words are translated.
  return text
    .split('\n')
    .map((line) => line.replace(/(\s[—–-]\s*)(created|updated|modified|deleted)\s*$/i, localize))
    .join('\n');
}

// Texts of payloads

export function valueToText(value: unknown): string | undefined {
  // Blank text becomes undefined, so that firstText goes on to the next key.
  if (typeof value === 'string') return value.trim() || undefined;
  // 0 and false become "0" and "false", which count as texts and end the search.
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  if (Array.isArray(value)) {
    // Entries without text are dropped and the others joined: [" a ", "", 2] gives "a, 2".
    const texts = listOf(value).flatMap((each) => valueToText(each) ?? []);
    return texts.join(', ') || undefined;
  }
  // Of an object only the summary is read, by the same rules; without one it counts as having no
  // text.
  return isRecord(value) ? valueToText(value.summary) : undefined;
}

export function firstText(payload: JsonRecord, keys: readonly string[]): string | undefined {
  // The order of the keys is their priority, so moving one changes which text is shown when a
  // payload has several.
  for (const key of keys) {
    const text = valueToText(payload[key]);
    if (text) return text;
  }
  return undefined;
}

/**
 * Unlike the list for the agent's output, this one leaves out "status", "output" and "args", and
 * prefers "summary" to "message".
 */
const ACTIVITY_DETAIL_KEYS = ['text', 'question', 'answer', 'summary', 'desc', 'reason', 'error', 'name', 'message', 'result'];
const AGENT_OUTPUT_KEYS = [
  'text',
  'message',
  'summary',
  'question',
  'answer',
  'reason',
  'error',
  'name',
  'status',
  'result',
  'output',
  'args',
];

export const activityEventDetail = (kind: string, payload: JsonRecord): string =>
  firstText(payload, ACTIVITY_DETAIL_KEYS) ?? humanize(kind);

export const payloadDisplayText = (kind: string, payload: JsonRecord): string => firstText(payload, AGENT_OUTPUT_KEYS) ?? humanize(kind);

export function activityStatusTitle(payload: JsonRecord, tone: TaskStatus): string {
  const text = firstText(payload, ['text', 'summary', 'question', 'reason']);
  // For a cancelled step, a known phrase stands alone, because the label before it would say the
  // same thing twice. Otherwise the label and the text are joined, or the label is used by itself.
  const preset = tone === 'cancelled' && text && presetActivityTitle(text);
  return preset || [statusLabel(tone), text].filter(Boolean).join(' - ');
}

// Rows

const eventsOf = ({ activity }: TaskDetailRecord, kind: string): JsonRecord[] =>
  listOf(activity)
    .filter(isRecord)
    .filter((event) => event.kind === kind);

/** What is known before the task has been read whole. */
export function listBackedActivityRows(input: { hydration?: TaskHydration; status: TaskStatus; time: string }): ActivityRow[] {
  const { hydration, status, time } = input;
  const live = i18n.t('task.detail.live');
  const reading: Readonly<Record<TaskHydration['status'], ActivityRow>> = {
    loading: { tone: 'active', title: i18n.t('task.loading.detail'), time: live },
    error: { tone: 'failed', title: i18n.t('task.detail.unavailable'), time: live },
    idle: { tone: 'sugg', title: i18n.t('task.detail.loadedFromList'), time: live },
  };
  // Always two rows: the known status, and how far the reading has come. A missing hydration
  // counts as idle.
  return [{ tone: status, title: statusLabel(status), time }, reading[hydration?.status ?? 'idle']];
}

export function detailActivityRows(detail: TaskDetailRecord, locale: string): ActivityRow[] {
  const events = eventsOf(detail, 'status');
  // Rows keep the order of the events. A task without status events still gets one row, from its
  // own status and the time of its last update.
  if (events.length > 0) return events.map((event) => activityEventRow(event, detail, locale));
  const tone = mapBackendStatus(detail.status);
  return [{ tone, title: statusLabel(tone), time: formatRelativeTime(numberOf(detail.updated_at), locale) }];
}

export function activityEventRow({ kind, payload: given, at }: JsonRecord, detail: TaskDetailRecord, locale: string): ActivityRow {
  const payload = recordOf(given);
  // An event without a status of its own takes that of the task.
  const tone = mapBackendStatus(textOf(payload.status) || detail.status);
  const rawTitle = activityStatusTitle(payload, tone);
  const title = presetActivityTitle(rawTitle) ?? rawTitle;
  const rawText = activityEventDetail(textOf(kind), payload);
  const text = presetActivityTitle(rawText) ?? localizeFileChangeSuffixes(rawText);
  // The detail is left out if it only repeats the title. With a cancelled tone and the text "Task
  // cancelled", both become the same translated phrase, so only the title remains.
  return {
    tone,
    title,
    ...(text && text.toLowerCase() !== title.toLowerCase() && { detail: text }),
    time: formatRelativeTime(numberOf(at), locale),
  };
}

/** What the agent has noted while it worked, the oldest first. */
export function detailAgentOutputRows(detail: TaskDetailRecord, locale: string): AgentOutputRow[] {
  return eventsOf(detail, 'log')
    .map((event, index) => {
      const payload = recordOf(event.payload);
      const kind = humanize(textOf(payload.type) || 'log');
      const at = numberOf(event.at);
      // The index keeps two notes of the same moment apart. It is taken before sorting, so it
      // follows the order in which the events came.
      return {
        id: `${detail.id_str}-agent-output-${at}-${index}`,
        kind,
        text: payloadDisplayText(textOf(event.kind), payload),
        time: formatRelativeTime(at, locale),
        at,
      };
    })
    .sort((one, other) => one.at - other.at);
}

import { isRecord } from '../../../common/server/answers.ts';
import type { ListeningRecapShell } from '../../content/cards/model/listening-recap-card.ts';

/** What the service tells of a listening's recap, read so that a record of another version never fails a card. */

/** No interface, so that it counts as a record of any kind, which lists of to-dos take. */
export type RecapTodo = {
  readonly id_str: string;
  readonly type: string;
  readonly stage: string;
  readonly content: string;
  readonly completed: boolean;
  readonly flagged: boolean;
  readonly overdue: boolean;
  readonly deadline_at: number | null;
  readonly topic_id: string | null;
  readonly recurrence: string | null;
  readonly attachment_resource_id_strs: readonly string[];
  readonly created_at: number;
  readonly updated_at: number;
  readonly completed_at: number | null;
};

export interface EpisodeRef {
  readonly episode_id: string;
  readonly recap_id: string;
  readonly title: string | null;
  readonly summary: string | null;
  readonly started_at: number;
  readonly end_at: number;
}

export interface RecapShell extends ListeningRecapShell {
  readonly subline: string | null;
  readonly episode_id: string | null;
  readonly episode_refs: readonly EpisodeRef[];
  readonly body: string | null;
  readonly scene: string | null;
  readonly user_role: string | null;
  readonly outcome: string | null;
  readonly episode_recap_source: string | null;
  readonly episode_is_final: boolean;
  readonly failure_reason: string | null;
  readonly insights: string | null;
  readonly conclusions: readonly string[];
  readonly next_steps: readonly string[];
  readonly tasks: readonly string[];
  readonly todos: readonly RecapTodo[];
  /** Whether the lists were there at all. */
  readonly has_item_lists: boolean;
}

/** Names one version of a recap's content. */
export interface RecapContentRef {
  readonly listening_chat_id: number;
  readonly recap_kind: 'session' | 'episode' | 'manual';
  readonly recap_id: string | null;
  readonly content_version: number;
}

export interface ListeningRecapCardData {
  readonly shell: RecapShell;
  readonly contentRef?: RecapContentRef;
  readonly slots?: unknown;
}

const text = (value: unknown): string | null => (typeof value === 'string' ? value : null);
const number = (value: unknown): number | null => (typeof value === 'number' ? value : null);
const texts = (value: unknown): string[] => (Array.isArray(value) ? value.filter((each) => typeof each === 'string') : []);
const oneOf = <W extends string>(value: unknown, words: readonly W[], fallback: W): W => words.find((word) => word === value) ?? fallback;

function records<T>(value: unknown, read: (record: Record<string, unknown>) => T | undefined): T[] {
  return (Array.isArray(value) ? value : []).flatMap((entry) => (isRecord(entry) ? (read(entry) ?? []) : []));
}

export const episodeRefArray = (value: unknown): EpisodeRef[] =>
  records(value, ({ episode_id, recap_id, title, summary, started_at, end_at }) => {
    if (typeof episode_id !== 'string' || typeof recap_id !== 'string') return undefined;
    if (typeof started_at !== 'number' || typeof end_at !== 'number') return undefined;
    return { episode_id, recap_id, title: text(title), summary: text(summary), started_at, end_at };
  });

export const topicArray = (value: unknown): { id: string; title: string }[] =>
  records(value, ({ id, title }) => (typeof id === 'string' ? { id, title: text(title) ?? '' } : undefined));

export const todoArray = (value: unknown): RecapTodo[] =>
  records(value, (todo) => {
    const { id_str, content } = todo;
    if (typeof id_str !== 'string' || !id_str.trim() || typeof content !== 'string') return undefined;
    return {
      id_str,
      content,
      type: text(todo.type) ?? '',
      stage: text(todo.stage) ?? '',
      completed: todo.completed === true,
      flagged: todo.flagged === true,
      overdue: todo.overdue === true,
      deadline_at: number(todo.deadline_at),
      topic_id: text(todo.topic_id),
      recurrence: text(todo.recurrence),
      attachment_resource_id_strs: texts(todo.attachment_resource_id_strs),
      created_at: number(todo.created_at) ?? 0,
      updated_at: number(todo.updated_at) ?? 0,
      completed_at: number(todo.completed_at),
    };
  });

type Content = Pick<RecapShell, 'summary' | 'body' | 'insights' | 'conclusions' | 'next_steps' | 'tasks' | 'topics' | 'todos'>;

/** Whether there is anything to read. */
export function hasRecapContent({ summary, body, insights, conclusions, next_steps, tasks, topics, todos }: Content): boolean {
  const words = [summary, body, insights, ...conclusions, ...next_steps, ...tasks];
  return [...words, ...topics.map(({ title }) => title), ...todos.map(({ content }) => content)].some((each) => each?.trim());
}

export function normalizeListeningRecapShell(value: unknown): RecapShell | undefined {
  if (!isRecord(value) || typeof value.listening_chat_id !== 'number') return undefined;
  const status = oneOf(value.status, ['ready', 'failed', 'processing'], 'processing');
  const content = {
    summary: text(value.summary),
    body: text(value.body),
    insights: text(value.insights),
    conclusions: texts(value.conclusions),
    next_steps: texts(value.next_steps),
    tasks: texts(value.tasks),
    topics: topicArray(value.topics),
    todos: todoArray(value.todos),
  };
  const isEmpty = typeof value.content_state !== 'string' && status === 'ready' && !hasRecapContent(content);
  return {
    ...content,
    status,
    headline: text(value.headline) ?? text(value.title) ?? '',
    subline: text(value.subline),
    listening_chat_id: value.listening_chat_id,
    recap_id: text(value.recap_id),
    recap_kind: oneOf(value.recap_kind, ['episode', 'session_rollup', 'session_full'], 'session_full'),
    episode_id: text(value.episode_id),
    episode_refs: episodeRefArray(value.episode_refs),
    chat_status: text(value.chat_status) ?? 'closed',
    started_at: number(value.started_at) ?? 0,
    end_at: number(value.end_at),
    duration_minutes: number(value.duration_minutes) ?? 0,
    content_state: text(value.content_state) ?? (isEmpty ? 'empty' : ''),
    scene: text(value.scene),
    user_role: text(value.user_role),
    outcome: text(value.outcome),
    episode_recap_status: text(value.episode_recap_status),
    episode_recap_reason: text(value.episode_recap_reason),
    episode_recap_source: text(value.episode_recap_source),
    episode_is_final: value.episode_is_final === true,
    failure_reason: text(value.failure_reason),
    has_item_lists: Array.isArray(value.tasks) || Array.isArray(value.todos),
  };
}

/** Only a finished recap has content that can be named. */
export function normalizeRecapContentRef(value: unknown, shell: RecapShell): RecapContentRef | undefined {
  if (shell.status !== 'ready' || !isRecord(value)) return undefined;
  const { listening_chat_id, recap_kind, recap_id = null, content_version } = value;
  if (listening_chat_id !== shell.listening_chat_id || recap_id !== (shell.recap_id ?? null)) return undefined;
  if (!Number.isSafeInteger(content_version) || Number(content_version) < 1) return undefined;
  const isNamed = typeof recap_id === 'string' && recap_id !== '';
  const isValid = recap_kind === 'session' ? recap_id === null : (recap_kind === 'episode' || recap_kind === 'manual') && isNamed;
  return isValid ? ({ listening_chat_id, recap_kind, recap_id, content_version } as RecapContentRef) : undefined;
}

export function normalizeListeningRecapCardData(value: unknown): ListeningRecapCardData | undefined {
  if (!isRecord(value)) return undefined;
  const shell = normalizeListeningRecapShell(isRecord(value.shell) ? value.shell : value);
  if (!shell) return undefined;
  const contentRef = normalizeRecapContentRef(value.content_ref, shell);
  return { shell, ...(contentRef && { contentRef }), ...('slots' in value && { slots: value.slots }) };
}

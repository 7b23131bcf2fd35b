import type { TodoCardData } from '../../todo-card.ts';
import { answer, area, args, fields, type JsonRecord, member, optionalRequest, post, request } from '../area.ts';
import type { RequestOptions } from '../http-client.ts';

/** What the assistant proposes stays a suggestion until the user takes it over. */
export type TodoStage = 'suggestion' | 'formal';

export interface Todo {
  readonly id_str: string;
  readonly stage: TodoStage;
  readonly content: string;
  readonly flagged: boolean;
  readonly completed: boolean;
  /** The server's verdict that the deadline has passed. */
  readonly overdue: boolean;
  /** Seconds; null for none. */
  readonly deadline_at: number | null;
  /** How it repeats, or empty. */
  readonly recurrence: string;
  readonly created_at: number;
  readonly updated_at: number;
  /** What it came from, where that isn't the user: "task" for the question of a task that waits for them. */
  readonly source?: string;
  /** Which one of these: the id of that task. */
  readonly source_ref?: string;
}

export type TodoRecurrence = 'daily' | 'weekly' | 'monthly' | 'yearly';

export interface TodoListRequest {
  readonly offset?: number;
  readonly limit?: number;
  readonly sort?: string;
  /** Only those of one stage. */
  readonly stage?: TodoStage;
}

export interface TodoCreateRequest {
  readonly content: string;
  readonly flagged?: boolean;
  readonly deadline_at?: number;
  readonly recurrence?: TodoRecurrence;
  readonly todo_type?: string;
  readonly stage?: TodoStage;
  readonly attachment_resource_id_strs?: readonly string[];
}

/** What is absent stays as it is. */
export interface TodoUpdateRequest {
  readonly id_str: string;
  readonly content?: string;
  readonly completed?: boolean;
  readonly flagged?: boolean;
  readonly deadline_at?: number;
  readonly clear_deadline?: boolean;
  readonly recurrence?: TodoRecurrence;
  readonly clear_recurrence?: boolean;
}

/** A row of the task list. Times are in seconds. */
export interface TaskRecord {
  readonly id_str: string;
  /** "suggested", "scheduled", "in_progress", "needs_you", "paused", "failed", "done" or "cancelled". */
  readonly status: string;
  readonly title: string;
  /** What is to come of it. */
  readonly target: string;
  /** What it refers to, by kind: `parent_task_id` for the one that it follows up. */
  readonly refer_ids: JsonRecord;
  readonly refer_context: JsonRecord;
  /** Where it was asked for. */
  readonly create_scene: string;
  readonly created_at: number;
  readonly updated_at: number;
  /** What came of it, in a sentence. */
  readonly output_summary?: string;
  /** Its files, with names and types at the same places. */
  readonly output_resource_id_strs?: readonly string[];
  readonly output_resource_name?: readonly string[];
  readonly output_resource_type?: readonly string[];
}

/** What may follow a finished task. */
export interface TaskFollowUp {
  readonly id: string;
  readonly title: string;
  readonly status: 'suggested' | 'created';
  /** Empty until somebody has taken it up. */
  readonly created_task_id: string;
  /** A message link where it goes to the chat and makes no task. */
  readonly action?: string;
}

/** Something that happened to a task. A "status" tells in its payload the `status` since then, and in `text` or `question` what was done. */
export interface TaskActivity {
  readonly kind: string;
  readonly payload: JsonRecord;
  readonly at: number;
}

/** One that is gone has only its id. */
export interface TaskResource {
  readonly id_str: string;
  readonly name?: string;
  readonly res_type?: string;
  readonly update_at?: number;
  readonly url?: string;
}

export interface TaskDetailRecord extends TaskRecord {
  /** The task's own chat; 0 until somebody has asked there. */
  readonly chat_id: number;
  readonly follow_ups?: readonly TaskFollowUp[];
  /** The newest comes first. */
  readonly activity?: readonly TaskActivity[];
  readonly resources?: readonly TaskResource[];
}

/** The verbs of a task's life. */
export type TaskAction = 'accept' | 'cancel' | 'pause' | 'resume' | 'retry' | 'done' | 'failed';

const byId = fields<[idStr: string]>('id_str');
const withSummary = args(2, (id_str: string, summary = '') => ({ id_str, summary }));

/** Tasks and to-dos, on the agent server. */
export class TasksApi extends area({
  list: post(
    '/agent/task-list',
    optionalRequest({ offset: 0, limit: 100, include_archived: true }),
    member<readonly TaskRecord[]>('task_list'),
  ),
  detail: post(
    '/agent/task-detail',
    args(1, (id_str: string) => ({ id_str, include_activity: true, include_resources: true, activity_limit: 200 })),
    answer<TaskDetailRecord>,
  ),
  markRead: post('/agent/task-read', fields<[idStrs: readonly string[]]>('id_strs')),
  create: post('/agent/task-create', request({ refer_ids: {}, refer_context: {}, status: 'suggested', title: '' })),
  accept: post('/agent/task-accept', byId),
  cancel: post(
    '/agent/task-cancel',
    args(2, (id_str: string, reason = '') => ({ id_str, reason })),
  ),
  pause: post('/agent/task-pause', byId),
  resume: post('/agent/task-resume', byId),
  retry: post('/agent/task-retry', byId),
  done: post('/agent/task-done', withSummary),
  finish: post(
    '/agent/task-done',
    args(2, (id_str: string, request: object = {}) => ({ id_str, ...request })),
  ),
  failed: post('/agent/task-failed', withSummary),
  deleteTask: post('/agent/task-delete', byId, answer<{ readonly deleted: boolean }>),
  followUp: post(
    '/agent/task-follow-up',
    fields<[idStr: string, followUpId: string]>('id_str', 'follow_up_id'),
    answer<{ readonly task: TaskRecord }>,
  ),
  cardForm: post('/agent/task-card-form', request()),
  respond: post('/agent/task-respond', byId),
  edit: post('/agent/task-edit', request()),
  attachArtifact: post('/agent/task-attach-artifact', request()),
  action: post(
    '/agent/task-action',
    args(3, (id_str: string, action: string, params: object = {}) => ({ id_str, action, params })),
  ),
  listTodos: post(
    '/agent/todo-list',
    optionalRequest<TodoListRequest>({ offset: 0, limit: 100, sort: 'deadline' }),
    member<readonly Todo[]>('todo_list'),
  ),
  detailTodo: post('/agent/todo-detail', byId, answer<Todo>),
  todoCardData: post(
    '/agent/todo-card-data',
    args(1, (todos: readonly string[] | object) => (Array.isArray(todos) ? { todo_id_strs: todos } : todos)),
    answer<TodoCardData>,
  ),
  createTodo: post(
    '/agent/todo-create',
    request<TodoCreateRequest>({ todo_type: 'complete', attachment_resource_id_strs: [] }),
    answer<Todo>,
  ),
  updateTodo: post('/agent/todo-update', request<TodoUpdateRequest>(), answer<Todo>),
  /** Makes a suggestion formal, and changes nothing where it is. */
  promoteTodo: post('/agent/todo-promote', byId, answer<Todo>),
  deleteTodo: post('/agent/todo-delete', byId, answer<null>),
}) {
  /** The seven verbs in one, with any further fields. */
  lifecycle(action: TaskAction, idStr: string, body: object = {}, options?: RequestOptions): Promise<JsonRecord> {
    return this.http.post(`/agent/task-${action}`, { id_str: idStr, ...body }, options);
  }

  cardData(idStr: string, options?: RequestOptions): Promise<JsonRecord>;
  cardData(idStr: string, density?: string, options?: RequestOptions): Promise<JsonRecord>;
  cardData(idStr: string, second?: string | RequestOptions, third?: RequestOptions): Promise<JsonRecord> {
    const [density, options] = typeof second === 'object' ? [undefined, second] : [second, third];
    return this.http.post('/agent/task-card-data', { id_str: idStr, density }, options);
  }
}

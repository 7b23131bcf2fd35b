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

/** The verbs of a task's life. */
export type TaskAction = 'accept' | 'cancel' | 'pause' | 'resume' | 'retry' | 'done' | 'failed';

const byId = fields<[idStr: string]>('id_str');
const withSummary = args(2, (id_str: string, summary = '') => ({ id_str, summary }));

/** Tasks and to-dos, on the agent server. */
export class TasksApi extends area({
  list: post(
    '/agent/task-list',
    optionalRequest({ offset: 0, limit: 100, include_archived: true }),
    member<readonly JsonRecord[]>('task_list'),
  ),
  detail: post(
    '/agent/task-detail',
    args(1, (id_str: string) => ({ id_str, include_activity: true, include_resources: true, activity_limit: 200 })),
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
  deleteTask: post('/agent/task-delete', byId),
  followUp: post('/agent/task-follow-up', fields<[idStr: string, followUpId: string]>('id_str', 'follow_up_id')),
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

import type { HttpClient, RequestOptions } from '../http-client.ts';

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

/** Tasks and to-dos, on the agent server. */
export class TasksApi {
  readonly http: HttpClient;

  constructor(http: HttpClient) {
    this.http = http;
  }

  async listTodos(request: TodoListRequest = {}, options?: RequestOptions): Promise<readonly Todo[]> {
    const body = { offset: 0, limit: 100, sort: 'deadline', ...request };
    return (await this.http.post<{ todo_list: Todo[] }>('/agent/todo-list', body, options)).todo_list;
  }

  createTodo(request: TodoCreateRequest, options?: RequestOptions): Promise<Todo> {
    const body = { todo_type: 'complete', attachment_resource_id_strs: [], ...request };
    return this.http.post('/agent/todo-create', body, options);
  }

  updateTodo(request: TodoUpdateRequest, options?: RequestOptions): Promise<Todo> {
    return this.http.post('/agent/todo-update', request, options);
  }

  deleteTodo(idStr: string, options?: RequestOptions): Promise<void> {
    return this.http.post('/agent/todo-delete', { id_str: idStr }, options);
  }
}

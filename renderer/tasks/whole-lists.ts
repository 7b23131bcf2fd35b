import type { TaskRecord, Todo } from '../../common/server/api/tasks.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';

/** Reads lists to their end, which the server answers page by page. */

const TASK_LIST_MAX_ATTEMPTS = 3;
const TASK_LIST_PAGE_LIMIT = 100;
const TODO_PAGE_LIMIT = 100;

/** Every task that the request asks for. The list may shift between two pages; then it is read anew. */
export async function listAllTasks(request: object = {}, options?: Parameters<typeof zeluServerSdk.tasks.list>[1]): Promise<TaskRecord[]> {
  for (let attempt = 0; attempt < TASK_LIST_MAX_ATTEMPTS; attempt++) {
    const tasks = await readTasks(request, options);
    if (tasks) return tasks;
  }
  throw new Error('Task list changed repeatedly during pagination');
}

/** Nothing when a task came twice: then another one may have been left out. */
async function readTasks(request: object, options: Parameters<typeof listAllTasks>[1]): Promise<TaskRecord[] | undefined> {
  const tasks = new Map<string, TaskRecord>();
  for (;;) {
    const offset = tasks.size;
    const page = await zeluServerSdk.tasks.list({ include_archived: true, ...request, offset, limit: TASK_LIST_PAGE_LIMIT }, options);
    for (const task of page) tasks.set(task.id_str, task);
    if (tasks.size < offset + page.length) return undefined;
    if (page.length < TASK_LIST_PAGE_LIMIT) return [...tasks.values()];
  }
}

export const taskListData = defineZeluQueryOperation('tasks.all', (request: { readonly sort: 'recent' }) => listAllTasks(request));

/** All to-dos of the user but those that are only proposed. */
export const myTodosData = defineZeluQueryOperation('tasks.myTodos', async (): Promise<Todo[]> => {
  const todos = new Map<string, Todo>();
  for (let offset = 0; ; offset += TODO_PAGE_LIMIT) {
    const page = await zeluServerSdk.tasks.listTodos({ stage: 'formal', sort: 'created', offset, limit: TODO_PAGE_LIMIT });
    for (const todo of page) todos.set(todo.id_str, todo);
    if (page.length < TODO_PAGE_LIMIT) return [...todos.values()];
  }
});

import type { Page } from 'playwright-core';
import type { TodoCreateRequest } from '../../common/server/api/tasks.ts';

/** Gives the signed-in user a to-do, as another of their devices would. */
export const addTodo = (page: Page, todo: TodoCreateRequest): Promise<number> =>
  page.evaluate(async (todo) => {
    const { config, auth } = window.zelu ?? {};
    const response = await fetch(new URL('agent/todo-create', config?.agentApiBaseUrl), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await auth?.getAccessToken()}` },
      body: JSON.stringify(todo),
    });
    return (await response.json()).code;
  }, todo);

/** Has the signed-in user reminded of something a second from now. */
export const remind = (page: Page, content: string): Promise<number> =>
  addTodo(page, { content, deadline_at: Math.ceil(Date.now() / 1000) + 1 });

/** Goes to the page "My to-dos", by the outputs of the chat "To-dos". */
export async function openMyTodos(page: Page): Promise<void> {
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: 'To-dos' }).click();
  await page.getByRole('button', { name: 'Outputs' }).click();
  await page.getByRole('dialog', { name: 'Outputs' }).getByText('My to-dos').click();
}

import type { Page } from 'playwright-core';

/** Has the signed-in user reminded of something a second from now. */
export const remind = (page: Page, content: string): Promise<number> =>
  page.evaluate(async (content) => {
    const { config, auth } = window.zelu ?? {};
    const response = await fetch(new URL('agent/todo-create', config?.agentApiBaseUrl), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await auth?.getAccessToken()}` },
      body: JSON.stringify({ content, deadline_at: Math.ceil(Date.now() / 1000) + 1 }),
    });
    return (await response.json()).code;
  }, content);

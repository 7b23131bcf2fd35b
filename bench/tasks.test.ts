import type { Page } from 'playwright-core';
import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { sendMessage } from '../tests/support/chat-windows.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** Lets a task that the assistant has suggested start and stop until its history has so many rows. */
const makeHistory = (page: Page, id: string, length: number) =>
  page.evaluate(
    async ([id, length]) => {
      const { config, auth } = window.zelu ?? {};
      const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${await auth?.getAccessToken()}` };
      for (let rows = 1; rows < length; rows++) {
        const verb = rows === 1 ? 'accept' : rows % 2 === 0 ? 'pause' : 'resume';
        const options = { method: 'POST', headers, body: JSON.stringify({ id_str: id }) };
        await fetch(new URL(`agent/task-${verb}`, config?.agentApiBaseUrl), options);
      }
    },
    [id, length] as const,
  );

/** How long it takes from the press on a task's card until its page has what the task did last, in milliseconds. */
const timeToOpen = (page: Page, subject: string) =>
  page.evaluate(
    (subject) =>
      new Promise<number>((resolve) => {
        const start = performance.now();
        const observer = new MutationObserver(() => {
          if (document.querySelectorAll('li[data-tone]').length < 5) return;
          observer.disconnect();
          resolve(performance.now() - start);
        });
        observer.observe(document, { childList: true, subtree: true });
        document.querySelector<HTMLElement>(`article > [aria-label="Collect everything about ${subject}"]`)?.click();
      }),
    subject,
  );

it('opens a task with a long history as fast as one with a short one', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start({ ZELU_DEV_PAGE: '/' }).page();
  await journey.service.control('switch', { taskPace: 1e6, answerPace: 1000 });
  const tasks = { Lisbon: 5, Porto: 200 };
  for (const [index, [subject, rows]] of Object.entries(tasks).entries()) {
    await sendMessage(page, `Collect everything about ${subject}`);
    await page.getByText(`everything about “${subject}” into a file`).waitFor();
    await makeHistory(page, `${index + 1}`, rows);
  }
  const times = { Lisbon: [] as number[], Porto: [] as number[] };
  for (let round = 0; round < 25; round++)
    for (const subject of ['Lisbon', 'Porto'] as const) {
      const time = await timeToOpen(page, subject);
      // The first time, the page's own code is loaded, too.
      if (round > 0) times[subject].push(time);
      await page.locator(`li[data-tone]:nth-child(${tasks[subject]})`).waitFor();
      await page.getByRole('button', { name: 'Back' }).click();
      await page.locator('li[data-tone]').first().waitFor({ state: 'detached' });
      await page.waitForTimeout(300);
    }
  // Whatever else runs on the computer only adds to a time.
  const value = Math.min(...times.Porto) / Math.min(...times.Lisbon);
  report({ name: 'opening a task with 200 steps behind it, against 5', value, unit: 'times', most: 1.3 });
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { ask } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareLeaps } from '../../support/later.ts';
import { shootAll } from '../../support/shots.ts';
import { openMyTodos } from '../../support/todos.ts';

/** What the user orders in a chat for more than one day. */

const leapBy = prepareLeaps();
const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const DAY_MS = 86_400_000;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start({ ZELU_DEV_PAGE: '/' }).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await journey.service.control('switch', { answerPace: 1000 });
});

it('reminds of what is to be done every day each day until it is ticked', async () => {
  expect(await ask(page, 'Remind me every day at 1 pm to take my pills')).toContain('It repeats daily');
  const time = new Date();
  time.setHours(13, 0, 1);
  const first = (time.getTime() - Date.now() + DAY_MS) % DAY_MS;
  await page.getByRole('link', { name: 'to-dos' }).last().click();
  const pills = page.locator('main [data-screen-key]:visible [data-chat-turn=answer]').filter({ hasText: 'Take my pills' });
  for (const day of [0, 1, 2]) {
    leapBy(first + day * DAY_MS);
    await expect.poll(() => pills.count()).toBe(day + 1);
  }
  expect(await pills.last().innerText()).toContain('This is due again.');
  await shootAll(page, 'lasting-reminders');

  await page.getByRole('button', { name: 'New chat' }).click();
  expect(await ask(page, 'Remind me every weekday at 9 to check the mails')).toContain('It repeats on weekdays');
  await openMyTodos(page);
  const rows = page.locator('main').getByRole('group', { name: 'To-dos' }).getByRole('article');
  await expect
    .poll(() => rows.allInnerTexts())
    .toEqual([expect.stringMatching(/pills.*Daily/s), expect.stringMatching(/mails.*weekdays/is)]);
  await shootAll(page, 'lasting-todos');
});

it('deletes a routine once the user has pressed the button for it', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  await ask(page, 'Every weekday at 9, show me what is new about Contoso');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  // A double click on what is done marks no text.
  await page.getByRole('button', { name: 'Created', exact: true }).dblclick({ force: true });
  expect(await page.evaluate(() => String(getSelection()))).toBe('');
  expect(await ask(page, 'Which routines do I have?')).toContain('Contoso runs on weekdays at 9:00 am');
  await ask(page, 'Delete the routine Contoso');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await page.getByText('This routine is deleted.').waitFor();
  expect(await ask(page, 'Which routines do I have?')).not.toContain('Contoso');
});

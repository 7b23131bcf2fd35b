import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';

/** To-dos that the user works on where the assistant shows them, with a second window beside the first. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
});

const row = (window: Page, title: string) =>
  window
    .getByRole('listitem')
    .filter({ hasText: title })
    .filter({ has: window.getByRole('checkbox') });
const box = (window: Page, title: string) => window.getByRole('checkbox', { name: title, exact: true });
const say = (text: string) => sendMessage(page, text);
const choose = async (title: string, command: string) => {
  await row(page, title).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: command }).click();
};

it('shows a to-do that the user can tick, flag, change and delete, and a second window follows', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  await say('Remind me to buy milk tomorrow at 9');
  await row(page, 'Buy milk').getByText('Tomorrow, 9:00 am').waitFor();
  await other.locator('[data-chat-session-id]', { hasText: 'buy milk' }).click();
  await box(other, 'Buy milk').waitFor();

  await box(page, 'Buy milk').click();
  await expect.poll(() => box(other, 'Buy milk').isChecked()).toBe(true);
  await choose('Buy milk', 'Mark as incomplete');
  await expect.poll(() => box(other, 'Buy milk').isChecked()).toBe(false);
  await choose('Buy milk', 'Flag');
  await row(other, 'Buy milk').locator('svg.lucide-flag').waitFor();

  await choose('Buy milk', 'Edit');
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('textbox').fill('Buy oat milk');
  await dialog.getByRole('button', { name: 'Tomorrow, 9:00 am' }).click();
  await page.getByLabel('Time').fill('18:30');
  await page.getByRole('button', { name: 'Set' }).click();
  await dialog.getByRole('button', { name: 'Repeat' }).click();
  await page.getByRole('button', { name: 'Weekly' }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'detached' });
  await expect.poll(() => row(other, 'Buy oat milk').innerText()).toMatch(/Tomorrow, 6:30 pm\s+Weekly/);

  await choose('Buy oat milk', 'Delete');
  await other.getByText('No to-dos.').waitFor();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('takes back what the service refuses, with one notice', async () => {
  await say('Add tea to my to-dos. Add bread to my to-dos');
  await box(page, 'Tea').waitFor();
  await journey.service.control('switch', { refuse: { route: 'POST /agent/todo-update', code: 50000, times: 2 } });
  await box(page, 'Tea').click();
  await box(page, 'Bread').click();
  const notice = page.getByText('Couldn’t complete this action. Please try again.');
  await notice.waitFor();
  for (const title of ['Tea', 'Bread']) await expect.poll(() => box(page, title).isChecked()).toBe(false);
  expect(await notice.count()).toBe(1);
});

it('shows in the second window what was answered in the first', async () => {
  const tomorrow = (window: Page) => window.getByRole('radio', { name: 'Tomorrow at 9 am' });
  await tomorrow(page).click();
  await page.getByRole('button', { name: 'Remind me', exact: true }).click();
  await expect.poll(() => tomorrow(other).isChecked()).toBe(true);
});

it('lets nobody sign out past an edit in the other window', async () => {
  await choose('Tea', 'Edit');
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('textbox').fill('White tea');
  await other.getByRole('button', { name: 'Account menu' }).click();
  await other.getByRole('menuitem', { name: 'Log out' }).click();
  await other.getByRole('alertdialog', { name: 'Discard unsaved changes?' }).getByRole('button', { name: 'Cancel' }).click();
  expect(await dialog.getByRole('textbox').inputValue()).toBe('White tea');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'detached' });
});

it('keeps an edit that can’t be stored while the service is gone, and stores it once it is back', async () => {
  await choose('Tea', 'Edit');
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('textbox').fill('Green tea');
  await journey.service.kill();
  await page.keyboard.press('Enter');
  await page.getByText("couldn't update to-do").waitFor();
  expect(await dialog.getByRole('textbox').inputValue()).toBe('Green tea');
  await journey.restartService();
  await expect
    .poll(async () => {
      if (await dialog.isVisible()) await page.keyboard.press('Enter');
      return box(page, 'Green tea').count();
    })
    .toBe(1);
});

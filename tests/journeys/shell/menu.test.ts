import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { MenuBar } from '../../support/menu-bar.ts';
import { until } from '../../support/wait.ts';

/** The application's menus, which the shell draws over the page. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let menu: MenuBar;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await waitForUser(page);
  menu = await MenuBar.of(page);
});

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

it('shows with Alt alone and goes with Escape, while the page keeps the focus', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('one two');
  await menu.open();
  expect(await menu.items('menubar')).toEqual(['File', 'Edit', 'View', 'Window', 'Help']);
  expect(await field.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  await press('Escape');
  expect(await menu.items('menubar')).toEqual([]);
  await press('Alt+ArrowLeft');
  expect(await menu.items('menubar')).toEqual([]);
});

it('copies and pastes where the caret is', async () => {
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('ab');
  await menu.choose('Edit', 'Select All');
  await menu.choose('Edit', 'Copy');
  await press('End', 'ArrowLeft');
  await menu.choose('Edit', 'Paste');
  await expect.poll(() => field.inputValue()).toBe('aabb');
  await menu.choose('Edit', 'Undo');
  await expect.poll(() => field.inputValue()).toBe('ab');
  await field.fill('');
});

it('takes Ctrl+, for itself, and leaves Ctrl+N to the page', async () => {
  await press('Control+,');
  const dialog = page.getByRole('dialog');
  await dialog.waitFor();
  await press('Escape');
  await dialog.waitFor({ state: 'detached' });
  await page.locator('[data-route-id=for-you]').click();
  await press('Control+n');
  await page.getByRole('textbox', { name: /Zelu$/ }).waitFor();
});

it('asks about an edit before it reloads', async () => {
  await sendMessage(page, 'Remind me to buy tea');
  await page.getByRole('listitem').filter({ hasText: 'Buy tea' }).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('textbox').fill('White tea');
  await menu.choose('View', 'Reload');
  await page.getByRole('alertdialog', { name: 'Discard unsaved changes?' }).getByRole('button', { name: 'Cancel' }).click();
  expect(await dialog.getByRole('textbox').inputValue()).toBe('White tea');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'detached' });
  await page.evaluate(() => Object.assign(window, { isOld: true }));
  await menu.choose('View', 'Reload');
  await page.waitForFunction(() => !('isOld' in window));
  await waitForUser(page);
});

it('follows the mouse, and speaks the language of the pages', async () => {
  await page.evaluate(() => window.zelu?.i18n.setLanguage('de'));
  await menu.open();
  expect(await menu.items('menubar')).toEqual(['Datei', 'Bearbeiten', 'Ansicht', 'Fenster', 'Hilfe']);
  await page.mouse.click(20, 14);
  await until(async () => (await menu.items('menu')).length > 0, 'the first menu');
  await page.mouse.move(70, 14);
  expect((await menu.items('menu'))[0]).toMatch(/^Rückgängig/);
  await page.mouse.click(600, 400);
  expect(await menu.items('menubar')).toEqual([]);
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { Menus } from '../../support/menus.ts';
import { until } from '../../support/wait.ts';

/** The application's menus, which the shell draws over the page. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let menus: Menus;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await waitForUser(page);
  menus = await Menus.of(page);
});

it('shows with Alt alone and goes with Escape, while the page keeps the focus', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('one two');
  await menus.open();
  expect(await menus.items('menubar')).toEqual(['File', 'Edit', 'View', 'Window', 'Help']);
  await expect.poll(() => field.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  await menus.press('Escape');
  expect(await menus.items('menubar')).toEqual([]);
  await menus.press('Alt+ArrowLeft');
  expect(await menus.items('menubar')).toEqual([]);
});

it('copies and pastes where the caret is', async () => {
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('ab');
  await menus.choose('Edit', 'Select All');
  await menus.choose('Edit', 'Copy');
  await menus.press('End', 'ArrowLeft');
  await menus.choose('Edit', 'Paste');
  await expect.poll(() => field.inputValue()).toBe('aabb');
  await menus.choose('Edit', 'Undo');
  await expect.poll(() => field.inputValue()).toBe('ab');
  await field.fill('');
});

it('takes Ctrl+, for itself, and leaves Ctrl+N to the page', async () => {
  await menus.press('Control+,');
  const dialog = page.getByRole('dialog');
  await dialog.waitFor();
  await menus.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  await page.locator('[data-route-id=for-you]').click();
  await menus.press('Control+n');
  await page.getByRole('textbox', { name: /Zelu$/ }).waitFor();
});

it('asks about an edit before it reloads', async () => {
  await sendMessage(page, 'Remind me to buy tea');
  await page.getByRole('listitem').filter({ hasText: 'Buy tea' }).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const dialog = page.getByRole('dialog', { name: 'Edit to-do' });
  await dialog.getByRole('textbox').fill('White tea');
  await menus.choose('View', 'Reload');
  await page.getByRole('alertdialog', { name: 'Discard unsaved changes?' }).getByRole('button', { name: 'Cancel' }).click();
  expect(await dialog.getByRole('textbox').inputValue()).toBe('White tea');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'detached' });
  await page.evaluate(() => Object.assign(window, { isOld: true }));
  await menus.choose('View', 'Reload');
  await page.waitForFunction(() => !('isOld' in window));
  await waitForUser(page);
});

it('follows the mouse, and speaks the language of the pages', async () => {
  await page.evaluate(() => window.zelu?.i18n.setLanguage('de'));
  await menus.open();
  expect(await menus.items('menubar')).toEqual(['Datei', 'Bearbeiten', 'Ansicht', 'Fenster', 'Hilfe']);
  await page.mouse.click(20, 14);
  await until(async () => (await menus.items('menu')).length > 0, 'the first menu');
  await page.mouse.move(70, 14);
  expect((await menus.items('menu'))[0]).toMatch(/^Rückgängig/);
  await page.mouse.click(600, 400);
  expect(await menus.items('menubar')).toEqual([]);
});

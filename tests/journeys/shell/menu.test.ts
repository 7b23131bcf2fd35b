import type { CDPSession, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** The application's menus, which the shell draws over the page. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let session: CDPSession;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await waitForUser(page);
  session = await page.context().newCDPSession(page);
});

/** The items that show. No script of the page can see them. */
async function items(role: 'menubar' | 'menu'): Promise<string[]> {
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  const parents = nodes.filter((node) => node.role?.value === role).map(({ nodeId }) => nodeId);
  const isWithin = (id: string | undefined): boolean => {
    if (id === undefined) return false;
    return parents.includes(id) || isWithin(nodes.find(({ nodeId }) => nodeId === id)?.parentId);
  };
  return nodes.filter(({ role, parentId }) => role?.value === 'menuitem' && isWithin(parentId)).map(({ name }) => name?.value);
}

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

async function openMenus(): Promise<void> {
  await press('Alt');
  await until(async () => (await items('menubar')).length > 0, 'the menu bar');
}

/** Chooses an item by the keyboard. */
async function choose(menu: string, item: string): Promise<void> {
  await openMenus();
  for (const _ of (await items('menubar')).slice(0, (await items('menubar')).indexOf(menu))) await press('ArrowRight');
  await press('Enter');
  const labels = await items('menu');
  const index = labels.findIndex((label) => label.startsWith(item));
  expect(labels[index]).toBeDefined();
  for (const _ of labels.slice(0, index)) await press('ArrowDown');
  await press('Enter');
  expect(await items('menubar')).toEqual([]);
}

it('shows with Alt alone and goes with Escape, while the page keeps the focus', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('one two');
  await openMenus();
  expect(await items('menubar')).toEqual(['File', 'Edit', 'View', 'Window', 'Help']);
  expect(await field.evaluate((element) => element.contains(document.activeElement))).toBe(true);
  await press('Escape');
  expect(await items('menubar')).toEqual([]);
  await press('Alt+ArrowLeft');
  expect(await items('menubar')).toEqual([]);
});

it('copies and pastes where the caret is', async () => {
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('ab');
  await choose('Edit', 'Select All');
  await choose('Edit', 'Copy');
  await press('End', 'ArrowLeft');
  await choose('Edit', 'Paste');
  await expect.poll(() => field.inputValue()).toBe('aabb');
  await choose('Edit', 'Undo');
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
  await choose('View', 'Reload');
  await page.getByRole('alertdialog', { name: 'Discard unsaved changes?' }).getByRole('button', { name: 'Cancel' }).click();
  expect(await dialog.getByRole('textbox').inputValue()).toBe('White tea');
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await dialog.waitFor({ state: 'detached' });
  await page.evaluate(() => Object.assign(window, { isOld: true }));
  await choose('View', 'Reload');
  await page.waitForFunction(() => !('isOld' in window));
  await waitForUser(page);
});

it('follows the mouse, and speaks the language of the pages', async () => {
  await page.evaluate(() => window.zelu?.i18n.setLanguage('de'));
  await openMenus();
  expect(await items('menubar')).toEqual(['Datei', 'Bearbeiten', 'Ansicht', 'Fenster', 'Hilfe']);
  await page.mouse.click(20, 14);
  await until(async () => (await items('menu')).length > 0, 'the first menu');
  await page.mouse.move(70, 14);
  expect((await items('menu'))[0]).toMatch(/^Rückgängig/);
  await page.mouse.click(600, 400);
  expect(await items('menubar')).toEqual([]);
});

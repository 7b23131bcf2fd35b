/*
 * Works the workspace by mouse and keyboard, and checks what outlasts a change of page or a
 * restart. `open` restarts the application and puts its new page into `page`; the locators are
 * functions, so they follow that change. The tests go on in one window, and the first two end on
 * the long list.
 */
import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { resizeWindow } from '../support/mouse.ts';
import { until } from '../support/wait.ts';

/** The workspace with small pages of its own: a long list, details with notes, a list of the service, and a chat with a side panel. */

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

/**
 * Each start gets the same width, so a size left by an earlier test has no influence. The shell
 * has to be there before the window is resized.
 */
async function open(): Promise<void> {
  page = await (await journey.restart()).page();
  await shell().waitFor();
  await resize(1280);
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await open();
});

const shell = () => page.getByRole('main', { name: 'Zelu shell' });
const sidebar = () => page.getByRole('complementary', { name: 'Primary sidebar' });
const toggle = () => page.getByRole('button', { name: /^Toggle Sidebar/ });
/**
 * Without `exact`, a name matches as a part: "Task 1" would also find "Task 10" and "Task 100".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });
const resize = (width: number) => resizeWindow(journey.desktop, page, width);
const widthOf = async (part: string) => (await page.locator(part).boundingBox())?.width;
const SIDE_PANEL = '[data-workspace-panel-layout] > [data-state]:last-child';

it('finds every page as it was left', async () => {
  await button('Task 300').click();
  await page.getByLabel('Notes').fill('Ask Ana');
  await button('Routines').click();
  await button('For you').click();
  expect(await page.getByLabel('Notes').inputValue()).toBe('Ask Ana');
  await page.getByLabel('Notes').fill('');
  await page.getByLabel('Notes').blur();
  await page.keyboard.press('Escape');
  await heading('Five hundred tasks').waitFor({ state: 'attached' });
  // Positions count from the top edge of the window. Task 300 below it and Task 1 above it mean
  // that the list is still scrolled; back at its start, Task 1 would not be negative.
  expect(await button('Task 300').evaluate((row) => row.getBoundingClientRect().top)).toBeGreaterThan(0);
  expect(await button('Task 1').evaluate((row) => row.getBoundingClientRect().top)).toBeLessThan(0);
});

it('opens the places by number, and shows the numbers while the key is held', async () => {
  const active = () => sidebar().locator('[aria-current]').textContent();
  // Control stays down until the first place is open again, so each digit arrives as a shortcut
  // and the numbers stay in view.
  await page.keyboard.down('Control');
  await page.getByText('Ctrl 1').waitFor();
  await page.keyboard.press('2');
  await expect.poll(active).toContain('Routines');
  await page.keyboard.press('5');
  await heading('To-dos').waitFor();
  await page.keyboard.press('1');
  await page.keyboard.up('Control');
  await page.getByText('Ctrl 1').waitFor({ state: 'hidden' });
  await heading('Five hundred tasks').waitFor({ state: 'attached' });
});

it('hides the sidebar for good, and shows it for a moment', async () => {
  await page.keyboard.press('Control+b');
  await sidebar().waitFor({ state: 'hidden' });
  // A restart builds a new page, so the sidebar can be hidden here only if the choice was kept
  // outside the old one.
  await open();
  expect(await sidebar().isVisible()).toBe(false);
  await toggle().click();
  await sidebar().waitFor();
});

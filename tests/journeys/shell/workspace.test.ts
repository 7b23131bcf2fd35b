import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { askForCode, storeSession, waitForUser } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { pressKeys, resizeWindow } from '../../support/mouse.ts';
import { placeAtRest } from '../../support/rest.ts';
import { within } from '../../support/within.ts';

/** The workspace with small pages of its own: a long list, details with notes, a list of the service, and a chat with a side panel. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true, page: 'workspace' });
let page: Page;

async function open(): Promise<void> {
  page = await (await journey.restart()).page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await resize(1280);
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await open();
});

const resize = (width: number) => resizeWindow(journey.desktop, page, width);
const sidebar = () => page.getByRole('complementary', { name: 'Primary sidebar' });
const toggle = () => page.getByRole('button', { name: /^Toggle Sidebar/ });
const { button } = within(() => page);
const heading = (name: string) => page.getByRole('heading', { name, exact: true });
const notes = () => page.getByRole('textbox', { name: 'Notes' });
const discard = () => page.getByRole('alertdialog', { name: 'Discard unsaved changes?' });

it('finds every page as it was left', async () => {
  await button('Task 300').click();
  await notes().fill('Ask Ana');
  await button('Memory').click();
  await page.getByText('This space is coming soon.').waitFor();
  await button('For you').click();
  expect(await notes().inputValue()).toBe('Ask Ana');
  await notes().fill('');
  // In a text field, Escape isn't the way back.
  await page.keyboard.press('Escape');
  await notes().blur();
  await page.keyboard.press('Escape');
  await heading('Five hundred tasks').waitFor();
  const isAbove = (name: string) => button(name).evaluate((row) => row.getBoundingClientRect().top < 0);
  await expect.poll(async () => [await isAbove('Task 1'), await isAbove('Task 300')]).toEqual([true, false]);
});

// Before the list is read for the first time: later, the last answer would be shown.
it('says when the service refuses a list, and fills it on request', async () => {
  await journey.service.control('switch', { refuse: { route: 'POST /agent/todo-list', code: 123 } });
  await page.keyboard.press('Control+5');
  await page.getByText('To-dos are missing.').waitFor();
  await button('Retry').click();
  await heading('To-dos').waitFor();
});

it('names a list in the bar as long as its heading is out of sight, and no other page', async () => {
  const bar = page.locator('[data-workspace-panel-titlebar]');
  await button('Routines').click();
  await heading('Five hundred tasks').hover();
  expect(await bar.textContent()).toBe('');
  await page.mouse.wheel(0, 500);
  await expect.poll(() => bar.textContent()).toBe('Five hundred tasks');
  await button('Memory').click();
  await page.getByText('This space is coming soon.').waitFor();
  expect([await bar.textContent(), await bar.getAttribute('data-scrolled')]).toEqual(['', null]);
  await button('Routines').click();
  await expect.poll(() => bar.textContent()).toBe('Five hundred tasks');
  await page.mouse.move(700, 400);
  await page.mouse.wheel(0, -490);
  await expect.poll(() => bar.textContent()).toBe('');
});

it('opens the places by number, and shows the numbers while the key is held', async () => {
  const hint = sidebar().getByText('Ctrl 1');
  await page.keyboard.down('Control');
  await expect.poll(() => hint.getAttribute('data-visible')).toBe('true');
  await page.keyboard.press('2');
  await expect.poll(() => button('Routines').getAttribute('aria-current')).not.toBeNull();
  await page.keyboard.press('5');
  await heading('To-dos').waitFor();
  await page.keyboard.press('1');
  await page.keyboard.up('Control');
  await expect.poll(() => hint.getAttribute('data-visible')).toBe('false');
  await heading('Five hundred tasks').waitFor();
});

it('lets no page show above another that moves, and scrolls by keys the one that has come', async () => {
  await button('Task 7').click();
  await heading('Task 7').waitFor();
  const tops = await page.evaluate(async () => {
    document.querySelector<HTMLElement>('[data-shell-action=back]')?.click();
    const moving = () => [...document.querySelectorAll<HTMLElement>('[data-screen-key]:not([data-role=hidden])')];
    while (moving().length < 2) await new Promise(requestAnimationFrame);
    return moving().map(({ offsetTop }) => offsetTop);
  });
  expect(tops).toEqual([0, 0]);
  await heading('Five hundred tasks').waitFor();
  await page.keyboard.press('PageDown');
  await expect.poll(() => button('Task 1').evaluate((row) => row.getBoundingClientRect().top)).toBeLessThan(0);
});

it('returns by keys to the row from which they came', async () => {
  await button('Task 9').focus();
  await page.keyboard.press('Enter');
  await heading('Task 9').waitFor();
  await page.keyboard.press('Escape');
  await expect.poll(() => button('Task 9').evaluate((row) => row.matches(':focus-visible'))).toBe(true);
});

it('begins one chat, however long the keys are held', async () => {
  const current = () => page.locator('[data-screen-key][data-role=enter]').getAttribute('data-screen-key');
  await page.keyboard.down('Control');
  await page.keyboard.down('n');
  await heading('Chat').waitFor();
  const chat = await current();
  for (let repeat = 0; repeat < 5; repeat++) await page.keyboard.down('n');
  expect(await current()).toBe(chat);
  await page.keyboard.up('n');
  await page.keyboard.up('Control');
});

it('follows a link in a text, and returns', async () => {
  await page.getByRole('link', { name: 'the first task' }).click();
  await heading('Task 1').waitFor();
  await button('Back').click();
  await heading('Chat').waitFor();

  await page.getByRole('link', { name: 'the first task' }).click();
  await page.locator('[data-detail-page-action=more]').click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await heading('Chat').waitFor();
});

it('fills the screen by a double click on either bar, and by none on their buttons', async () => {
  const width = () => page.evaluate(() => innerWidth);
  await page.locator('[data-workspace-panel-titlebar]').dblclick();
  await expect.poll(width).toBeGreaterThan(1400);
  await page.locator('[data-shell-part=top-strip]').dblclick();
  await expect.poll(width).toBe(1280);
  await toggle().dblclick();
  expect(await width()).toBe(1280);
  await sidebar().waitFor();
});

const widthOf = async (element: Locator) => Math.round((await element.boundingBox())?.width ?? 0);

async function dragBy(separator: Locator, distance: number): Promise<void> {
  const { x, y, width, height } = await placeAtRest(separator);
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + width / 2 + distance, y + height / 2, { steps: 5 });
  await page.mouse.up();
}

it('resizes sidebar and side panel by mouse and by keys, and remembers the panel’s width', async () => {
  const edge = page.getByRole('separator', { name: 'Resize sidebar' });
  await dragBy(edge, 60);
  expect(await widthOf(sidebar())).toBe(308);
  await edge.press('ArrowLeft');
  await expect.poll(() => widthOf(sidebar())).toBe(292);
  await edge.dblclick();
  await expect.poll(() => widthOf(sidebar())).toBe(248);

  await resize(1430);
  const panel = page.getByText('Details of the chat');
  await button('Details').click();
  const panelEdge = page.getByRole('separator', { name: 'Resize details' });
  await dragBy(panelEdge, -50);
  await panelEdge.press('ArrowLeft');
  const width = await widthOf(panel);
  expect(Math.abs(width - 466)).toBeLessThan(5);
  await button('Details').click();
  await panel.waitFor({ state: 'detached' });
  await button('Details').click();
  await expect.poll(() => widthOf(panel)).toBe(width);
  // The page has no room for both any more.
  await resize(900);
  await panel.waitFor({ state: 'detached' });
  await resize(1280);
});

it('gives the page a narrow window’s whole width, and lays the sidebar over it when asked', async () => {
  await button('For you').click();
  await button('Task 1').click();
  await resize(900);
  await sidebar().waitFor({ state: 'hidden' });
  await toggle().hover();
  await sidebar().waitFor();
  await page.keyboard.press('Escape');
  await sidebar().waitFor({ state: 'hidden' });
  expect(await heading('Task 1').isVisible()).toBe(true);
  await resize(1280);
  await sidebar().waitFor();
});

it('hides the sidebar until the user wants it back', async () => {
  await page.keyboard.press('Control+b');
  await sidebar().waitFor({ state: 'hidden' });
  await open();
  expect(await sidebar().isVisible()).toBe(false);
  await toggle().click();
  await sidebar().waitFor();
});

it('keeps typed text twenty pages away, and asks before it is lost', async () => {
  await button('For you').click();
  await button('Task 1').click();
  await notes().fill('Ask Tom');
  for (let task = 2; task <= 21; task++) {
    await button('Next task').click();
    await heading(`Task ${task}`).waitFor();
  }
  for (let task = 20; task >= 1; task--) {
    await button('Back').click();
    await heading(`Task ${task}`).waitFor();
  }
  expect(await notes().inputValue()).toBe('Ask Tom');
  await button('Back').click();
  await discard().getByRole('button', { name: 'Cancel' }).click();
  expect(await notes().inputValue()).toBe('Ask Tom');

  await page.evaluate(() => window.zelu?.preferences.update({ keepRunningOnClose: false }));
  pressKeys(journey.desktop, 'alt+F4');
  await discard().getByRole('button', { name: 'Cancel' }).click();
  expect(await notes().inputValue()).toBe('Ask Tom');
});

it('shows another user nothing of the last one', async () => {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await discard().getByRole('button', { name: 'Discard changes' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
  await page.keyboard.type(await askForCode(page, journey.service, 'grace@example.com'));
  await waitForUser(page, 'grace');
  await heading('Five hundred tasks').waitFor();
  expect(await page.locator('[data-screen-key]').count()).toBe(1);
  await button('Memory').click();
  await button('For you').click();
  await heading('Five hundred tasks').waitFor();
});

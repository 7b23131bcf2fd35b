import { chromium, type Page } from 'playwright-core';
import { afterEach, beforeAll, expect, it } from 'vitest';
import { takeClock } from '../../support/clock.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit } from '../../support/kit.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** Notices, dialogs, menus and pictures on the kit page, in a real window. */

const journey = prepareJourneys({ isContinued: true, withMotion: true });
let page: Page;

beforeAll(async () => {
  ({ page } = await Kit.open(journey));
});
afterEach(async ({ task }) => {
  // What a failed journey left open would cover the next.
  if (task.result?.state === 'fail') for (let layer = 0; layer < 3; layer++) await page.keyboard.press('Escape');
});

const { button, press } = within(() => page);
const notice = (text: string) => page.locator('[data-zelu-toast]', { hasText: text });
const dialog = () => page.getByRole('alertdialog');
const answers = () => page.getByText('Last answers').textContent();
const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);

it('keeps the notice of a failed action, with its button ready again', async () => {
  await press('Failure');
  const failure = notice('could not be saved');
  const retry = failure.getByRole('button', { name: 'Retry' });
  const isBusy = await retry.evaluate(async (element: HTMLButtonElement) => {
    element.click();
    await null;
    return element.disabled;
  });
  expect(isBusy).toBe(true);
  await retry.click();
  await failure.waitFor({ state: 'detached' });
});

it('turns a loading notice into its result at the same place', async () => {
  await press('Loading');
  await press('Without end');
  const second = page.locator('[data-zelu-toast]').nth(1);
  await second.getByText('Sending the recap').waitFor();
  await press('Its result');
  await second.getByText('Recap sent').waitFor();
  await notice('needs access').getByRole('button', { name: 'Dismiss' }).click();
});

it('lets notices wait while the user is in another window, unless they count without the focus', async () => {
  const devTools = await page.context().newCDPSession(page);
  const emulateFocus = (enabled: boolean) => devTools.send('Emulation.setFocusEmulationEnabled', { enabled });
  await emulateFocus(false);
  const other = await chromium.launch({
    headless: false,
    executablePath: process.env.ZELU_TEST_CHROMIUM,
    args: ['--no-sandbox'],
    env: process.env as Record<string, string>,
  });
  await other.newPage();
  await until(async () => !(await page.evaluate(() => document.hasFocus())), 'another window with the focus');
  // A real click would bring the window back.
  const tell = (name: string) => button(name).dispatchEvent('click');
  const toggle = () => page.getByRole('checkbox', { name: 'Count without the focus' }).dispatchEvent('click');

  const pass = await takeClock(page);
  const goesInTime = (text: string) =>
    until(async () => {
      await pass(1000);
      return (await notice(text).count()) === 0;
    }, `the end of the notice "${text}"`);

  await tell('Warning');
  await notice('muted').waitFor();
  await pass(60_000);
  expect(await notice('muted').count()).toBe(1);
  await toggle();
  await goesInTime('muted');
  await toggle();

  await tell('Info');
  await notice('3 new results').waitFor();
  await pass(60_000);
  expect(await notice('3 new results').count()).toBe(1);
  await other.close();
  await goesInTime('3 new results');
  await emulateFocus(true);
});

it('keeps notices within reach of pointer and screen readers while a dialog is open', async () => {
  await press('With a footer');
  await page.getByRole('dialog').waitFor();
  // The dialog keeps pointer and screen readers from the button.
  await page.getByText('Success', { exact: true }).dispatchEvent('click');
  await notice('Recap saved').getByRole('button', { name: 'Open' }).click();
  await notice('Recap saved').waitFor({ state: 'detached' });
  expect(await page.getByRole('dialog').getAttribute('data-state')).toBe('visible');
  await press('Cancel');
});

it('asks one question after the other in the same dialog, each with the focus on Cancel', async () => {
  await press('Two at once');
  const element = await dialog().elementHandle();
  await expect.poll(focused).toBe('Cancel');
  await press('OK');
  await dialog().getByText('Second question?').waitFor();
  await expect.poll(focused).toBe('Cancel');
  expect(await element?.isVisible()).toBe(true);
  await page.keyboard.press('Escape');
  await until(async () => (await answers())?.includes('true, false'));
  await expect.poll(focused).toBe('Two at once');
});

it('asks above an open dialog, which stays', async () => {
  await press('With a footer');
  await press('Delete note');
  await dialog().getByText('Delete the note?').waitFor();
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
  expect([await page.getByRole('dialog').getAttribute('data-state'), await focused()]).toEqual(['visible', 'Delete note']);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await focused()).toBe('With a footer');
});

it('takes no blanks in a prompt, and no Enter that ends a composition', async () => {
  await press('Prompt');
  await expect.poll(focused).toBe('Rename this chat');
  await page.keyboard.type('   ');
  await page.keyboard.press('Enter');
  expect(await button('OK').isDisabled()).toBe(true);

  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Input.imeSetComposition', { text: 'かいぎ', selectionStart: 3, selectionEnd: 3 });
  await page.keyboard.press('Enter');
  expect(await dialog().getAttribute('data-state')).toBe('visible');
  await devTools.send('Input.insertText', { text: '会議' });
  await page.keyboard.press('Enter');
  await until(async () => (await answers())?.includes('"会議"'));
});

it('shows all of a long question and both buttons in a low window', async () => {
  await page.setViewportSize({ width: 680, height: 600 });
  await press('Long text');
  await dialog().and(page.locator('[data-state=visible]')).waitFor();
  for (const name of ['Cancel', 'Delete']) {
    const box = await button(name).boundingBox();
    expect((box?.y ?? Infinity) + (box?.height ?? 0)).toBeLessThan(600 - 24);
  }
  const rest = await dialog().evaluate((element) => {
    const body = [...element.children].find((each) => each.scrollHeight > each.clientHeight + 1);
    body?.scrollTo(0, body.scrollHeight);
    const text = element.querySelector('[data-text-selectable]')?.getBoundingClientRect();
    return (text?.bottom ?? Infinity) - (body?.getBoundingClientRect().bottom ?? 0);
  });
  expect(rest).toBeLessThanOrEqual(0);
  await press('Cancel');
  await page.setViewportSize({ width: 1200, height: 800 });
});

it('lets a context menu leave before the next opens at the pointer', async () => {
  const x = 260;
  await page
    .locator('#Menus')
    .getByText('Weekly planning')
    .click({ button: 'right', position: { x: 30, y: 10 } });
  await page.getByRole('menuitem', { name: 'Open Weekly planning' }).waitFor();
  await page
    .locator('#Menus')
    .getByText('Budget draft questions')
    .click({ button: 'right', position: { x, y: 10 } });
  await page.getByRole('menuitem', { name: 'Open Budget draft questions' }).waitFor();
  const row = await page.getByText('Budget draft questions', { exact: true }).boundingBox();
  const menu = await page.getByRole('menu').boundingBox();
  expect(Math.round((menu?.x ?? 0) - (row?.x ?? 0))).toBe(x);
  await page.keyboard.press('Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });
});

it('moves a menu along with its button', async () => {
  await press('More about Hiring sync');
  const menu = page.getByRole('menu');
  await menu.and(page.locator('[data-state=open]')).waitFor();
  await menu.evaluate((panel) => Promise.all(panel.getAnimations().map(({ finished }) => finished)));
  const before = await menu.boundingBox();
  await page.locator('.kit-chats').evaluate((list) => list.scrollBy(0, 20));
  await until(async () => Math.round((before?.y ?? 0) - ((await menu.boundingBox())?.y ?? 0)) === 20, 'the menu to follow');
  await page.keyboard.press('Escape');
  await menu.waitFor({ state: 'detached' });
  await expect.poll(focused).toBe('More about Hiring sync');
  expect(await button('More about Hiring sync').getAttribute('aria-expanded')).toBe(null);
});

it('gives menus and sub-menus to the keyboard, and the focus back', async () => {
  await page.mouse.move(0, 0);
  await button('Actions').focus();
  for (const [key, row] of [
    ['Enter', 'Rename'],
    ['m', 'Move to'],
    ['ArrowRight', 'Inbox'],
    ['Escape', 'Move to'],
    ['ArrowRight', 'Inbox'],
    ['ArrowUp', 'Older'],
    ['ArrowRight', 'Inbox'],
    ['ArrowDown', 'Lisbon launch'],
    ['Enter', 'Actions'],
  ] as const) {
    await page.keyboard.press(key);
    await until(async () => (await focused()) === row, `${row} after ${key}`);
  }
  await page.getByText('Commands: Lisbon launch was chosen').waitFor();
});

it('closes a menu by the button that has opened it', async () => {
  for (const name of ['Actions', 'Account']) {
    await press(name);
    await page.getByRole('menu').waitFor();
    await press(name);
    await page.getByRole('menu').waitFor({ state: 'detached' });
    expect(await button(name).getAttribute('data-state')).toBe('closed');
  }
});

it('lets the user type at once into what a menu row has put in its place', async () => {
  await button('More about Weekly planning').press('Enter');
  await page.getByRole('menuitem', { name: 'Rename' }).press('Enter');
  await expect.poll(focused).toBe('New name');
  await page.keyboard.press('Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await expect.poll(focused).toBe('More about Weekly planning');
});

it('shows pictures once they are there, reports the others, and keeps no object URL', async () => {
  await page.evaluate(() => {
    const held = new Set<string>();
    const { createObjectURL, revokeObjectURL } = URL;
    URL.createObjectURL = (blob) => {
      const url = createObjectURL(blob);
      held.add(url);
      return url;
    };
    URL.revokeObjectURL = (url) => {
      held.delete(url);
      revokeObjectURL(url);
    };
    Object.assign(window, { held });
  });
  await press('Show the pictures');
  const captions = page.locator('#Images figcaption');
  await until(async () => !(await captions.allTextContents()).join().includes('loading'), 'the end of all loading');
  expect(await captions.allTextContents()).toEqual(['Stored: shown', 'Late: shown', 'Missing: failed', 'Unsafe: failed']);
  expect(await page.locator('#Images img').evaluateAll((all) => all.map((each) => getComputedStyle(each).opacity))).toEqual([
    '1',
    '1',
    '0',
    '0',
  ]);
  await press('Remove the pictures');
  await press('Show the pictures');
  await press('Remove the pictures');
  await until(() => page.evaluate(() => (window as never as { held: Set<string> }).held.size === 0), 'the release of all pictures');
});

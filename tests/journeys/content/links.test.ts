import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit } from '../../support/kit.ts';

/** Links of outside origin on the kit page, in a real window: none may run code, open a window or replace the page. */

const journey = prepareJourneys({ isContinued: true });
let page: Page;

beforeAll(async () => {
  ({ page } = await Kit.open(journey));
});

it('leads from a card row to its task', async () => {
  await page.getByRole('button', { name: 'Card row of a task' }).click();
  await page.getByText('followed last: detail:task#t1').waitFor();
});

it('draws links that would run code or leave for another host as plain text', async () => {
  const words = await page.locator('#Links a').allTextContents();
  expect(words).toEqual(['a web page', 'a relative page', 'a place on this page', 'a task']);
  expect(await page.title()).not.toBe('hacked');
});

it('shows no address for the link under the mouse or the focus, which still leads there', async () => {
  const link = page.getByRole('link', { name: 'a place on this page' });
  const address = await link.getAttribute('href');
  const seen = [];
  for (const approach of [() => link.hover(), () => link.focus()]) {
    await approach();
    seen.push(await link.getAttribute('href'));
  }
  expect(seen).toEqual([null, null]);
  await link.press('Enter');
  await expect.poll(() => new URL(page.url()).hash).toBe(address);
  await page
    .locator('#Links')
    .getByText('An answer may link')
    .hover({ position: { x: 1, y: 1 } });
  await link.blur();
});

it('keeps the address out when a menu opens over a link and closes again', async () => {
  const link = page.getByRole('link', { name: 'a place on this page' });
  await link.evaluate((anchor) => {
    const seen: unknown[] = [];
    Object.assign(window, { seen });
    for (const type of ['contextmenu', 'auxclick', 'keydown']) anchor.addEventListener(type, () => seen.push(anchor.getAttribute('href')));
  });
  await link.click({ button: 'right' });
  await link.press('Escape');
  expect(await page.evaluate(() => Reflect.get(window, 'seen'))).toEqual([null, null, null]);
  await link.blur();
});

it('offers the browser’s own menu nowhere', async () => {
  const offersMenu = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element) => element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true })));
  expect([await offersMenu('#Links a'), await offersMenu('#Links p'), await offersMenu('#Fields input')]).toEqual([false, false, false]);
});

it('opens no window and keeps the page, with whatever button and key a link is pressed that nobody handles', async () => {
  await page.evaluate(() => {
    Object.assign(window, { isSame: true });
    for (const anchor of document.querySelectorAll('[data-zelu-deeplink]')) anchor.removeAttribute('data-zelu-deeplink');
  });
  // Always moving parts of the kit would make each click wait for the next frame.
  await page.addStyleTag({ content: '.kit-page > section:not(#Links) { display: none }' });
  const address = page.url();
  let pressed = '';
  const opened = new Set<string>();
  page.context().on('page', () => opened.add(pressed));
  page.on('framenavigated', () => opened.add(pressed));
  for (const link of ['a web page', 'a relative page', 'a task']) {
    for (const button of ['left', 'middle', 'right'] as const) {
      for (const modifiers of [[], ['Control'], ['Shift'], ['Alt'], ['Meta'], ['Control', 'Shift']] as const) {
        pressed = `${link}, ${button} ${modifiers.join('+')}`;
        await page.getByRole('link', { name: link }).click({ button, modifiers: [...modifiers] });
      }
    }
  }
  await page.getByRole('button', { name: 'Research source' }).click();
  await page.waitForTimeout(500);
  expect([...opened]).toEqual([]);
  expect([page.context().pages().length, page.url(), await page.evaluate(() => 'isSame' in window)]).toEqual([1, address, true]);
});

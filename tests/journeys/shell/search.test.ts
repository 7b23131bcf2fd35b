import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { remind } from '../../support/todos.ts';

/** Finding files and places with one keystroke. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const palette = () => page.getByRole('dialog', { name: 'Global search' });
const rows = () => palette().getByRole('option');
const titles = () => rows().evaluateAll((all) => all.map((row) => row.querySelector('span > span')?.textContent));
const selected = () => palette().getByRole('option', { selected: true }).locator('span > span').first().textContent();

const addFile = (name: string, text: string) =>
  page.evaluate(
    ([fileName = '', text]) =>
      window.zelu?.resource.upload({
        fileName,
        resType: 'md',
        resFrom: 'uploads',
        resFromId: '0',
        content: new TextEncoder().encode(text),
      }),
    [name, text],
  );

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  for (const name of ['Budget.md', 'Packing list.md', 'Minutes.md'])
    expect(
      await addFile(name, `What ${name} says.\n\n${name === 'Budget.md' ? 'The ferry costs 12 euros.' : 'Nothing else.'}`),
    ).toMatchObject({ ok: true });
});

it('lists the newest files at once, and by a word that stands only inside a file that file above the commands', async () => {
  await page.keyboard.press('Control+k');
  await expect.poll(titles).toEqual(['Minutes.md', 'Packing list.md', 'Budget.md']);
  await page.keyboard.type('ferry');
  await expect.poll(titles).toEqual(['Budget.md']);
  expect(await rows().textContent()).toContain('The ferry costs 12 euros.');
  await page.keyboard.press('Control+a');
  await page.keyboard.type('list');
  await expect.poll(titles).toEqual(['Packing list.md', 'Listening recaps']);
  await page.keyboard.press('ArrowDown');
  expect(await selected()).toBe('Listening recaps');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  await palette().waitFor({ state: 'detached' });
  await expect.poll(() => page.getByRole('button', { name: 'Files', exact: true }).getAttribute('aria-current')).not.toBeNull();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('closes by Escape, by the same keys and by a click beside it, and goes nowhere', async () => {
  await page.getByRole('button', { name: 'Memory', exact: true }).click();
  for (const close of [() => page.keyboard.press('Escape'), () => page.keyboard.press('Control+g'), () => page.mouse.click(5, 400)]) {
    await page.getByRole('button', { name: 'Search', exact: true }).click();
    await palette().waitFor();
    // It heeds what is pressed beside it from its first picture on.
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
    await close();
    await palette().waitFor({ state: 'detached' });
  }
  expect(await page.getByRole('button', { name: 'Memory', exact: true }).getAttribute('aria-current')).not.toBeNull();
});

it('opens nothing that a dialog would hide', async () => {
  const settings = page.getByRole('dialog', { name: 'Settings' });
  await page.keyboard.press('Control+,');
  await settings.waitFor();
  for (const keys of ['Control+k', 'Control+1', 'Control+n']) await page.keyboard.press(keys);
  expect([await palette().count(), await page.locator('[data-route-id=memory][aria-current]').count()]).toEqual([0, 1]);
  await page.keyboard.press('Escape');
  await settings.waitFor({ state: 'detached' });
});

it('still finds places when the service refuses the files, and says so where there are none', async () => {
  await journey.service.control('switch', { refuse: { route: 'Memory.fetchMemoryFiles', times: 20 } });
  await page.keyboard.press('Control+k');
  await page.keyboard.type('recaps');
  await expect.poll(titles).toEqual(['Listening recaps']);
  await page.keyboard.type(' of 1999');
  await palette().getByText("Couldn't load results. Try again.").waitFor();
  await page.keyboard.press('Escape');
  await journey.service.control('switch', { refuse: null });
});

it('lists the newest files again after a restart while no server answers', async () => {
  // Now and then, Chromium loses what a page stores in its last moment.
  await page.evaluate(() => dispatchEvent(new Event('pagehide')));
  await journey.service.stop();
  page = await (await journey.restart()).page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await page.keyboard.press('Control+k');
  await expect.poll(titles).toEqual(['Minutes.md', 'Packing list.md', 'Budget.md']);
  await page.keyboard.press('Escape');
  await journey.restartService();
});

it('shows for five seconds that a reminder is due, and takes the notice back when the user logs out', async () => {
  const notice = (content: string) => page.locator('[data-zelu-toast]').filter({ hasText: content });
  expect(await remind(page, 'Stretch')).toBe(0);
  await notice('Stretch').waitFor();
  await notice('Stretch').waitFor({ state: 'detached', timeout: 15_000 });
  await remind(page, 'Call Ana');
  await notice('Call Ana').waitFor();
  await page.evaluate(() => window.zelu?.auth.logout());
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor({ state: 'detached' });
  await expect.poll(() => notice('Call Ana').count()).toBe(0);
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Budget.md');
});

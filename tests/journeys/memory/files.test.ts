import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { waitForUser } from '../../support/account.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';
import { within } from '../../support/within.ts';

/** Everything that the user has given Zelu or got from it, in one place. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  for (const window of [page, other]) await waitForUser(window);
  await journey.service.control('switch', { taskPace: 100 });
});

const main = (window = page) => window.locator('section[data-route-id="memory.file"]');
const { button } = within(() => page);
const rows = (window = page) => main(window).locator('[data-appearance=directory]:visible');
const row = (name: string, window = page) => rows(window).filter({ hasText: name });
const chooseTab = (name: string, window = page) => main(window).getByRole('tab', { name }).click();

const openFiles = (window = page) => openLink(window, 'zelu://memory/files');

async function openMenu(): Promise<void> {
  await main().getByRole('button', { name: 'More' }).click();
}

async function choose(name: string): Promise<void> {
  await openMenu();
  await page.getByRole('menuitem', { name }).click();
}

it('lists what was attached in a chat, also in another window', async () => {
  await openFiles(other);
  await chooseTab('Uploads', other);
  await other.getByText('No files here').waitFor();
  await page.getByRole('button', { name: 'New chat' }).click();
  const picture = await sharp({ create: { width: 600, height: 400, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();
  await page.locator('input[type=file]').setInputFiles([
    { name: 'Harbour.md', mimeType: 'text/markdown', buffer: Buffer.from('# Harbour\n\nThe ferry to Lisbon leaves at seven.') },
    { name: 'Pier.png', mimeType: 'image/png', buffer: picture },
  ]);
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('Please keep this, and look at https://example.com/harbour for the times.');
  await pressSend(field);
  await row('Harbour.md', other).waitFor();

  await openFiles();
  await chooseTab('Links');
  await row('example.com/harbour').waitFor();
  await chooseTab('Photos');
  await row('Pier.png').waitFor();
  await chooseTab('Recents');
  await expect.poll(() => rows().count()).toBe(3);
  await shootAll(page, 'files');
});

it('tells where a text comes from, and keeps a version of each change', async () => {
  await sendMessage(page, 'Collect everything about Lisbon');
  await button('Accept').click();
  await page.getByText('Lisbon.md').first().waitFor();
  await openFiles();
  await row('Lisbon.md').click();
  await main().getByText('“Collect everything about Lisbon”').waitFor();
  await shootAll(page, 'text');
  await choose('Source');
  await button('Edit').click();
  await page.getByRole('textbox', { name: 'Edit text' }).click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type(' Hurry!');
  await button('Save').click();
  await main().getByText('Hurry!').waitFor();
  await openMenu();
  await page.getByRole('menuitem', { name: 'Versions' }).hover();
  await page.getByRole('menuitem', { name: 'v2 · Saved edit · Current' }).waitFor();
  await shoot(page, 'versions');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
});

it('answers a question about an open file from this file', async () => {
  await button('Back').click();
  await row('Harbour.md').click();
  await button('Ask Zelu').click();
  const field = page.getByRole('textbox', { name: /Zelu$/ });
  await field.fill('What does it say about Lisbon?');
  await pressSend(field);
  await page.getByRole('complementary', { name: 'Ask Zelu' }).getByText('leaves at seven').waitFor();
  await shoot(page, 'asked');
});

it('keeps a file that the service doesn’t delete, and says so', async () => {
  await journey.service.control('switch', { refuse: { route: 'Memory.deleteMemoryFile', code: 1 } });
  await choose('Delete file');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete file' }).click();
  await page.locator('[data-zelu-toast]').getByText('File action failed.').waitFor();
  await main().getByRole('heading', { name: 'Harbour.md' }).waitFor();
});

it('forgets a deleted file everywhere', async () => {
  await choose('Delete file');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete file' }).click();
  await row('Lisbon.md').waitFor();
  for (const window of [page, other]) await row('Harbour.md', window).waitFor({ state: 'detached' });
  await page.keyboard.press('Control+k');
  await page.getByRole('searchbox').fill('Harbour');
  await page.getByRole('option', { name: 'example.com/harbour' }).waitFor();
  await expect.poll(() => page.getByRole('option', { name: /^Harbour.md/ }).count()).toBe(0);
  await page.keyboard.press('Escape');
  await page.locator('[data-chat-session-id]', { hasText: 'Please keep this' }).click();
  await page.getByRole('main').getByRole('button', { name: 'Harbour.md' }).first().click();
  await page.getByText('This resource has been deleted.').waitFor();
});

it('shows pictures and tables as large as the page', async () => {
  await storeText(page, 'Costs.csv', 'Month,Hotel,Flight\nMay,410,180\nJune,520,240\n');
  for (const [name, content] of [
    ['Costs.csv', main().locator('table:visible')],
    ['Pier.png', main().locator('img:visible')],
  ] as const) {
    await openFiles();
    await row(name).click();
    await content.first().waitFor();
    await shootAll(page, name);
  }
});

it('has each file once, however many there are and come', async () => {
  for (let each = 100; each < 250; each++) await storeText(other, `Menu ${each}.txt`, 'Soup');
  await openFiles();
  await button('Sort by: Recently updated').click();
  await page.getByRole('menuitemradio', { name: 'Title A-Z' }).click();
  const more = main().getByRole('button', { name: 'Load more' });
  await more.click();
  await expect.poll(() => rows().count()).toBe(100);
  await storeText(other, 'Apples.txt', 'Green');
  await row('Apples.txt').waitFor();
  // The new row has pushed another one out of the first page, which stays in the list.
  for (const count of [151, 155]) {
    await more.click();
    await expect.poll(() => rows().count()).toBe(count);
  }
  const titles = await rows().allTextContents();
  expect(new Set(titles).size).toBe(titles.length);

  // The list stands where it was after a look into a file.
  await row('Menu 230.txt').click();
  await main().getByRole('heading', { name: 'Menu 230.txt' }).waitFor();
  await button('Back').click();
  await row('Menu 230.txt').waitFor();
  expect(await row('Menu 230.txt').evaluate((element) => element.getBoundingClientRect().top)).toBeGreaterThan(0);
  expect(await row('Menu 230.txt').evaluate((element) => element.getBoundingClientRect().bottom)).toBeLessThan(900);
});

it('says that files can’t be read, and reads them when asked again', async () => {
  await journey.service.stop();
  await chooseTab('Photos');
  await page.getByText('Could not load files').waitFor();
  await shootAll(page, 'failed');
  await journey.restartService();
  await button('Retry').click();
  await row('Pier.png').waitFor();
  await chooseTab('Links');
  await row('example.com/harbour').waitFor();
  await shootAll(page, 'links');
  await journey.service.control('line', { delay: 10_000 });
  await chooseTab('Notes');
  await main().locator('[aria-busy=true]').first().waitFor();
  await shootAll(page, 'loading');
  await journey.service.control('line', {});
  await chooseTab('Recents');
  await row('Lisbon.md').waitFor();
  await expect.poll(() => row('Harbour.md').count()).toBe(0);
});

import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { shoot } from '../../support/shots.ts';
import { storeText } from '../../support/stored-files.ts';
import { until } from '../../support/wait.ts';

/** What the page of a file can do with it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let downloads: string;
/** The file that names what the user's browser was given to open. */
let addresses: string;
let file: string;

const TEXT = `The ferry to Brindle leaves at *seven*.

## To bring

- Tickets, two
- The map of the [harbour](https://example.com/harbour)

## Times

| Pier | Leaves |
|---|--:|
| North | 7:00 |
| South | 9:30 |
`;

beforeAll(async () => {
  downloads = join(journey.home.directory, 'Downloads');
  mkdirSync(downloads);
  process.env.HOME = journey.home.directory;
  addresses = join(journey.home.directory, 'addresses');
  await storeSession(journey.service, journey.home);
  const userBrowser = join(projectRoot, 'tests', 'support', 'browser.sh');
  page = await journey.start({ ZELU_BROWSER: userBrowser, JOURNEY_ADDRESSES: addresses }).page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await waitForUser(page);
  file = await storeText(page, 'Harbour.md', TEXT);
});

const main = () => page.getByRole('main');

const goBack = () => page.getByRole('button', { name: 'Back' }).click();

const openMenu = () => page.getByRole('region', { name: 'Workbench' }).getByRole('button', { name: 'More' }).click();

async function choose(name: string): Promise<void> {
  await openMenu();
  await page.getByRole('menuitem', { name }).click();
}

/** That of somebody without an account. */
async function openBrowser(): Promise<Page> {
  const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  journey.endsWith(() => browser.close());
  return browser.newPage();
}

async function save(): Promise<void> {
  const dialog = await shellWindow(page, 'the save dialog');
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
}

it('shows a file with its name and what it holds', async () => {
  await openLink(page, `zelu://resource?id=${file}`);
  await main().getByRole('heading', { name: 'Harbour.md' }).waitFor();
  await main().getByRole('cell', { name: '7:00' }).waitFor();
  await shoot(page, 'file');
  await openMenu();
  await shoot(page, 'menu');
  await page.keyboard.press('Escape');
});

it('scrolls by keys as soon as it is there', async () => {
  await goBack();
  await page.setViewportSize({ width: 680, height: 360 });
  await openLink(page, `zelu://resource?id=${file}`);
  const last = main().getByRole('cell', { name: '9:30' });
  await last.waitFor();
  await page.keyboard.press('End');
  await expect.poll(async () => (await last.boundingBox())?.y).toBeLessThan(340);
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('saves it as it is, and as a PDF', async () => {
  await choose('Download');
  await save();
  await page.getByText('File saved.').waitFor();
  expect(readFileSync(join(downloads, 'Harbour.md'), 'utf8')).toBe(TEXT);

  await choose('Save as PDF');
  await save();
  await page.getByText('PDF saved.').waitFor();
  expect(readFileSync(join(downloads, 'Harbour.pdf'), 'latin1')).toMatch(/^%PDF/);
});

it('gives a link by which everybody sees it', async () => {
  await page.getByRole('button', { name: 'Share' }).click();
  await page.getByRole('menuitem', { name: 'Copy share link' }).click();
  await page.getByText('Share link copied.').waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.press('Control+v');
  const address = await page.getByRole('dialog', { name: 'Global search' }).locator('input').inputValue();
  await page.keyboard.press('Escape');
  const visitor = await openBrowser();
  await visitor.goto(address);
  await visitor.getByRole('cell', { name: '7:00' }).waitFor();
});

it("opens it in the user's own browser, and in no other", async () => {
  await choose('Open');
  const address = await until(() => existsSync(addresses) && readFileSync(addresses, 'utf8').trim(), 'the browser');
  const browser = await openBrowser();
  await browser.goto(address);
  await browser.getByRole('cell', { name: '7:00' }).waitFor();
  await browser.reload();
  await browser.getByRole('cell', { name: '7:00' }).waitFor();

  const other = await openBrowser();
  await other.goto(address);
  await other.getByRole('heading', { name: 'This link has expired.' }).waitFor();
});

it('corrects a word where it stands, in a new version', async () => {
  await main().getByText('seven').dblclick();
  await main().getByText('seven').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Corrected text' }).fill('eight');
  await shoot(page, 'correction');
  await page.keyboard.press('Enter');
  await main().getByText('eight').waitFor();
  await openMenu();
  await page.getByRole('menuitem', { name: 'Versions' }).hover();
  await page.getByRole('menuitem', { name: /^v2 .*Current$/ }).waitFor();
  await shoot(page, 'versions');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
});

it('says when the service refuses to delete it, and keeps it', async () => {
  await journey.service.control('switch', { refuse: { route: 'Resource.deleteResource' } });
  await choose('Delete file');
  const question = page.getByRole('alertdialog', { name: 'Delete “Harbour.md”?' });
  await shoot(page, 'delete');
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('File action failed.').waitFor();
  await shoot(page, 'delete-refused');
  await question.waitFor({ state: 'hidden' });
  await main().getByRole('cell', { name: '7:00' }).waitFor();

  await choose('Delete file');
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.locator('[data-home-feed]').waitFor();
  await openLink(page, `zelu://resource?id=${file}`);
  await page.getByText("Couldn't load this resource.").waitFor();
  await shoot(page, 'gone');
});

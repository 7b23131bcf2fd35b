import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { waitForUser } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { isFading } from '../../support/colors.ts';
import { pdf, picture, recording, slideDeck, type TestFile, text, wordDocument, workbook } from '../../support/documents.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** A user attaches files of every kind to a chat, and presses each. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let downloads: string;

beforeAll(async () => {
  downloads = join(journey.home.directory, 'Downloads');
  mkdirSync(downloads);
  process.env.HOME = journey.home.directory;
  [page] = await openTwoWindows(journey);
  await waitForUser(page);
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.setViewportSize({ width: 1200, height: 800 });
  await page.getByRole('button', { name: 'New chat' }).click();
});

async function attach(...files: readonly TestFile[]): Promise<void> {
  await page
    .locator('input[type=file]')
    .last()
    .setInputFiles([...files]);
  await expect.poll(() => page.getByRole('button', { name: /^Remove attachment/ }).count()).toBe(files.length);
  await page.getByRole('textbox', { name: /Zelu$/ }).fill('Keep this');
  // It can be pressed as soon as all of them are stored.
  await page.getByRole('button', { name: 'Send', exact: true }).click();
}

async function open(name: string): Promise<void> {
  await page.getByRole('button', { name: `Open: ${name}` }).click();
  await page.getByRole('heading', { name, level: 1 }).waitFor();
}

const goBack = () => page.getByRole('button', { name: 'Back' }).click();

/** The page in the frame of a file. */
const framed = () => page.locator('iframe').contentFrame();

/** Just after the frame is drawn, Chromium still hands what the pointer does to the page around it. */
async function pressInFrame(name: string): Promise<void> {
  const link = framed().getByRole('link', { name });
  const isReached = async () => {
    await link.hover();
    return link.evaluate((element) => element.matches(':hover'));
  };
  await expect.poll(isReached).toBe(true);
  await link.click();
}

/** One page slides away as the next comes in, and neither is in its place until then. */
const pageIsAtRest = () => expect.poll(() => page.evaluate(isFading)).toBe(false);

const DECK = `<!doctype html><title>Harbour</title><h1>First slide</h1><a href="https://example.com/">A web site</a>
<button onclick="document.querySelector('h1').textContent = 'Second slide'">Next</button>
<input><script>setInterval(() => document.querySelector('input').focus(), 10); console.log('The deck plays')</script>`;

const paragraphs = Array.from({ length: 80 }, (_, index) => `Paragraph ${index} of the outline.`);

it('takes files of every kind', async () => {
  await attach(
    workbook('Budget.xlsx', { Costs: [['Item', 'Sum'], ...paragraphs.map((text, index) => [text, index])], People: [['Name'], ['Ana']] }),
    await wordDocument('Outline.docx', 'Role outline', paragraphs, 'https://example.com/'),
    await slideDeck('Plan.pptx', [['Where we stand', 'Two of three'], ['What is next']]),
    pdf('Offer.pdf', 'An offer\nfor the hall\nand the garden'),
    { ...pdf('Damaged.pdf', ''), buffer: Buffer.from('%PDF-1.4') },
    await picture('Wall.png', 300, 200),
    recording('Talk.wav', 60),
    text('Harbour.html', DECK),
  );
});

it('shows a workbook with a tab for each sheet, and its header while it scrolls', async () => {
  await open('Budget.xlsx');
  const header = page.getByRole('columnheader', { name: 'Item' });
  await page.getByRole('cell', { name: 'Paragraph 79 of the outline.' }).scrollIntoViewIfNeeded();
  expect((await header.boundingBox())?.y).toBeGreaterThan(0);
  await shoot(page, 'table');
  await page.getByRole('tab', { name: 'People' }).click();
  await page.getByRole('cell', { name: 'Ana' }).waitFor();
  await goBack();
});

it('shows a Word document in its full height, which no link replaces', async () => {
  await open('Outline.docx');
  await expect.poll(async () => (await page.locator('iframe').boundingBox())?.height).toBeGreaterThan(2000);
  await pressInFrame('A web site');
  await framed().getByRole('heading', { name: 'Role outline' }).waitFor();
  await shoot(page, 'document');
  // Who comes back to it reads on where they were.
  const top = async () => Math.round(((await page.locator('iframe').boundingBox())?.y ?? 0) / 10);
  const before = await top();
  expect(before).toBeLessThan(-100);
  const address = await page.locator('iframe').getAttribute('src');
  await openLink(page, 'zelu://resource?id=missing');
  await page.locator('iframe').waitFor({ state: 'hidden' });
  await goBack();
  await expect.poll(() => page.locator('iframe').getAttribute('src')).not.toBe(address);
  await framed().getByRole('heading', { name: 'Role outline' }).waitFor();
  expect(await top()).toBe(before);
  await pressInFrame('To the beginning');
  await expect.poll(top).toBeGreaterThan(0);
  await goBack();
});

it('shows the texts of slides', async () => {
  await open('Plan.pptx');
  await page.getByRole('heading', { name: 'What is next' }).waitFor();
  await goBack();
});

it('draws a PDF, whose links ask first, and which stays while the user looks at something else', async () => {
  await open('Offer.pdf');
  await framed().getByText('An offer').waitFor();
  await pageIsAtRest();
  await shootAll(page, 'pdf');
  // By keys, the pages together are one stop, and each link is another.
  await page.getByRole('region', { name: 'Workbench' }).getByRole('button', { name: 'More' }).focus();
  await page.keyboard.press('Tab');
  await expect
    .poll(() =>
      framed()
        .locator('.scroller')
        .evaluate((pages) => pages === document.activeElement),
    )
    .toBe(true);
  await page.keyboard.press('Tab');
  await expect
    .poll(() =>
      framed()
        .getByRole('link')
        .evaluate((link) => link === document.activeElement),
    )
    .toBe(true);
  await page.keyboard.press('Enter');
  const question = page.getByRole('alertdialog', { name: 'Open external link?' });
  await question.getByText('example.com').waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  const frame = await page.locator('iframe').elementHandle();
  await openLink(page, 'zelu://resource?id=missing');
  await page.locator('iframe').waitFor({ state: 'hidden' });
  await goBack();
  await page.locator('iframe').waitFor();
  expect(await frame?.isVisible()).toBe(true);
});

it('lets the user copy from a PDF, and enlarge it', async () => {
  // The page has room on both sides.
  await page.setViewportSize({ width: 1440, height: 900 });
  await expect
    .poll(() =>
      framed()
        .locator('.page')
        .evaluate((sheet) => Math.round(sheet.clientWidth)),
    )
    .toBe(991);
  const lines = ['for the hall', 'and the garden'].map((line) => framed().getByText(line));
  // In its new width, the page is drawn anew.
  for (const line of lines) await line.waitFor();
  await pageIsAtRest();
  const [first, last] = await Promise.all(lines.map((line) => line.boundingBox()));
  if (!first || !last) throw new Error('One of the lines can not be seen');
  await page.mouse.move(first.x + 1, first.y + first.height / 2);
  await page.mouse.down();
  await page.mouse.move(last.x + last.width - 1, last.y + last.height / 2, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press('Control+c');
  const width = async () => (await framed().getByText('for the hall').boundingBox())?.width ?? 0;
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await expect.poll(width).toBeGreaterThan(first.width * 1.1);
  // What the pointer is on stays there, also as the page outgrows the window.
  for (let turn = 0; turn < 4; turn++) await page.mouse.wheel(0, -100);
  await expect.poll(width).toBeGreaterThan(first.width * 2);
  const large = await framed().getByText('and the garden').boundingBox();
  expect(((large?.x ?? 0) + (large?.width ?? 0) - last.x - last.width) / last.width).toBeCloseTo(0, 1);
  // Who turns further than the smallest size needs not turn all of it back.
  for (let turn = 0; turn < 40; turn++) await page.mouse.wheel(0, 100);
  await expect.poll(width).toBeLessThan(first.width / 5);
  const smallest = await width();
  await page.mouse.wheel(0, -200);
  await expect.poll(width).toBeGreaterThan(smallest * 1.2);
  await page.keyboard.up('Control');
  await page.keyboard.press('Control+k');
  const search = page.getByRole('dialog', { name: 'Global search' }).locator('input');
  await expect.poll(() => search.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.keyboard.press('Control+v');
  await expect.poll(() => search.inputValue()).toBe('for the hall and the garden');
  await page.keyboard.press('Escape');
  await search.waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1200, height: 800 });
  await goBack();
});

it("leaves a PDF that it can't draw to the browser's viewer, without what that offers besides", async () => {
  await open('Damaged.pdf');
  const viewer = await until(() => page.frames().find((frame) => frame.url().startsWith('chrome-extension:')), 'the viewer');
  await viewer.getByText('Failed to load PDF document').waitFor();
  expect(await viewer.getByRole('button', { name: 'Download' }).count()).toBe(0);
  await goBack();
});

it('shows a picture over the whole window', async () => {
  await page.getByRole('button', { name: 'Open: Wall.png' }).click();
  await page.getByRole('dialog', { name: 'Wall.png' }).getByRole('img').waitFor();
  await page.keyboard.press('Escape');
});

it('plays a recording with the first press', async () => {
  await open('Talk.wav');
  await page.getByRole('button', { name: 'Play' }).click();
  const position = page.getByRole('slider', { name: 'Playback position' });
  await expect.poll(async () => Number(await position.inputValue())).toBeGreaterThan(0.2);
  expect(await position.getAttribute('aria-valuetext')).toMatch(/ \/ 01:00$/);
  await shoot(page, 'recording');
  await page.getByRole('button', { name: 'Pause' }).click();
  await page.getByRole('button', { name: 'Play' }).waitFor();
  await goBack();
});

it('plays a deck, which neither draws what is typed to itself nor is replaced by a link', async () => {
  // To look into the frame would count as a click there, which allows it to take the focus.
  const plays = page.waitForEvent('console', (message) => message.text() === 'The deck plays');
  await open('Harbour.html');
  await plays;
  await page.keyboard.press('Control+k');
  const search = page.getByRole('dialog', { name: 'Global search' }).locator('input');
  await search.waitFor();
  await page.keyboard.type('ferry', { delay: 50 });
  expect(await search.inputValue()).toBe('ferry');
  await page.keyboard.press('Escape');
  await search.waitFor({ state: 'detached' });
  await framed().getByRole('link', { name: 'A web site' }).click();
  await framed().getByRole('button', { name: 'Next' }).click();
  await framed().getByRole('heading', { name: 'Second slide' }).waitFor();
  const address = new URL((await page.locator('iframe').getAttribute('src')) ?? '');
  await page.evaluate(async (resourceId) => {
    await window.zelu?.resource.updateContent({ resourceId, content: '<h1>Another deck</h1>' });
    await window.zelu?.resource.editCommit({ resourceId });
  }, address.pathname.slice(1));
  await framed().getByRole('heading', { name: 'Another deck' }).waitFor();
  await goBack();
});

it('says that it can’t show a damaged workbook, and saves it as it is', async () => {
  const { name, buffer, mimeType } = workbook('Damaged.xlsx', { Costs: [['Item', 'Sum']] });
  const half = buffer.subarray(0, buffer.length / 2);
  await attach({ name, mimeType, buffer: half });
  await open('Damaged.xlsx');
  await page.getByText("Couldn't load this file.").waitFor();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText("Couldn't load this file.").waitFor();
  await page.getByRole('region', { name: 'Workbench' }).getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Download' }).click();
  const dialog = await shellWindow(page, 'the save dialog');
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
  await page.getByText('File saved.').waitFor();
  expect(readFileSync(join(downloads, 'Damaged.xlsx')).equals(half)).toBe(true);
});

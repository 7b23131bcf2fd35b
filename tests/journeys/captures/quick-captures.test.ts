import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { dropFiles } from '../../support/drag.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { startButton } from '../../support/listening-page.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** What a user keeps of a meeting, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
let other: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  [page, other] = await journey.start({ ZELU_DEV_PAGE: '/' }).twoPages();
  await journey.service.control('switch', { answerPace: 1000 });
  for (const window of [page, other]) await window.setViewportSize({ width: 1440, height: 900 });
});

const listening = () => page.getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const rows = () => timeline().locator('[data-row-kind=capture]');
const pendingRows = () => timeline().locator('[data-row-kind=capture][data-pending]');
const capture = () => listening().getByRole('button', { name: 'Capture', exact: true });
const notices = () => page.locator('[data-zelu-toast]');
const retry = () => notices().getByRole('button', { name: 'Retry' });

async function choose(name: string): Promise<void> {
  await capture().click();
  await page.getByRole('menuitem', { name }).click();
}

async function add(...files: { name: string; mimeType: string; buffer: Buffer }[]): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await choose('Add files and photos');
  await (await chooser).setFiles(files);
}

async function write(text: string): Promise<void> {
  await choose('Add notes');
  await page.getByRole('dialog').getByRole('textbox').fill(text);
}

const startListening = async () => {
  await startButton(page).click();
  await listening().waitFor();
};

const openListening = async () => {
  await page.getByRole('button', { name: 'Open Listening' }).click();
  await listening().waitFor();
};

const picture = () =>
  sharp({ create: { width: 60, height: 40, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();

it('keeps notes, moments, pictures, files and sound in the column, first pending and then ready', async () => {
  await startListening();
  await journey.service.control('switch', { captureDelay: 1500 });
  await write('The projector needs an adapter.\nBring two.');
  const pending = pendingRows().waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await pending;
  await timeline().getByText('The projector needs an adapter.').waitFor();
  await choose('Mark key moment');
  await rows().nth(1).waitFor();
  await add({ name: 'Board.png', mimeType: 'image/png', buffer: await picture() });
  await rows().nth(2).waitFor();
  const file = join(journey.home.userData, 'Agenda.txt');
  writeFileSync(file, 'First the budget, then the garden.');
  await dropFiles(page, timeline(), [file]);
  await timeline().getByText('First the budget').waitFor();

  await choose('Record audio');
  const clip = listening().getByRole('button', { name: 'Stop recording' });
  await clip.getByText(/00:0[1-9]/).waitFor();
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  await clip.getByText(/00:(?:0[5-9]|[1-5]\d)/).waitFor();
  await clip.click();
  await rows().nth(4).waitFor();
  await pendingRows().first().waitFor({ state: 'detached' });
  expect(await rows().count()).toBe(5);
  await journey.service.control('switch', { captureDelay: 0 });
});

it('quotes them in another chat, and leads to their pages', async () => {
  await page.keyboard.press('Escape');
  await listening().waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'What does the projector need?');
  await page.getByText('The projector needs an adapter. Bring two.').waitFor();
  await page.getByRole('link', { name: 'your note' }).click();
  const shown = page.locator('[data-detail-section=files]:visible');
  await shown.getByText('The projector needs an adapter.\nBring two.').waitFor();

  await other.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(other, 'When is the meeting?');
  await other.locator('[data-chat-feed]').getByRole('link').click();
  await other.getByRole('tab', { name: 'Captures' }).click();
  await other
    .getByRole('tabpanel')
    .getByText(/friday/i)
    .click();
  await other.getByRole('button', { name: 'Play' }).click();
  const position = other.getByRole('slider', { name: 'Playback position' });
  await expect.poll(async () => Number(await position.inputValue())).toBeGreaterThan(0);
  await other.getByRole('button', { name: 'Pause' }).click();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('shows the sources to who comes by the keyboard, until Escape', async () => {
  await openListening();
  const pause = listening().getByRole('button', { name: 'Pause capture' });
  const sources = listening().getByRole('group', { name: 'Capture sources' });
  await listening().getByRole('button', { name: 'Transcript' }).focus();
  for (let each = 0; each < 9 && !(await sources.isVisible()); each++) await page.keyboard.press('Shift+Tab');
  await sources.waitFor();
  await page.keyboard.press('Escape');
  await sources.waitFor({ state: 'detached' });
  await page.waitForTimeout(300);
  expect([await sources.isVisible(), await pause.evaluate((button) => button === document.activeElement)]).toEqual([false, true]);
});

it('lets other files wait while a large one is on its way', async () => {
  const before = await rows().count();
  const video = join(journey.home.userData, 'Long.mp4');
  writeFileSync(video, Buffer.alloc(45 * 1024 * 1024, 'ftypmp42'));
  const texts = ['One.txt', 'Two.txt'].map((name) => join(journey.home.userData, name));
  for (const text of texts) writeFileSync(text, `This is ${text.slice(-7, -4)}`);
  await dropFiles(page, timeline(), [video]);
  await notices().getByText('Capturing file…').waitFor();
  for (const text of texts) await dropFiles(page, timeline(), [text]);
  expect(await rows().count()).toBe(before);
  await rows()
    .nth(before + 2)
    .waitFor();
  await notices().waitFor({ state: 'detached' });
  expect(await rows().count()).toBe(before + 3);
});

it('offers to send again what was refused, and keeps each file once', async () => {
  const before = await rows().count();
  await journey.service.control('switch', { refuseCaptures: true });
  const buffer = await picture();
  await add({ name: 'A.png', mimeType: 'image/png', buffer }, { name: 'B.png', mimeType: 'image/png', buffer });
  await retry().waitFor();
  expect(await notices().count()).toBe(1);
  await journey.service.control('switch', { refuseCaptures: false });
  await retry().click();
  await notices().waitFor({ state: 'detached' });
  await rows()
    .nth(before + 1)
    .waitFor();
  expect(await rows().count()).toBe(before + 2);
});

it('adds the part of the screen that the user chooses', async () => {
  const before = await rows().count();
  await choose('Take screenshot');
  const cover = await until(
    () =>
      page
        .context()
        .pages()
        .find((each) => each.url().includes('~blank') && each !== page && each !== other),
    'the still picture of the screen',
  );
  await cover.waitForFunction(() => (document.querySelector('canvas')?.width ?? 0) > 300);
  await cover.mouse.move(100, 100);
  await cover.mouse.down();
  await cover.mouse.move(300, 250, { steps: 4 });
  await cover.mouse.up();
  await cover.getByRole('button', { name: 'OK' }).click();
  await rows().nth(before).waitFor();
  expect(await rows().nth(before).getAttribute('data-capture-type')).toBe('photo');
});

it('keeps a note that is being written when another window ends the session', async () => {
  const { chat_id, listening_id } = (await page.evaluate(() => window.zelu?.listening.getState()))?.session ?? {};
  await write('Ask Ana about the room');
  await other.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await page.evaluate(() => window.zelu?.listening.getState()))?.session === null, 'the end of the session');
  await page.keyboard.press('Escape');
  await page.getByRole('alertdialog').waitFor();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await page.waitForTimeout(500);
  expect(await page.getByRole('dialog').getByRole('textbox').inputValue()).toBe('Ask Ana about the room');
  await page.getByRole('button', { name: 'Save' }).click();
  await listening().waitFor({ state: 'detached' });
  const list = await page.evaluate((listeningId) => window.zelu?.timeline.fetchCaptureList({ listeningId }), String(listening_id));
  expect(list).toMatchObject({
    items: expect.arrayContaining([expect.objectContaining({ text: 'Ask Ana about the room', chatId: String(chat_id) })]),
  });
});

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { sendMessage } from '../support/chat-windows.ts';
import { dropFiles } from '../support/drag.ts';
import { prepareJourneys } from '../support/journey.ts';
import { prepareSound } from '../support/sound.ts';
import { until } from '../support/wait.ts';

/** What a user keeps of a meeting, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;
let other: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  [page, other] = (await journey.start({ ZELU_DEV_PAGE: '/' }).pages(2)) as [Page, Page];
  await journey.service.control('switch', { answerPace: 1000 });
  await page.setViewportSize({ width: 1440, height: 900 });
});

const shot = (name: string) => page.screenshot({ path: `/tmp/shots/capture/${name}.png` });

const listening = () => page.getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const rows = () => timeline().locator('[data-kind=capture]');
const pendingRows = () => timeline().locator('[data-kind=capture][aria-busy]');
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
  await page.getByRole('button', { name: 'Start listening' }).first().click();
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
  await capture().click();
  await shot('menu');
  await page.keyboard.press('Escape');
  await write('The projector needs an adapter.\nBring two.');
  await shot('note');
  const pending = pendingRows().getByText('The projector needs an adapter.').waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await pending;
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
  await clip.getByText('00:01').waitFor();
  await shot('clip');
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  await clip.getByText('00:05').waitFor();
  await clip.click();
  await rows().nth(4).waitFor();
  await timeline()
    .getByText(/friday/i)
    .waitFor();
  await pendingRows().first().waitFor({ state: 'detached' });
  expect(await rows().count()).toBe(5);
  await shot('column');
  await journey.service.control('switch', { captureDelay: 0 });
});

it('quotes them in another chat, and leads to their pages', async () => {
  await page.keyboard.press('Escape');
  await listening().waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'What does the projector need?');
  await page.getByText('The projector needs an adapter. Bring two.').waitFor();
  await shot('answer');
  await page.getByRole('link', { name: 'your note' }).click();
  const shown = page.locator('[data-capture-id]:visible');
  await shown.getByText('The projector needs an adapter.\nBring two.').waitFor();
  await shot('page-note');

  await other.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(other, 'When is the meeting?');
  await other.getByRole('link', { name: 'your recording' }).click();
  await other
    .locator('[data-capture-id]:visible')
    .getByText(/friday/i)
    .waitFor();
  await other.screenshot({ path: '/tmp/shots/capture/page-recording.png' });
});

it('lets other files wait while a large one is on its way', async () => {
  await openListening();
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
  await shot('refused');
  await journey.service.control('switch', { refuseCaptures: false });
  await retry().click();
  await notices().waitFor({ state: 'detached' });
  await timeline().getByText('B.png').waitFor();
  expect(await rows().count()).toBe(before + 2);
});

it('keeps a note that is being written when another window ends the session', async () => {
  const { chat_id, listening_id } = (await page.evaluate(() => window.zelu?.listening.getState()))?.session ?? {};
  await write('Ask Ana about the room');
  await other.evaluate(() => window.zelu?.listening.stop());
  await until(async () => (await page.evaluate(() => window.zelu?.listening.getState()))?.session === null, 'the end of the session');
  await page.keyboard.press('Escape');
  await page.getByRole('alertdialog').waitFor();
  await shot('note-discard');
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

import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { startSignedInClient, storeSession, waitForUser } from '../../support/account.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { correctWord } from '../../support/selected-text.ts';
import { shootAll } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { within } from '../../support/within.ts';
import { rewriteRecap } from '../../support/written-recap.ts';

/** All meetings in one list, and what was captured in them among the files. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await waitForUser(page);
});

const { button } = within(() => page);
const list = (routeId: string) => page.locator(`section[data-route-id="${routeId}"]`);
const recaps = () => list('memory.listening-recap').locator('[data-appearance=directory]:visible');
const files = () => list('memory.file').locator('[data-appearance=directory]:visible');
const chooseTab = (name: string) => list('memory.file').getByRole('tab', { name }).click();

async function openRecaps(): Promise<void> {
  await page.keyboard.press('Control+k');
  await page.getByRole('searchbox').fill('Listening recaps');
  await page.getByRole('option', { name: 'Listening recaps' }).first().click();
}

const capture = async (name: string) => {
  await button('Capture').click();
  await page.getByRole('menuitem', { name }).click();
};

it('has a recap as soon as it is written, with its times', async () => {
  await openRecaps();
  await page.getByText('No files here').waitFor();
  await shootAll(page, 'recaps-empty');
  const device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
  const { chatId } = await storeSessionOf(journey.service, MEETING);
  await rewriteRecap(device, chatId, { title: 'Call with Ann', body: 'Ann came late.' });
  await recaps().filter({ hasText: 'Call with Ann' }).waitFor();
  await journey.service.control('switch', { holdRecaps: true });

  await startButton(page).click();
  const overlay = listeningOverlay(page);
  await overlay.waitFor();
  await capture('Add notes');
  await page.getByRole('dialog').getByRole('textbox').fill('One invoice per quarter');
  await button('Save').click();
  const utterances = MEETING.map((words, place) => ({ words, startMs: place * 100, endMs: place * 100 + 90, source: 'microphone' }));
  await journey.service.control('utterances', { account: 1, utterances });
  await overlay.getByRole('button', { name: 'Stop' }).click();
  await overlay.waitFor({ state: 'detached' });

  await openRecaps();
  await page.getByText('Generating recap…').waitFor();
  await shootAll(page, 'recaps');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  await journey.service.control('switch', { holdRecaps: false });
  await page.getByText('Generating recap…').waitFor({ state: 'detached' });
  await expect.poll(() => recaps().count()).toBe(2);
  await expect.poll(() => recaps().first().innerText()).toMatch(/\d:\d\d/);
});

it('has a name as soon as it is corrected on the page of the recap', async () => {
  await recaps().filter({ hasText: 'Call with Ann' }).click();
  await page.getByText('Ann came late.').waitFor();
  await correctWord(page, 'Ann', 'Anne');
  await button('Back').click();
  await recaps().filter({ hasText: 'Call with Anne' }).waitFor({ timeout: 5000 });
});

it('lists what was noted in a meeting', async () => {
  await openLink(page, 'zelu://memory/files');
  await chooseTab('Notes');
  await files().filter({ hasText: 'One invoice per quarter' }).waitFor();
});

it('lists recaps without their times when these can’t be had', async () => {
  await journey.service.control('switch', { refuse: { route: 'POST /agent/chat-listening-recap', code: 50000, times: 100 } });
  await chooseTab('Recents');
  // In an order that wasn't read before.
  await button('Sort by: Recently updated').click();
  await page.getByRole('menuitemradio', { name: 'Title A-Z' }).click();
  await expect.poll(() => files().first().innerText()).toMatch(/^Budget[^:]+$/);
  await files().filter({ hasText: 'One invoice per quarter' }).waitFor();
});

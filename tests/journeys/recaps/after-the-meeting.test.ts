import { chromium, type Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { CaptureChannel } from '../../../common/capture.ts';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { shootAll } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { callOf } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** What becomes of a call, from Stop until others read about it. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const sound = prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await journey.service.control('switch', { answerPace: 1000 });
});

/** Who says what: the user, and somebody on the other end. */
const CALL: readonly (readonly [CaptureChannel, string])[] = [
  ['microphone', 'Good morning. We have to talk about the meeting in the summer'],
  ['systemAudio', 'The hotel is close to the river'],
  ['systemAudio', 'We have about ten thousand dollars'],
  ['microphone', 'I will call the hotel tomorrow morning'],
];

/** The words between two people who don't pause can be misheard. Other journeys are about them. */
const PAUSE_MS = 800;

const overlay = () => listeningOverlay(page);
const { button } = within(() => page);
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const panel = () => page.getByRole('tabpanel');
const title = () => page.getByRole('main').getByRole('heading', { level: 1 });
const feed = () => page.locator('[data-chat-feed]');
const card = () => feed().getByRole('article');
/** What the sidebar calls the meeting that was held last. */
const session = () =>
  page
    .locator('[data-chat-session-id]')
    .filter({ has: page.locator('.lucide-audio-lines') })
    .first();

const capture = async (name: string) => {
  await button('Capture').click();
  await page.getByRole('menuitem', { name }).click();
};

async function startListening(): Promise<void> {
  await startButton(page).click();
  await overlay().waitFor();
  await until(() => sound.server.recordings === 2, 'both sides of the call');
}

/** Ends the session, and opens its chat. */
async function stopListening(): Promise<void> {
  await overlay().getByRole('button', { name: 'Stop' }).click();
  await overlay().waitFor({ state: 'detached' });
  await page.locator('[data-chat-session-type=listening_chat]').first().click();
}

async function rename(name: string): Promise<void> {
  await page.getByRole('region', { name: 'Workbench' }).getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await page.getByPlaceholder('Chat name').fill(name);
  await page.keyboard.press('Enter');
}

it('leads from the end of a call to what came of it', async () => {
  await startListening();
  const call = sound.server.playAll(callOf(CALL, PAUSE_MS));
  // The recogniser loads meanwhile, and what is shown while somebody speaks can still be misheard; a late one has the to-do only.
  await overlay()
    .getByText(/close|river|hotel is|call the hotel/i)
    .first()
    .waitFor({ timeout: 60_000 });
  await capture('Mark key moment');
  await capture('Add notes');
  await page.getByRole('dialog').getByRole('textbox').fill('One invoice per quarter');
  await button('Save').click();
  await call;
  await stopListening();
  await card().waitFor();
  await card().click();
  await panel()
    .getByText(/call the hotel tomorrow morning/i)
    .waitFor();
});

it('is found by what was said, and has what was captured meanwhile', async () => {
  await button('New chat').click();
  await page.keyboard.press('Control+k');
  await page.keyboard.type('river');
  await page.getByRole('dialog', { name: 'Global search' }).getByRole('option').filter({ hasText: 'river' }).first().waitFor();
  await page.keyboard.press('Enter');
  await tab('Captures').click();
  await panel().getByText('One invoice per quarter').waitFor();
});

it('has the name that its user gives it, everywhere', async () => {
  await session().click();
  await rename('Summer meeting');
  await session().getByText('Summer meeting').waitFor();
  await card().getByText('Summer meeting').waitFor();
  await card().click();
  await expect.poll(() => title().textContent()).toBe('Summer meeting');
});

it('shows the recap again after a look at its editor and elsewhere', async () => {
  await button('Edit').click();
  await button('Save').waitFor();
  await session().click();
  await card().click();
  await button('Edit').waitFor();
});

it('answers who said what', async () => {
  await tab('Transcript').click();
  await panel().getByRole('button', { name: 'Speaker 2' }).first().click();
  const people = page.getByRole('dialog', { name: 'Assign people' });
  await people.getByRole('textbox').fill('Anna');
  await people.getByRole('option', { name: "Add new people 'Anna'" }).click();
  await panel().getByText('Anna', { exact: true }).first().waitFor();
  await button('New chat').click();
  await sendMessage(page, 'What did Anna say about the hotel?');
  const source = feed().getByRole('link', { name: 'Summer meeting' }).first();
  await expect.poll(() => source.locator('..').textContent()).toMatch(/Anna Summer meeting \w{3}, \d+:\d\d [ap]m$/);
  await shootAll(page, 'answer-source');
  await source.click();
  await expect.poll(() => title().textContent()).toBe('Summer meeting');
});

it('is shared under its name', async () => {
  await button('Share').click();
  await page.getByRole('menuitem', { name: 'Copy share link' }).click();
  await page.getByText('Share link copied. Anyone with it can view for 7 days.').waitFor();
  await page.keyboard.press('Control+k');
  await page.keyboard.press('Control+v');
  const address = await page.getByRole('dialog', { name: 'Global search' }).locator('input').inputValue();
  await page.keyboard.press('Escape');
  const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  journey.endsWith(() => browser.close());
  const visitor = await browser.newPage();
  await visitor.goto(address);
  await visitor.getByRole('heading', { name: 'Summer meeting' }).waitFor();
});

it('can be read although its recap couldn’t be written, which can be tried again', async () => {
  await journey.service.control('switch', { failRecap: true });
  await startListening();
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  await stopListening();
  await feed().getByText('Failed to generate recap').waitFor();
  // There is no answer to rate.
  expect(await feed().getByRole('button', { name: 'Good answer' }).count()).toBe(0);
  await feed()
    .getByText(/^Listening ·/)
    .click();
  await panel().getByText('Failed to generate recap').waitFor();
  await tab('Transcript').click();
  await panel()
    .getByText(/friday/i)
    .waitFor();
  await tab('Summary').click();
  await panel().getByRole('button', { name: 'Retry' }).click();
  await panel()
    .getByText(/friday/i)
    .waitFor();
});

it('keeps the name that it gets while its recap is being written', async () => {
  await journey.service.control('switch', { holdRecaps: true });
  await startListening();
  await sound.server.playAll(callOf(CALL.slice(0, 2)));
  await stopListening();
  await feed().getByText('Recapping…').waitFor();
  await rename('Anna’s call');
  await session().getByText('Anna’s call').waitFor();
  await journey.service.control('switch', { holdRecaps: false });
  await card().getByText('Anna’s call').waitFor();
  await session().getByText('Anna’s call').waitFor();
});

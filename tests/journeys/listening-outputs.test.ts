import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { listeningOverlay } from '../support/listening-page.ts';
import { prepareSound } from '../support/sound.ts';

/** What a session has brought forth, in the panel that gathers it, and how its timeline bears a bad line. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: 'Start listening' }).click();
  await listening().waitFor();
});

const listening = () => listeningOverlay(page).getByRole('region', { name: 'Listening workspace' });
const timeline = () => listening().getByRole('region', { name: 'Timeline' });
const button = () => listening().getByRole('button', { name: 'Outputs', exact: true });
const panel = () => listening().getByRole('dialog', { name: 'Outputs' });
const isFocused = (locator: Locator) => locator.evaluate((element) => element === document.activeElement);

let spokenMs = 0;
/** Puts words into the session, as if somebody had just said them. */
async function say(words: string): Promise<void> {
  spokenMs += 3000;
  const utterance = { words, startMs: spokenMs, endMs: spokenMs + 1500, source: 'microphone' };
  await journey.service.control('utterances', { account: 1, utterances: [utterance] });
}

const shots = process.env.ZELU_SHOTS;
const shoot = async (name: string) => {
  if (shots) await page.screenshot({ path: `${shots}/${name}.png` });
};

it('offers to capture something where there is nothing yet, and gives the focus back to its button', async () => {
  await button().click();
  await panel().getByRole('button', { name: 'Capture a moment' }).click();
  await shoot('menu');
  await page.getByRole('menuitem', { name: 'Add note' }).click();
  await panel().waitFor({ state: 'detached' });
  await page.getByRole('dialog').getByRole('textbox').fill('Ask Grace\nabout the plan');
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await timeline().getByText('Ask Grace').waitFor();

  await button().click();
  await panel().getByRole('button', { name: 'Ask Grace' }).waitFor();
  await page.keyboard.press('Escape');
  await panel().waitFor({ state: 'detached' });
  expect([await isFocused(button()), await listening().isVisible()]).toEqual([true, true]);
});

it('has the files of routines, and leads back from them to the session', async () => {
  await say('i will send the report by friday');
  await timeline().getByText('Send the report').waitFor();
  await button().click();
  const file = panel().getByRole('button', { name: /follow-up/i });
  await file.waitFor();
  await shoot('outputs');
  await file.click();
  await listeningOverlay(page).waitFor({ state: 'detached' });
  await shoot('file');
  await page.keyboard.press('Escape');
  await listening().waitFor();
});

import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { takeClock, tireRetries } from '../../support/clock.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { askAs } from '../../support/service.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';

/** What a session has brought forth, in the panel that gathers it, and how its timeline bears a bad line. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await startButton(page).click();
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

it('offers to capture something where there is nothing yet, and gives the focus back to its button', async () => {
  await button().click();
  await panel().getByRole('button', { name: 'Capture a moment' }).click();
  await shoot(page, 'menu');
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
  await shoot(page, 'outputs');
  await file.click();
  await listeningOverlay(page).waitFor({ state: 'detached' });
  await shoot(page, 'file');
  await page.keyboard.press('Escape');
  await listening().waitFor();
});

const setSwitch = (values: object) => journey.service.control('switch', values);
/** Until it is switched off, no page gets the timeline. */
const refuseStreams = () => setSwitch({ refuse: { route: 'Timeline.subscribeTimeline', times: 1000 } });

/** Deletes all to-dos from another device. */
async function deleteTodos(): Promise<void> {
  const device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  const ask = async <T>(path: string, body: object) =>
    (await askAs<T>(journey.service, device, `${journey.service.agent}agent/${path}`, body)).data;
  const { todo_list: todos } = await ask<{ todo_list: { id_str: string }[] }>('todo-list', {});
  expect(todos).toHaveLength(1);
  for (const { id_str } of todos) await ask('todo-delete', { id_str });
}

it('keeps its rows while the line is cut, and then has what has come and gone meanwhile', async () => {
  const todo = (title: string) => timeline().getByText(title);
  const rows = () => timeline().locator('[data-timeline-seq]');
  await journey.service.kill();
  await page.waitForTimeout(2000);
  expect(await todo('Send the report').isVisible()).toBe(true);
  await journey.restartService();
  await refuseStreams();
  // The page may have its timeline again by now.
  await journey.service.control('line', { isCut: true });
  await journey.service.control('line', { isCut: false });
  await deleteTodos();
  await say('i will call the office');
  await page.waitForTimeout(1000);
  expect([await rows().count(), await todo('Call the office').count()]).toEqual([2, 0]);
  await setSwitch({ refuse: null });
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await todo('Call the office').waitFor();
  expect([await rows().count(), await todo('Ask Grace').count()]).toEqual([2, 1]);
});

it('says that the timeline can’t be had, and has it when the user tries again', async () => {
  await refuseStreams();
  await page.reload();
  const pass = await takeClock(page);
  await page.getByRole('button', { name: 'Open Listening' }).click();
  await timeline().getByText("Couldn't load the Listening Timeline.").waitFor();
  await tireRetries(pass);
  await shoot(page, 'refused');
  await setSwitch({ refuse: null });
  await timeline().getByRole('button', { name: 'Retry' }).click();
  await timeline().getByText('Ask Grace').waitFor();
});

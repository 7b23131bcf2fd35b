/*
 * Checks what survives when the app ends in the middle of something: a half-written answer,
 * drafts, the language and unsaved edits of files. The tests bring the app into a state, end it by
 * a stop, a restart or a kill of its processes, then start it again on the same data and look at
 * what the user finds. They share one profile, so chats from earlier tests are still listed in
 * later ones.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { chooseLanguage } from '../../support/language.ts';
import { openLink } from '../../support/links.ts';
import { storeText } from '../../support/stored-files.ts';
import { within } from '../../support/within.ts';

/** What was written is there again, however Zelu ended. */

const journey = prepareJourneys({ withService: true, isContinued: true });
/**
 * Replaced at each start, which is why the locators below are functions that read it when called.
 */
let page: Page;

const composer = () => page.locator('textarea:visible');
const questions = () => page.locator('[data-chat-turn=user]:visible');
const { answers } = within(() => page);
/**
 * Named in both languages because one test switches to German. It also returns at once if the
 * button has not appeared yet, so wait for some of the answer first.
 */
const isAnswered = () => page.getByRole('button', { name: /^(Stop replying|Antwort stoppen)$/ }).waitFor({ state: 'detached' });
const openNewChat = async () => {
  await page.keyboard.press('Control+n');
  // The chat that was open has a composer too. Without this wait, text could be typed into the old
  // one.
  await expect.poll(() => questions().count()).toBe(0);
  await composer().waitFor();
};
const openLastChat = async () => {
  // Counts on the latest chat standing first in the list.
  await page.locator('[data-chat-session-id]').first().click();
  await questions().first().waitFor();
};

async function start(): Promise<void> {
  page = await (await journey.restart()).page();
  // A new profile has no chats to wait for, so the navigation will do as well.
  await page.locator('[data-chat-session-id], nav').first().waitFor();
}

/** Ends every process at once, as a power cut does. */
async function cutPower(): Promise<void> {
  // SIGKILL cannot be caught, so no process gets to save anything on its way out.
  for (const { pid } of journey.application.processes()) process.kill(pid, 'SIGKILL');
  await journey.application.waitUntilGone();
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await start();
});

it('shows that an answer was cut off, and gets it whole', async () => {
  // Long enough that the stop falls between the first paragraph and the fortieth.
  const text = Array.from({ length: 40 }, (_, index) => `Paragraph ${index + 1} of the plan.`).join('\n\n');
  await openNewChat();
  const file = { name: 'Plan.md', mimeType: 'text/markdown', buffer: Buffer.from(text) };
  await page.locator('input[type=file]').last().setInputFiles(file);
  await composer().fill('Show me this file');
  await journey.service.control('switch', { answerPace: 2 });
  await pressSend(composer());
  await answers().getByText('Paragraph 1 of the plan.').waitFor();
  await journey.application.stop();
  await journey.service.stop();

  await journey.restartService();
  await start();
  await openLastChat();
  await answers().getByText('Something went wrong.').waitFor();
  expect(await answers().getByText('Paragraph 40').count()).toBe(0);
  await page.getByRole('button', { name: 'Retry' }).click();
  await answers().getByText('Paragraph 40 of the plan.').waitFor();
  await isAnswered();
  // One question and one first paragraph: the retry has taken the place of the broken answer and
  // has not sent the question again. "Paragraph 1 of" does not match "Paragraph 11 of".
  expect([await questions().count(), await answers().getByText('Paragraph 1 of the plan.').count()]).toEqual([1, 1]);
  // After a reload the chat is read anew, so the whole answer must have been stored, without the
  // old error.
  await page.reload();
  await openLastChat();
  await answers().getByText('Paragraph 40 of the plan.').waitFor();
  expect(await page.getByText('Something went wrong.').count()).toBe(0);
});

it('keeps drafts and the choice of language over a power cut, and offers nothing again that was sent', async () => {
  await openNewChat();
  await composer().fill('The flight leaves on 12 May.');
  await chooseLanguage(page, 'de');
  // An ordinary restart first; the power cut comes further down, with another draft and another
  // language.
  await start();
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('de');
  await openNewChat();
  expect(await composer().inputValue()).toBe('The flight leaves on 12 May.');
  await composer().press('Enter');
  await answers().first().waitFor();
  await isAnswered();
  // This draft belongs to the chat that now has an answer, while the earlier one was written in a
  // new chat.
  await composer().fill('And the hotel');
  await page.keyboard.press('Control+,');
  await page.getByRole('button', { name: 'Allgemein' }).click();
  await page.getByRole('button', { name: /Deutsch/ }).click();
  await page.getByRole('menuitemradio', { name: 'English' }).click();
  // All is on the disk within a second.
  await page.waitForTimeout(1000);
  await cutPower();

  await start();
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('en');
  await openLastChat();
  await expect.poll(() => composer().inputValue()).toBe('And the hotel');
  await openNewChat();
  // The flight message was once the draft of a new chat. Having been sent, it must not come back.
  expect(await composer().inputValue()).toBe('');
});

it('goes on with what was typed into files before a power cut', async () => {
  const editor = () => page.getByRole('textbox', { name: 'Edit text' }).filter({ visible: true });
  const edit = async (file: string) => {
    await openLink(page, `zelu://resource?id=${file}`);
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await editor().waitFor();
  };
  const document = await storeText(page, 'Workshop.md', '# Workshop\n\nThe ferry leaves at seven.\n');
  // Windows line ends and no line break at the end. A text field reports line ends as a bare \n,
  // hence the value expected after the restart.
  const list = await storeText(page, 'list.txt', 'one\r\ntwo');
  for (const file of [document, list]) {
    await edit(file);
    await editor().press('Control+End');
    await page.keyboard.type(' Or eight');
  }
  // All is on the disk within a second.
  await page.waitForTimeout(1500);
  await cutPower();

  await start();
  // Nothing was saved before the cut, so the added words can come only from a kept draft.
  await edit(document);
  await editor().getByText('The ferry leaves at seven. Or eight').waitFor();
  await edit(list);
  expect(await editor().inputValue()).toBe('one\ntwo Or eight');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('main').getByText('two Or eight').waitFor();
});

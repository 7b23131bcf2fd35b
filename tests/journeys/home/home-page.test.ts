import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { leaveListeningPage } from '../../support/listening-page.ts';
import { BUDGET, storeSessionOf } from '../../support/meeting.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { rewriteRecap } from '../../support/written-recap.ts';

/** The home page, with what was prepared for the user. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let other: Page;
let device: ZeluClient;
let chatId: number;
let routine: string;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  [page, other] = await journey.start({ ZELU_DEV_PAGE: '/' }).twoPages();
  await page.setViewportSize({ width: 1440, height: 900 });
  await other.setViewportSize({ width: 1000, height: 700 });
  await journey.service.control('switch', { answerPace: 1000, taskPace: 100 });
  device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
});

const home = (window = page) => window.locator('[data-home-feed]');
const row = (title: string | RegExp, window = page) => home(window).getByRole('article').filter({ hasText: title });
const button = (name: string | RegExp, window = page) => window.getByRole('button', { name, exact: true });
const menu = async (title: string, command: string) => {
  await row(title).getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: command }).click();
};
const refuse = (fields: object) => journey.service.control('switch', { refuse: { code: 50000, ...fields } });

it('greets a new account with one calm sentence, and then shows by itself what came out of a session', async () => {
  await home().getByText('As I get to know your work').waitFor();
  await shoot(page, 'home-new');
  await button('Dismiss iOS download card').click();
  ({ chatId } = await storeSessionOf(journey.service, [...BUDGET, 'is the hotel booked', 'well i don’t know']));
  await row('Still open').waitFor();
  await shoot(page, 'home-recap');
  await row('Still open').getByRole('heading').click();
  await page.getByRole('tab', { name: 'Summary' }).waitFor();
  await expect.poll(() => page.getByLabel(/, unread$/).count()).toBe(0);
  await button('Back').click();
  await row('Still open').waitFor();
});

it('offers what a routine has found, and leads to its chat', async () => {
  await device.routine.enableRoutineTemplate({ templateId: 'decisions', enableRequestId: 'once' });
  routine = await idOfRoutine(page, 'Decisions');
  await addResults(journey.service, routine, [{ text: 'Two things are due today:\n\nThe budget draft, and the figures for Ana.' }]);
  await button('New content').click();
  await row('Two things are due today').waitFor();
  await shoot(page, 'home-result');
  await row('Two things are due today').getByRole('heading').click();
  await page.locator('[data-chat-feed]').getByText('the figures for Ana').waitFor();
  await button('For you').click();
  await row('Two things are due today').waitFor();
});

it('removes a card for good, in every window', async () => {
  await addResults(journey.service, routine, [{ text: 'Nothing is due tomorrow.' }]);
  for (const window of [page, other]) await button('New content', window).click();
  for (const window of [page, other]) await row('Nothing is due tomorrow', window).waitFor();
  await menu('Nothing is due tomorrow', 'Remove from home');
  for (const window of [page, other]) await row('Nothing is due tomorrow', window).waitFor({ state: 'detached' });
  // Who works by keys goes on with the next card.
  await row('Two things are due today').locator(':focus').waitFor();
  await other.reload();
  await row('Two things are due today', other).waitFor();
  expect(await row('Nothing is due tomorrow', other).count()).toBe(0);
});

it('marks all that a routine has found as read', async () => {
  const hasNews = async () =>
    (await device.routine.listRoutines({ policy: 0 })).routines.some(({ id, unviewed }) => id === routine && unviewed);
  expect(await hasNews()).toBe(true);
  await menu('Two things are due today', 'Mark all read');
  await expect.poll(hasNews).toBe(false);
});

it('names the tasks that need the user, until they clear the bar', async () => {
  await sendMessage(other, 'Collect everything about Atlantis');
  await button('Accept', other).click();
  const reminder = home().getByRole('button', { name: 'Collect everything about Atlantis' });
  await reminder.click();
  await page.getByRole('button', { name: 'Look again' }).waitFor();
  await button('Back').click();
  await shoot(page, 'home-bar');
  await button('View all').click();
  await page.getByRole('region', { name: 'My to-dos' }).or(page.getByText('My to-dos')).first().waitFor();
  await button('For you').click();
  await button('Clear all').click();
  await reminder.waitFor({ state: 'detached' });
  await home().getByRole('article').first().locator(':focus').waitFor();
});

it('answers from the recap that a question is about, and offers its new text where that has changed', async () => {
  await row('Still open').getByRole('button', { name: 'Chat' }).click();
  const popover = page.locator('[data-home-chat-popover]');
  const field = popover.getByRole('textbox');
  await shoot(page, 'home-chat');
  await field.fill('What is still open?');
  await pressSend(field);
  await popover.getByText('Is the hotel booked').first().waitFor();
  await shoot(page, 'home-chat-answer');
  await page.keyboard.press('Escape');
  await row('Still open').getByRole('button', { name: 'Chat' }).click();
  await rewriteRecap(device, chatId, { body: 'The hotel is booked by Ana.' });
  await field.fill('Who books the hotel?');
  await pressSend(field);
  await page.getByText('Message wasn’t sent').waitFor();
  expect(await field.inputValue()).toBe('Who books the hotel?');
  await button('Refresh reference').click();
  await page.getByText('Reference updated').waitFor();
  await pressSend(field);
  await popover.getByText('booked by Ana').first().waitFor();
});

it('starts, mutes and ends listening beside the list, and the sidebar follows', async () => {
  const rail = (name: string) => home().getByRole('complementary').getByRole('button', { name });
  const sidebar = (action: string) => page.locator(`[data-shell-part=sidebar-listening-control] [data-action=${action}]`);
  await rail('Start listening').click();
  await leaveListeningPage(page);
  await rail('Mute microphone').click();
  await rail('Unmute microphone').waitFor();
  await shoot(page, 'home-listening');
  await expect.poll(() => sidebar('microphone').getAttribute('aria-pressed')).toBe('true');
  await rail('Stop listening').click();
  await rail('Start listening').waitFor();
  await expect.poll(() => sidebar('stop').count()).toBe(0);
});

it('keeps the listening control in its place while the list is read', async () => {
  let finish = () => {};
  const end = new Promise<void>((resolve) => {
    finish = resolve;
  });
  await page.route('**/agent/for-you-home-feed', async (route) => {
    await end;
    await route.continue();
  });
  await page.reload();
  const control = home().getByRole('complementary').getByRole('button', { name: 'Start listening' });
  await control.waitFor();
  await shoot(page, 'home-loading');
  const before = await control.boundingBox();
  finish();
  await row('Still open').waitFor();
  expect(await control.boundingBox()).toEqual(before);
  await page.unroute('**/agent/for-you-home-feed');
});

it('says when it can’t be read, and comes by itself when it can again', async () => {
  const choose = async (option: string) => {
    await button('Filter home').click();
    await page.getByRole('menuitemradio', { name: option }).click();
  };
  await refuse({ route: 'POST /agent/for-you-home-feed', times: 20 });
  await choose('Decisions');
  await page.getByText('Couldn’t refresh. Try again later.').waitFor();
  expect(await row('Still open').count()).toBe(1);
  await journey.service.control('switch', { refuse: null });
  await choose('Decisions');
  await row('Still open').waitFor({ state: 'detached' });
  await journey.service.stop();
  await page.reload();
  await home().getByText('Couldn’t load your home').waitFor();
  await shoot(page, 'home-failed');
  await journey.restartService();
  await row('Still open').waitFor();
});

import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { BUDGET, storeSessionOf } from '../../support/meeting.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';
import { rewriteRecap } from '../../support/written-recap.ts';

/** The home page, with what was prepared for the user. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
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
  await journey.service.control('switch', { answerPace: 1000 });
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
const scroller = () => home().locator(':scope > div').last();
const scrollTop = () => scroller().evaluate((element) => element.scrollTop);

it('greets a new account with one calm sentence, and then shows by itself what came out of a session', async () => {
  await home().getByText('As I get to know your work').waitFor();
  await shoot(page, 'home-new');
  await button('Dismiss iOS download card').click();
  ({ chatId } = await storeSessionOf(journey.service, [...BUDGET, 'is the hotel booked', 'well i don’t know']));
  await row('Still open').waitFor();
  await shoot(page, 'home-recap');
  await row('Still open').getByRole('heading').click();
  await page.getByRole('tab', { name: 'Summary' }).waitFor();
  await button('Back').click();
  await row('Still open').waitFor();
});

it('offers what a routine has found, and shows the whole of it', async () => {
  await device.routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: 'once' });
  routine = await idOfRoutine(page, 'Morning brief');
  await addResults(journey.service, routine, [{ text: 'Two things are due today:\n\nThe budget draft, and the figures for Ana.' }]);
  await button('New content').click();
  await row('Two things are due today').waitFor();
  await shoot(page, 'home-result');
  await row('Two things are due today').getByRole('heading').click();
  const dialog = page.getByRole('dialog', { name: 'Two things are due today' });
  await dialog.getByText('the figures for Ana').waitFor();
  await shoot(page, 'home-dialog');
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

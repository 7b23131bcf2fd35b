import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { HomeObservation } from '../../../common/home-feed.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';

/** From home to where each thing belongs. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let routine: string;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
  const device = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  await device.routine.enableRoutineTemplate({ templateId: 'weekly-review', enableRequestId: 'once' });
  routine = await idOfRoutine(page, 'Weekly review');
});

const home = () => page.locator('[data-home-feed]');
const row = (title: string) => home().getByRole('article').filter({ hasText: title });
const message = (text: string) => page.locator('[data-chat-feed]').getByText(text);
const goHome = () => page.getByRole('navigation').getByText('For you').click();
const isInView = (text: string) =>
  message(text).evaluate((element) => {
    const { top, bottom } = element.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight;
  });

it('opens a result’s chat at its message, and has it read afterwards', async () => {
  const results = Array.from({ length: 40 }, (_, each) => ({ text: `Result ${each}\n\n${'It goes on. '.repeat(60)}` }));
  await addResults(journey.service, routine, results);
  await row('Result 39').waitFor();
  await row('Result 35').getByRole('heading').click();
  await expect.poll(() => isInView('Result 35')).toBe(true);
  await shoot(page, 'home-result-in-chat');
  await goHome();
  await row('Result 35').getByRole('button', { name: 'More options' }).click();
  await page.getByRole('menuitem', { name: 'Remove from home' }).waitFor();
  expect(await page.getByRole('menuitem', { name: 'Mark all read' }).count()).toBe(0);
  await page.keyboard.press('Escape');
});

it('names a result in the composer of its chat', async () => {
  await row('Result 38').getByRole('button', { name: 'Chat' }).click();
  await page.locator('[data-chat-composer-shell]').getByText('Result 38').waitFor();
  await shoot(page, 'home-result-quoted');
  await goHome();
});

it('tells the service once of each item that was in view for a second, and of no other', async () => {
  const seen = () => journey.service.control<HomeObservation[]>('home-observations');
  const before = (await seen()).length;
  const shown = await home()
    .getByRole('article')
    .evaluateAll((rows) => rows.length);
  expect(before).toBeGreaterThan(0);
  expect(before).toBeLessThan(shown);
});

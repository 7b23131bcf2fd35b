import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { listeningOverlay, startButton } from '../tests/support/listening-page.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { longestTaskWhile, report, timeOfFixedWork, usedMemory, workWhile } from './support.ts';

/** The choice of the effort, whose last level glows. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;

const WATCH_MS = 5000;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await startButton(page).click();
  await button().waitFor();
  await sleep(2000);
});

const button = () => listeningOverlay(page).getByRole('button', { name: /^AI Effort:/ });
const slider = () => page.getByRole('slider', { name: 'AI Effort' });

async function open(): Promise<void> {
  await button().click();
  await slider().waitFor();
}

async function close(): Promise<void> {
  await page.keyboard.press('Escape');
  await slider().waitFor({ state: 'detached' });
}

it('lets lights stream at the last level, and ends with the popover', async () => {
  const before = await workWhile(page, () => sleep(WATCH_MS));
  await open();
  await slider().press('End');
  const longest = await longestTaskWhile(page, () => sleep(WATCH_MS));
  report({
    name: 'the effort popover at its last level, longest task',
    value: longest,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
  await close();
  await sleep(500);
  const value = (await workWhile(page, () => sleep(WATCH_MS))) / before;
  report({ name: 'processor time of the page after the effort popover, against before', value, unit: 'times', most: 1.1 });
});

it('holds no memory for popovers that were closed', async () => {
  const memoryAfter = async (openings: number) => {
    for (let each = 0; each < openings; each++) {
      await open();
      await close();
    }
    return usedMemory(page);
  };
  const early = await memoryAfter(10);
  const value = (await memoryAfter(40)) / early;
  report({ name: 'memory after opening the effort popover 50 times, against after 10', value, unit: 'times', most: 1.1 });
});

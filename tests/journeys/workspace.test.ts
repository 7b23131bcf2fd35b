import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { until } from '../support/wait.ts';

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
});

it('shows', async () => {
  await page.getByRole('button', { name: 'Task 300' }).click();
  await page.getByLabel('Notes').fill('x');
  await page.waitForTimeout(500);
  await page.screenshot({ path: '/tmp/w2.png' });
  await page.getByRole('button', { name: 'Back' }).click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: '/tmp/w3.png' });
});

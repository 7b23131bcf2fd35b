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
  await page.screenshot({ path: '/tmp/w1.png' });
});

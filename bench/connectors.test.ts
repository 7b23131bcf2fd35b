import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { it } from 'vitest';
import { storeSession, waitForUser } from '../tests/support/account.ts';
import { projectRoot } from '../tests/support/application.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });
const APPS = 300;
const MINUTE_MS = 60_000;

it('watches for a minute whether the user has allowed an app in the browser', async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { moreConnectors: APPS });
  const application = journey.start({
    ZELU_DEV_PAGE: '/',
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: join(journey.home.directory, 'addresses'),
  });
  const [page, other] = await application.twoPages();
  await other.setViewportSize({ width: 1000, height: 700 });
  await Promise.all([page, other].map((each) => waitForUser(each)));
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await page.getByRole('navigation', { name: 'Settings sections' }).getByRole('button', { name: 'Connectors' }).click();
  await page
    .locator('[data-connector]')
    .nth(APPS - 1)
    .waitFor();
  await page.getByRole('button', { name: 'Connect — Gmail' }).click();
  await page.getByText('Authorizing...').first().waitFor();
  const watch = (each: Page) => longestTaskWhile(each, () => page.waitForTimeout(MINUTE_MS), 'tdur');
  const fixedWork = await timeOfFixedWork(page);
  const value = Math.max(await watch(page), await watch(other));
  report({ name: `watching an authorization for a minute with ${APPS} apps, longest task`, value, unit: 'ms', most: 50, fixedWork });
});

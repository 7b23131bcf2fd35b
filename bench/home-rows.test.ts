import type { Page } from 'playwright-core';
import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { addResults } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { leaveListeningPage } from '../tests/support/listening-page.ts';
import { idOfRoutine } from '../tests/support/routines.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { longestTaskWhile, report, scrollThrough, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });
prepareSound();

const ROWS = 1000;
/** Long ago, so that no row has another time to tell meanwhile. */
const START = 1_700_000_000;

const text = (index: number) => `Result ${index}\n\n${'- **Ana** asked for the numbers of March\n'.repeat(index % 8)}`;

/** Counts the changes of the list's elements from here on. */
function countChanges(): void {
  const counted = { changes: 0 };
  Object.assign(window, { counted });
  const observer = new MutationObserver((changes) => (counted.changes += changes.length));
  for (const row of document.querySelectorAll('[data-home-item-id]'))
    observer.observe(row, { subtree: true, childList: true, characterData: true, attributes: true });
}

async function showAll(page: Page): Promise<void> {
  const rows = page.locator('[data-home-feed] article');
  while ((await rows.count()) < ROWS) await page.evaluate(scrollThrough, '[data-home-feed] article');
}

it('rests with 1,000 rows of home while it listens', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const results = Array.from({ length: ROWS }, (_, index) => ({ text: text(index), time: START + index * 60 }));
  await addResults(journey.service, await idOfRoutine(page, 'To-dos'), results);
  await page.locator('[data-home-feed]').getByText('Result 999').waitFor();
  await showAll(page);
  await page.getByRole('complementary').getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  await page.waitForTimeout(3000);

  const fixedWork = await timeOfFixedWork(page);
  await page.evaluate(countChanges);
  const value = await longestTaskWhile(page, () => page.waitForTimeout(10_000), 'tdur');
  const changes = await page.evaluate(() => (window as unknown as { counted: { changes: number } }).counted.changes);
  report({ name: 'longest task in ten seconds at rest with 1,000 rows of home, listening', value, unit: 'ms', most: 50, fixedWork });
  report({ name: 'changes of 1,000 rows of home at rest', value: changes, unit: '', most: 0 });
});

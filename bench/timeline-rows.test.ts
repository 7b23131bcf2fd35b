import { it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTaskWhile, report } from './support.ts';

const journey = prepareJourneys();

it('draws what comes into a long timeline', async () => {
  const windows = await TestWindows.prepare(journey, 'timeline', resolveServerRuntimeConfig(null));
  const page = await windows.open('?rows=1000');
  await page.locator('article').nth(999).waitFor({ state: 'attached' });
  await page.waitForTimeout(5000);
  const value = await longestTaskWhile(page, () => page.evaluate('scene.addRows({ batches: 100, everyMs: 100 })'));
  report({ name: 'ten batches a second in a timeline of 1,000 rows, longest task', value, unit: 'ms', most: 50 });
});

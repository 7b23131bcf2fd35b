import { it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTaskWhile, report } from './support.ts';

const journey = prepareJourneys();
const CARDS = 200;

it('keeps many insights in columns of the same height', async () => {
  const windows = await TestWindows.prepare(journey, 'insights', resolveServerRuntimeConfig(null));
  const page = await windows.open(`?cards=${CARDS}`);
  await page
    .locator('article')
    .nth(CARDS - 1)
    .waitFor({ state: 'attached' });
  const value = await longestTaskWhile(page, () => page.waitForTimeout(3000));
  report({ name: `${CARDS} insights in columns once they are drawn, longest task`, value, unit: 'ms', most: 50 });
});

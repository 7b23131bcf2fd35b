import { it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys();
const CARDS = 200;

it('keeps many insights in columns of the same height', async () => {
  const windows = await TestWindows.prepare(journey, 'insights', resolveServerRuntimeConfig(null));
  const page = await windows.open(`?cards=${CARDS}`);
  const fixedWork = await timeOfFixedWork(page);
  await page.reload();
  await page
    .locator('article')
    .nth(CARDS - 1)
    .waitFor({ state: 'attached' });
  const value = await longestTaskWhile(page, () => page.waitForTimeout(3000), 'tdur');
  report({ name: `${CARDS} insights in columns once they are drawn, longest task`, value, unit: 'ms', most: 50, fixedWork });
  const resizing = await longestTaskWhile(
    page,
    async () => {
      for (const width of [1190, 1180, 1170, 700, 690, 680]) {
        await page.setViewportSize({ width, height: 900 });
        await page.waitForTimeout(500);
      }
    },
    'tdur',
  );
  report({ name: `${CARDS} insights in a window that changes its size, longest task`, value: resizing, unit: 'ms', most: 50, fixedWork });
});

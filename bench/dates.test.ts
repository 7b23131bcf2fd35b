import { it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTask, median, report } from './support.ts';

const journey = prepareJourneys();

it('draws 500 rows with dates', async () => {
  const windows = await TestWindows.prepare(journey, 'data', resolveServerRuntimeConfig(null));
  const page = await windows.open('?dates=500');
  const tasks: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.reload();
    await page.getByRole('button', { name: 'Show dates' }).waitFor();
    await page.waitForTimeout(500);
    tasks.push(await longestTask(page, '[aria-label="Dates"] button'));
  }
  report({ name: '500 rows with dates at once, longest task', value: median(tasks), unit: 'ms', most: 50 });
});

import { afterAll, beforeAll, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTask, median, report } from './support.ts';

let desktop: TestDesktop;
let home: TestHome;
let windows: TestWindows;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
  windows = await TestWindows.prepare({ desktop, home, page: 'data', config: resolveServerRuntimeConfig(null) });
});
afterAll(async () => {
  await windows.close();
  await desktop.close();
  home.remove();
});

it('draws 500 rows with dates', async () => {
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

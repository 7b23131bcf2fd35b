import { afterAll, beforeAll, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { median, report } from './support.ts';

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
    tasks.push(
      await page.evaluate(async () => {
        const channel = new MessageChannel();
        let longest = 0;
        let last = performance.now();
        // Each message waits for the task before it, so the gaps between them are the tasks.
        channel.port1.onmessage = () => {
          longest = Math.max(longest, performance.now() - last);
          last = performance.now();
          channel.port2.postMessage(0);
        };
        channel.port2.postMessage(0);
        document.querySelector<HTMLElement>('[aria-label="Dates"] button')?.click();
        await new Promise((resolve) => setTimeout(resolve, 500));
        channel.port1.close();
        return longest;
      }),
    );
  }
  report({ name: '500 rows with dates at once, longest task', value: median(tasks), unit: 'ms', most: 50 });
});

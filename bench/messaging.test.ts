import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { PageRequests } from '../main/bridge/requests.ts';
import { Browser } from '../platform/desktop/browser.ts';
import { DesktopShell, type PageWindow } from '../platform/desktop/shell.ts';
import { projectRoot, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { pageState } from '../tests/support/page-state.ts';
import { until } from '../tests/support/wait.ts';
import { median, report } from './support.ts';

let desktop: TestDesktop;
let home: TestHome;
let shell: DesktopShell;
let window: PageWindow;

beforeAll(async () => {
  desktop = await startDesktop();
  process.env.DISPLAY = desktop.display;
  home = new TestHome();
  const browser = new Browser({
    buildDirectory: join(projectRoot, 'build'),
    userDataDirectory: home.userData,
    chromium: process.env.ZELU_TEST_CHROMIUM as string,
  });
  shell = new DesktopShell(browser);
  window = shell.openWindow({
    path: '/~blank',
    bridgeScript: `window.port = pagePort;\n${readFileSync(join(projectRoot, 'build', 'bridge.js'), 'utf8')}`,
    scriptArguments: [pageState()],
  });
  await until(() => run<boolean>('"port" in window'));
  shell.handle('bench.echo', (value: unknown) => value);
});
afterAll(async () => {
  await shell.close();
  await desktop.close();
  home.remove();
});

async function run<T>(expression: string): Promise<T> {
  return (await (await window.opened).send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })).result.value;
}

it('answers small requests', async () => {
  const rate = await run<number>(`(async () => {
    for (let each = 0; each < 200; each++) await port.request('bench.echo', { id: each });
    const start = performance.now();
    for (let each = 0; each < 2000; each++) await port.request('bench.echo', { id: each });
    return 2000 * 1000 / (performance.now() - start);
  })()`);
  report({ name: 'requests from a page, one after another', value: rate, unit: '/s', least: 500 });
});

it('answers requests of the page object about as fast', async () => {
  const requests = new PageRequests(shell);
  requests.handle('keepAwake.setEnabled', (enabled) => enabled as boolean);
  // Both sorts take turns, so that a busy moment of the machine slows both.
  const [bare, object] = await run<[number, number]>(`(async () => {
    const sorts = [() => port.request('bench.echo', true), () => zelu.keepAwake.setEnabled(true)];
    const times = [0, 0];
    for (let round = 0; round < 100; round++) {
      for (const [index, ask] of sorts.entries()) {
        const start = performance.now();
        for (let each = 0; each < 20; each++) await ask();
        if (round >= 10) times[index] += performance.now() - start;
      }
    }
    return times;
  })()`);
  report({ name: 'requests through window.zelu, against bare ones', value: bare / object, unit: '×', least: 0.8 });
});

it('carries large byte arrays', async () => {
  const times: number[] = [];
  for (let each = 0; each < 5; each++) {
    times.push(
      await run<number>(`(async () => {
        const bytes = new Uint8Array(50 * 2 ** 20).fill(9);
        const start = performance.now();
        await port.request('bench.echo', bytes);
        return performance.now() - start;
      })()`),
    );
  }
  report({ name: '50 MiB to the main process and back', value: median(times), unit: 'ms', most: 2000 });
});

import { join } from 'node:path';
import { afterAll, beforeAll, it } from 'vitest';
import { DesktopShell, type PageWindow } from '../platform/desktop/shell.ts';
import { projectRoot, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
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
  shell = new DesktopShell({
    buildDirectory: join(projectRoot, 'build'),
    userDataDirectory: home.userData,
    chromium: process.env.ZELU_TEST_CHROMIUM as string,
  });
  window = shell.openWindow({ path: '/~blank', bridgeScript: 'window.port = pagePort', scriptArguments: [] });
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

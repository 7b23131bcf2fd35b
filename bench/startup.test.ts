import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { projectRoot, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { TestService } from '../tests/support/service.ts';
import { until } from '../tests/support/wait.ts';
import { median, report } from './support.ts';

const chromiumScript = join(projectRoot, 'tests', 'support', 'chromium.sh');
let desktop: TestDesktop;
let home: TestHome;
let service: TestService;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
  service = await TestService.start(home);
});
afterAll(async () => {
  await service.stop();
  await desktop.close();
  home.remove();
});

/** Milliseconds from starting a program to the first thing painted in its window. */
async function timeToPaint(start: () => ChildProcess, profile: string): Promise<number> {
  const portFile = join(profile, 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  const begin = Date.now();
  const child = start();
  // Asking while the window comes up would slow it down.
  const port = await until(() => readFileSync(portFile, 'utf8').split('\n')[0]);
  await new Promise((resolve) => setTimeout(resolve, 1500));
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const page = await until(() => browser.contexts()[0]?.pages()[0]);
  const painted = await until(() =>
    page.evaluate(() => {
      const [paint] = performance.getEntriesByName('first-contentful-paint');
      return paint && performance.timeOrigin + paint.startTime;
    }),
  );
  const ended = once(child, 'exit');
  await (await browser.newBrowserCDPSession()).send('Browser.close').catch(() => {});
  await ended;
  return painted - begin;
}

it('paints its first page', async () => {
  const env = { ...process.env, ...desktop.env, ...service.env, ZELU_CHROMIUM: chromiumScript };
  const profile = join(home.directory, 'empty');
  const empty = () => {
    const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
    const page = 'data:text/html,<title>Empty</title><p>Empty';
    const words = [
      `--user-data-dir=${profile}`,
      '--no-first-run',
      '--disable-background-networking',
      '--ozone-platform=x11',
      ...root,
      `--app=${page}`,
    ];
    return spawn(chromiumScript, words, { stdio: 'ignore', env });
  };
  const zelu = () =>
    spawn(process.execPath, ['build/main.js', `--user-data-dir=${home.userData}`], { cwd: projectRoot, stdio: 'ignore', env });
  const ratios: number[] = [];
  const times: number[] = [];
  for (let each = 0; each < 6; each++) {
    const emptyTime = await timeToPaint(empty, profile);
    const time = await timeToPaint(zelu, join(home.userData, 'Chromium'));
    // The first round fills both profiles.
    if (each === 0) continue;
    times.push(time);
    ratios.push(time / emptyTime);
  }
  report({ name: 'start to first painted page', value: median(times), unit: 'ms' });
  report({ name: 'the same, against an empty window', value: median(ratios), unit: 'times', most: 1.6 });
});

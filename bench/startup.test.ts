import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, it } from 'vitest';
import { signIn, startClient } from '../tests/support/account.ts';
import { copyProject, projectRoot, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { addResults } from '../tests/support/home.ts';
import { MAC } from '../tests/support/local-agent.ts';
import { TestService } from '../tests/support/service.ts';
import { until } from '../tests/support/wait.ts';
import { median, report } from './support.ts';

const chromiumScript = join(projectRoot, 'tests', 'support', 'chromium.sh');
let desktop: TestDesktop;
let home: TestHome;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
});
afterAll(async () => {
  await desktop.close();
  home.remove();
});

/** When the page's first content was painted, in milliseconds since 1970. */
const firstPaint = (page: Page) =>
  page.evaluate(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    return paint && performance.timeOrigin + paint.startTime;
  });

/** The same for the workspace's first text, and for the page's largest, which is that of the first row. */
const homePaints = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<{ workspace: number | undefined; row: number }>((resolve) => {
        const observer = new PerformanceObserver((list) => {
          const paints = list.getEntries() as (PerformanceEntry & { element?: Element | null })[];
          const first = paints.find(({ element }) => element?.closest('[data-shell-part="zelu-shell"]'));
          const { timeOrigin } = performance;
          resolve({ workspace: first && timeOrigin + first.startTime, row: timeOrigin + (paints.at(-1)?.startTime ?? 0) });
        });
        observer.observe({ type: 'largest-contentful-paint', buffered: true });
      }),
  );
const workspacePaint = async (page: Page) => (await homePaints(page)).workspace;

/** Milliseconds from starting a program until its window shows what is asked for. */
async function timeUntil(shown: (page: Page) => Promise<number | undefined>, start: () => ChildProcess, profile: string): Promise<number> {
  const portFile = join(profile, 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  const begin = Date.now();
  const child = start();
  // Asking while the window comes up would slow it down.
  const port = await until(() => readFileSync(portFile, 'utf8').split('\n')[0]);
  await new Promise((resolve) => setTimeout(resolve, 2000));
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const page = await until(() => browser.contexts()[0]?.pages()[0]);
  const time = await until(() => shown(page));
  const ended = once(child, 'exit');
  await (await browser.newBrowserCDPSession()).send('Browser.close').catch(() => {});
  await ended;
  return time - begin;
}

const env = () => ({
  ...process.env,
  // Some companies set it. Then each start of Node reads a file of certificates first, which says nothing of Zelu.
  NODE_EXTRA_CA_CERTS: undefined,
  ...desktop.env,
  ZELU_SERVICE_DATA: home.serviceData,
  ZELU_CHROMIUM: chromiumScript,
});

/** Starts Zelu as users do, from the given copy of the project. */
const startZelu = (root = projectRoot, userData = home.userData, system: NodeJS.ProcessEnv = {}) =>
  spawn(process.execPath, ['scripts/start.mjs', `--user-data-dir=${userData}`], {
    cwd: root,
    stdio: 'ignore',
    env: { ...env(), ...system },
  });

/** A Chromium window with nothing but a word in it. */
function startEmptyWindow(profile: string): ChildProcess {
  const root = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const window = ['--ozone-platform=x11', '--app=data:text/html,<title>Empty</title><p>Empty'];
  const words = [`--user-data-dir=${profile}`, '--no-first-run', '--disable-background-networking', ...root, ...window];
  return spawn(chromiumScript, words, { stdio: 'ignore', env: env() });
}

type Measured = () => Promise<number>;

const timeOfZelu =
  (shown: (page: Page) => Promise<number | undefined>, root?: string, userData = home.userData): Measured =>
  () =>
    timeUntil(shown, () => startZelu(root, userData), join(userData, 'Chromium'));

const timeOfEmptyWindow: Measured = () => {
  const profile = join(home.directory, 'empty');
  return timeUntil(firstPaint, () => startEmptyWindow(profile), profile);
};

/** Compares two starts in turns, so that a busy machine slows both. */
async function compare(measured: Measured, reference: Measured): Promise<{ time: number; ratio: number }> {
  const times: number[] = [];
  const ratios: number[] = [];
  for (let each = 0; each < 8; each++) {
    const referenceTime = await reference();
    const time = await measured();
    // The first round fills the profiles.
    if (each === 0) continue;
    times.push(time);
    ratios.push(time / referenceTime);
  }
  return { time: median(times), ratio: median(ratios) };
}

/** Builds a copy of the project that speaks English alone. */
function buildWithoutLanguages(): string {
  const copy = copyProject(join(home.directory, 'english'));
  const tables = join(copy, 'common', 'i18n', 'tables');
  for (const name of readdirSync(tables)) if (name !== 'en.json') writeFileSync(join(tables, name), '{}');
  execFileSync(process.execPath, ['scripts/build.mjs'], { cwd: copy, stdio: 'ignore' });
  return copy;
}

it('paints its first page', async () => {
  const { time, ratio } = await compare(timeOfZelu(firstPaint), timeOfEmptyWindow);
  report({ name: 'start to first painted page', value: time, unit: 'ms' });
  report({ name: 'the same, against an empty window', value: ratio, unit: 'times', most: 1.3 });
});

it('starts no slower with eleven full languages', async () => {
  const { ratio } = await compare(timeOfZelu(firstPaint), timeOfZelu(firstPaint, buildWithoutLanguages()));
  report({ name: 'start with eleven full languages, against English alone', value: ratio, unit: 'times', most: 1.05 });
});

/** Leaves a user who has been greeted, for the starts that follow. */
async function storeUser(service: TestService, { userData }: TestHome): Promise<void> {
  const { client, shutdown } = await startClient(service, userData);
  await signIn(client, service);
  // The service that comes with Zelu knows nothing of this one's switches.
  const { session } = await client.onboarding.startOnboarding({ language: 'en', timezone: 'UTC' });
  if (session?.status === 'active') await client.onboarding.finishOnboarding(session);
  shutdown();
}

it('shows the workspace to a user who is still signed in', async () => {
  const service = await TestService.start(home);
  await storeUser(service, home);
  await service.stop();
  const { time, ratio } = await compare(timeOfZelu(workspacePaint), timeOfEmptyWindow);
  report({ name: 'start to the workspace', value: time, unit: 'ms' });
  report({ name: 'start to the workspace, against an empty window', value: ratio, unit: 'times', most: 2 });
});

/** Leaves a user whose home page has a row. */
async function storeUserWithNews(): Promise<void> {
  const service = await TestService.start(home);
  await storeUser(service, home);
  const { client, shutdown } = await startClient(service, home.userData);
  await client.auth.restoreSession({});
  const { routines } = await client.routine.listRoutines({ policy: 0 });
  await addResults(service, routines[0]?.id ?? '', [{ text: `The first result\n\n${'It goes over two lines. '.repeat(9)}` }]);
  shutdown();
  await service.stop();
}

it('shows the workspace as soon with an agent beside it', async () => {
  const service = await TestService.start(home);
  await storeUser(service, home);
  await service.stop();
  const timeOn = (system: NodeJS.ProcessEnv) => () =>
    timeUntil(
      async (page) => (await homePaints(page)).row,
      () => startZelu(projectRoot, home.userData, system),
      join(home.userData, 'Chromium'),
    );
  const { ratio } = await compare(timeOn(MAC), timeOn({ ...MAC, ZELU_DEV_SYSTEM_VERSION: '13' }));
  report({ name: 'start to the workspace with an agent, against without', value: ratio, unit: 'times', most: 1.1 });
});

it('shows the first row of the home page soon after the workspace', async () => {
  await storeUserWithNews();
  const ratios: number[] = [];
  for (let each = 0; each < 6; each++) {
    let wait = 0;
    const rowAfter = await timeOfZelu(async (page) => {
      const { workspace, row } = await homePaints(page);
      wait = row - (workspace ?? row);
      return row;
    })();
    // The first round fills the profile.
    if (each > 0) ratios.push(rowAfter / (rowAfter - wait));
  }
  report({ name: 'start to the first row of home, against the start to the workspace', value: median(ratios), unit: 'times', most: 1.3 });
});

/** Builds a copy of the project whose home page has no sky. */
function buildWithoutSky(): string {
  const copy = copyProject(join(home.directory, 'no-sky'));
  const route = join(copy, 'renderer', 'home', 'home-route.tsx');
  const code = readFileSync(route, 'utf8');
  if (!code.includes(' sky={sky}')) throw new Error('The home page has no sky to take away.');
  writeFileSync(route, code.replace(' sky={sky}', ''));
  execFileSync(process.execPath, ['scripts/build.mjs'], { cwd: copy, stdio: 'ignore' });
  return copy;
}

it('shows the first row of the home page as soon with the sky behind it', async () => {
  await storeUserWithNews();
  const rowPaint = async (page: Page) => (await homePaints(page)).row;
  const { ratio } = await compare(timeOfZelu(rowPaint), timeOfZelu(rowPaint, buildWithoutSky()));
  report({ name: 'start to the first row of home with the sky, against without', value: ratio, unit: 'times', most: 1.1 });
});

/** Fills the store of kept answers, once it is known whose they are, and answers when the workspace shows. */
async function paintAndFill(page: Page): Promise<number | undefined> {
  const time = await workspacePaint(page);
  await page.evaluate(async () => {
    const KEY = 'zelu-query-cache.v1';
    const scope = String((await window.zelu?.auth.getState())?.userinfo?.id);
    const row = { title: 'Minutes of a meeting', summary: 'x'.repeat(180) };
    const entries = Array.from({ length: 10 }, (_, index) => [`["zelu-query","bench.${index}",[]]`, Array(850).fill(row)]);
    localStorage.setItem(KEY, JSON.stringify({ scope, version: window.zelu?.app.version, entries }));
    // The page's own last save would take its place.
    Storage.prototype.setItem = () => {};
  });
  return time;
}

it('shows the workspace as soon with all the answers that are kept', async () => {
  const full = new TestHome();
  const service = await TestService.start(home);
  for (const each of [home, full]) await storeUser(service, each);
  await service.stop();
  const { ratio } = await compare(timeOfZelu(paintAndFill, undefined, full.userData), timeOfZelu(workspacePaint));
  full.remove();
  report({ name: 'start to the workspace with a full store of answers, against without', value: ratio, unit: 'times', most: 1.1 });
});

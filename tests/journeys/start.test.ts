import { spawnSync } from 'node:child_process';
import { chmodSync, cpSync, readFileSync, symlinkSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { projectRoot, TestApplication, TestHome } from '../support/application.ts';
import { startDesktop, type TestDesktop } from '../support/desktop.ts';

let desktop: TestDesktop;
let home: TestHome;
let running: TestApplication[];

beforeAll(async () => {
  desktop = await startDesktop();
});
afterAll(() => desktop.close());
beforeEach(() => {
  home = new TestHome();
  running = [];
});
afterEach(async () => {
  for (const application of running) await application.stop();
  home.remove();
});

function start(env: NodeJS.ProcessEnv = {}): TestApplication {
  const application = new TestApplication({ desktop, home, env });
  running.push(application);
  return application;
}

it('opens a window with name and version', async () => {
  const application = start();
  const page = await application.page();
  await page.getByText('Continue with email').waitFor();
  expect(await page.title()).toBe('Zelu');
  expect(await page.evaluate(() => [window.zelu?.app.name, window.zelu?.app.version])).toEqual(['Zelu', '2.0.0']);
  await application.waitForOutput(/The core service uses http:\/\/127\.0\.0\.1:\d+\/ and http:\/\/127\.0\.0\.1:\d+\//);
});

it('keeps the origin and what pages stored over a restart', async () => {
  const first = start();
  await (await first.page()).evaluate(() => localStorage.setItem('note', 'still here'));
  const origin = await (await first.page()).evaluate(() => location.origin);
  await first.stop();
  const page = await start().page();
  expect(await page.evaluate(() => [location.origin, localStorage.getItem('note')])).toEqual([origin, 'still here']);
});

it.each<[string, (application: TestApplication) => void]>([
  ['Ctrl+C in the terminal', ({ launcher }) => process.kill(-(launcher.pid as number), 'SIGINT')],
  ['the main process being killed', (application) => process.kill(application.processOf('main.js'), 'SIGKILL')],
  ['the launcher being killed', ({ launcher }) => launcher.kill('SIGKILL')],
])('leaves no process after %s', async (_, end) => {
  const application = start();
  await application.page();
  end(application);
  await application.waitUntilGone();
});

it('names the port that another program has taken, and ends', async () => {
  const first = start();
  await first.page();
  await first.stop();
  const { api } = JSON.parse(readFileSync(join(home.serviceData, 'ports.json'), 'utf8'));
  const thief = createServer().listen(api, '127.0.0.1');
  try {
    const second = start();
    expect(await second.ended()).toBe(1);
    expect(second.output).toContain(`Another program uses port ${api}`);
  } finally {
    thief.close();
  }
});

it('says in one line which command installs Chromium when it lacks the right to do so', () => {
  // A copy that everybody may read, and a path on which there is a package manager but no browser.
  chmodSync(home.directory, 0o755);
  cpSync(join(projectRoot, 'scripts'), join(home.directory, 'scripts'), { recursive: true });
  symlinkSync('/usr/bin/apt-get', join(home.directory, 'apt-get'));
  const { status, stderr } = spawnSync(process.execPath, [join(home.directory, 'scripts', 'start.mjs')], {
    env: { PATH: home.directory },
    uid: 65534,
    gid: 65534,
    encoding: 'utf8',
  });
  expect([status, stderr]).toEqual([1, 'Zelu needs chromium. Install it with: sudo apt-get install chromium\n']);
});

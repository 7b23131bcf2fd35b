import { execFileSync, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, cpSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { createServer } from 'node:net';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { copyProject, projectRoot, TestApplication } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { storeInPage } from '../../support/page-storage.ts';
import { SHORT_PATIENCE } from '../../support/patience.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();

/** What a fresh clone starts with, before anything is installed. */
function copyLauncher(directory: string): void {
  for (const path of [
    'scripts',
    'platform/environment.mjs',
    'platform/is-running.mjs',
    'platform/programs.mjs',
    'service/known-ports.mjs',
    'service/recogniser/find.mjs',
  ])
    cpSync(join(projectRoot, path), join(directory, path), { recursive: true });
}

it('opens a window with name and version', async () => {
  const application = journey.start();
  const page = await application.page();
  await page.getByText('Continue with email').waitFor();
  expect(await page.title()).toBe('Zelu');
  expect(await page.evaluate(() => [window.zelu?.app.name, window.zelu?.app.version])).toEqual(['Zelu', '2.0.0']);
  await application.waitForOutput(/\[startup-timing\] launcher -> Chromium \d+, .*, first painted page \d+ ms/);
  await application.waitForOutput(/The core service uses http:\/\/127\.0\.0\.1:\d+\/ and http:\/\/127\.0\.0\.1:\d+\//);
});

it('shows nothing of a build that is older than its sources', async () => {
  const { desktop, home } = journey;
  const root = copyProject(join(home.directory, 'project'));
  execFileSync(process.execPath, ['scripts/build.mjs'], { cwd: root, stdio: 'ignore' });
  const page = join(root, 'renderer', 'index.html');
  writeFileSync(page, readFileSync(page, 'utf8').replace('<html ', '<html data-is-new '));
  const application = new TestApplication({ desktop, home, root });
  journey.endsWith(() => application.stop());
  const search = ['search', '--onlyvisible', '--class', 'Zelu'];
  const shownEarly: string[] = [];
  while (!application.output.includes('first main window created')) {
    shownEarly.push(spawnSync('xdotool', search, { encoding: 'utf8', env: { ...process.env, ...desktop.env } }).stdout);
    await sleep(20);
  }
  expect(shownEarly.join('')).toBe('');
  expect(await (await application.page()).locator('html[data-is-new]').count()).toBe(1);
});

it('keeps the origin and what pages stored over a restart', async () => {
  const first = journey.start();
  await storeInPage(await first.page(), journey.home, 'note', 'still here');
  const origin = await (await first.page()).evaluate(() => location.origin);
  await first.stop();
  const page = await journey.start().page();
  expect(await page.evaluate(() => [location.origin, localStorage.getItem('note')])).toEqual([origin, 'still here']);
});

it('keeps what pages stored when the main process is killed', async () => {
  const first = journey.start();
  await first.page();
  await first.stop();
  const killed = journey.start();
  await storeInPage(await killed.page(), journey.home, 'note', 'still here');
  process.kill(killed.processOf('main.js'), 'SIGKILL');
  expect(await killed.ended()).toBe(1);
  expect(await (await journey.start().page()).evaluate(() => localStorage.getItem('note'))).toBe('still here');
});

it('says that it can not write its data, and ends', async () => {
  writeFileSync(join(journey.home.userData, 'Chromium'), '');
  const application = journey.start();
  expect(await application.ended()).toBe(1);
  expect(application.output).toMatch(/^ENOTDIR: .*Chromium/m);
});

function quitWithout(hanging: 'main.js' | 'service.js', application: TestApplication): void {
  process.kill(application.processOf(hanging), 'SIGSTOP');
  application.launcher.kill('SIGTERM');
}

it.each<[string, (application: TestApplication) => void]>([
  ['Ctrl+C in the terminal', ({ launcher }) => process.kill(-(launcher.pid as number), 'SIGINT')],
  ['the main process being killed', (application) => process.kill(application.processOf('main.js'), 'SIGKILL')],
  ['the launcher being killed', ({ launcher }) => launcher.kill('SIGKILL')],
  ['quitting while the main process hangs', (application) => quitWithout('main.js', application)],
  ['quitting while the local service hangs', (application) => quitWithout('service.js', application)],
])('leaves no process after %s', async (_, end) => {
  const application = journey.start(SHORT_PATIENCE);
  await application.page();
  end(application);
  await application.waitUntilGone();
});

it('names the port that another program has taken, and ends', async () => {
  const first = journey.start();
  await first.page();
  await first.stop();
  const { api } = JSON.parse(readFileSync(join(journey.home.serviceData, 'ports.json'), 'utf8'));
  const thief = createServer().listen(api, '127.0.0.1');
  try {
    const second = journey.start();
    expect(await second.ended()).toBe(1);
    expect(second.output).toContain(`Another program uses port ${api}`);
  } finally {
    thief.close();
  }
});

it('takes new ports in place of one that can not be', async () => {
  mkdirSync(journey.home.serviceData);
  writeFileSync(join(journey.home.serviceData, 'ports.json'), '{"api":-1,"agent":21000}');
  const application = journey.start();
  await application.page();
  expect(await application.control('outbox')).toEqual([]);
});

it('starts a local service that has died again, with its secret and ports, which nobody else gets meanwhile', async () => {
  const application = journey.start();
  await application.page();
  expect(await application.control('outbox')).toEqual([]);
  const dead = application.processOf('service.js');
  process.kill(dead, 'SIGKILL');
  await application.waitForOutput('The local service has ended with SIGKILL. It starts again now.');
  const { api } = JSON.parse(readFileSync(join(journey.home.serviceData, 'ports.json'), 'utf8'));
  for (const host of ['127.0.0.1', '::1']) {
    await expect(once(createServer().listen(api, host), 'listening')).rejects.toThrow('EADDRINUSE');
  }
  expect(await until(() => application.control('outbox'), 'the same service')).toEqual([]);
  expect(application.processOf('service.js')).not.toBe(dead);
  // Browsers look there first for its web sites.
  const visit = get({ host: '::1', port: api, path: '/m/share?k=a', headers: { Host: `www.zelu.localhost:${api}` } });
  const [{ statusCode }] = await once(visit, 'response');
  visit.destroy();
  expect(statusCode).toBe(200);
});

it.each<[string, Record<string, string>, boolean]>([
  ['an installation that was interrupted', { 'better-sqlite3/package.json': '{}' }, true],
  ['other versions', { '.package-lock.json': '{"packages":{"node_modules/a":{"version":"1.0.0"}}}' }, true],
  ["the user's own installation", { '.package-lock.json': '{"packages":{"node_modules/a":{"version":"2.0.0"}}}' }, false],
])('installs the packages after %s: %#', (_, files, installs) => {
  const { directory } = journey.home;
  const write = (name: string, text: string, mode?: number) => {
    mkdirSync(dirname(join(directory, name)), { recursive: true });
    writeFileSync(join(directory, name), text, { mode });
  };
  copyLauncher(directory);
  const other = { version: '1.0.0', optional: true };
  write('package-lock.json', JSON.stringify({ packages: { '': {}, 'node_modules/a': { version: '2.0.0' }, 'node_modules/other': other } }));
  for (const [name, text] of Object.entries(files)) write(`node_modules/${name}`, text);
  write('bin/npm', '#!/bin/sh\necho "npm $1"', 0o755);
  const setUp = () =>
    spawnSync(process.execPath, ['--input-type=module', '--eval', "(await import('./scripts/setup.mjs')).setUp()"], {
      cwd: directory,
      env: { PATH: `${join(directory, 'bin')}:${process.env.PATH}`, ZELU_CHROMIUM: process.env.ZELU_TEST_CHROMIUM },
      encoding: 'utf8',
    });
  expect(setUp()).toMatchObject({ status: 0, stderr: '', stdout: installs ? 'Installing npm packages …\nnpm ci\n' : '' });
});

it('says in one line which command installs Chromium when it lacks the right to do so', () => {
  // A copy that everybody may read, and a path on which there is a package manager but no browser.
  chmodSync(journey.home.directory, 0o755);
  copyLauncher(journey.home.directory);
  symlinkSync('/usr/bin/apt-get', join(journey.home.directory, 'apt-get'));
  const { status, stderr } = spawnSync(process.execPath, [join(journey.home.directory, 'scripts', 'start.mjs')], {
    env: { PATH: journey.home.directory },
    uid: 65534,
    gid: 65534,
    encoding: 'utf8',
  });
  expect([status, stderr]).toEqual([1, 'Zelu needs chromium. Install it with: sudo apt-get install chromium\n']);
});

it('waits for another program that uses the package manager, and for no other failure', () => {
  const { directory } = journey.home;
  copyLauncher(directory);
  const install = (failure: string) => {
    const script = `#!/bin/sh
      echo "$1" >> ${directory}/asked
      [ "$(/usr/bin/wc -l < ${directory}/asked)" -gt 2 ] && exit 0
      echo "E: ${failure}" >&2
      exit 100`;
    writeFileSync(join(directory, 'asked'), '');
    writeFileSync(join(directory, 'apt-get'), script, { mode: 0o755 });
    const words = ['--input-type=module', '--eval', "(await import('./scripts/setup.mjs')).installPrograms()"];
    const { stderr } = spawnSync(process.execPath, words, { cwd: directory, env: { PATH: directory }, encoding: 'utf8' });
    return [readFileSync(join(directory, 'asked'), 'utf8').split('\n').filter(Boolean), stderr.includes(failure)];
  };
  expect(install('Could not get lock /var/lib/apt/lists/lock.')).toEqual([['update', 'update', 'update', 'install'], false]);
  expect(install('Unable to locate package chromium')).toEqual([['update', 'install'], true]);
});

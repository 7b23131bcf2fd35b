import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { projectRoot, type TestApplication } from '../support/application.ts';
import { prepareJourneys } from '../support/journey.ts';
import { until } from '../support/wait.ts';

const journey = prepareJourneys();

it('admits one of two starts at the same moment, and the other ends well without a service of its own', async () => {
  const both = [journey.start(), journey.start()];
  const refused = await Promise.race(both.map(async (application) => ({ application, code: await application.ended() })));
  expect([refused.code, refused.application.output]).toEqual([0, '']);
  const admitted = both.find((application) => application !== refused.application) as TestApplication;
  await admitted.page();
  for (const end of ['socket', 'lock']) expect(statSync(`${journey.home.userData}.${end}`).mode & 0o777).toBe(0o600);
});

it('keeps the newest link when a second start comes before the first is ready', async () => {
  const first = journey.start({}, ['zelu://memory']);
  await until(() => first.processes().length > 1, 'the first start');
  expect(await journey.start({}, ['zelu://for-you']).ended()).toBe(0);
  const page = await first.page();
  await first.waitForOutput('main services ready');
  expect(await page.evaluate(() => window.zelu?.deepLink.consumePending())).toBe('zelu://for-you');
});

it('says that the running Zelu hangs', async () => {
  const hanging = journey.start();
  await hanging.page();
  const main = hanging.processOf('main.js');
  process.kill(main, 'SIGSTOP');
  const second = journey.start();
  expect(await second.ended()).toBe(1);
  expect(second.output).toBe('Zelu is running already, but does not answer.\n');
  process.kill(main, 'SIGCONT');
});

it('starts again after a launcher that was killed', async () => {
  const killed = journey.start();
  await killed.page();
  killed.launcher.kill('SIGKILL');
  await killed.waitUntilGone();
  await journey.start().page();
});

it('leaves no process behind, however early the launcher is killed', async () => {
  for (const delay of [0, 50, 100, 200, 400]) {
    const application = journey.start();
    await until(() => application.processes().some(({ command }) => command.includes('/main.js')), 'the main process');
    await sleep(delay);
    application.launcher.kill('SIGKILL');
    await application.waitUntilGone();
  }
});

it('leaves a running Zelu its build while others are made', async () => {
  const { directory } = journey.home;
  cpSync(join(projectRoot, 'scripts', 'builds.mjs'), join(directory, 'scripts', 'builds.mjs'));
  const script = (code: string) => ['--input-type=module', '--eval', `import { addBuild, holdBuild } from './scripts/builds.mjs'; ${code}`];
  const build = (page: string) =>
    execFileSync(
      process.execPath,
      script(`await addBuild((to) => import('node:fs').then((fs) => fs.writeFileSync(to + '/page', '${page}')))`),
      {
        cwd: directory,
      },
    );
  build('one');
  const running = spawn(process.execPath, script('console.log(holdBuild()); setInterval(() => {}, 1000)'), { cwd: directory });
  const [output] = await once(running.stdout, 'data');
  const held = String(output).trim();
  // An interrupted build leaves such a link when its folder has gone.
  symlinkSync(join(directory, 'gone'), join(directory, 'builds', 'zelu-gone.link'));
  build('two');
  expect(readdirSync(join(directory, 'builds'))).not.toContain('zelu-gone.link');
  expect([join(held, 'page'), join(directory, 'build', 'page')].map((file) => readFileSync(file, 'utf8'))).toEqual(['one', 'two']);
  running.kill();
  await once(running, 'exit');
  build('three');
  expect(existsSync(held)).toBe(false);
});

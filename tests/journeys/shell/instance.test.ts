import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, readdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { projectRoot, TestApplication, TestHome } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { SHORT_PATIENCE } from '../../support/patience.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();
// How starts meet is what these journeys look at, so none of them waits for others.
process.env.JOURNEY_STARTS_AT_ONCE = '';

it('admits one of two starts at the same moment, and the other ends well without a service of its own', async () => {
  const both = [journey.start(), journey.start()];
  const refused = await Promise.race(both.map(async (application) => ({ application, code: await application.ended() })));
  expect([refused.code, refused.application.output]).toEqual([0, '']);
  const admitted = both.find((application) => application !== refused.application) as TestApplication;
  await admitted.page();
  for (const end of ['socket', 'lock']) expect(statSync(`${journey.home.userData}.${end}`).mode & 0o777).toBe(0o600);
  // A lock that has to write keeps Zelu from starting on a full disk.
  expect(existsSync(`${journey.home.userData}.lock-journal`)).toBe(false);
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
  const second = journey.start(SHORT_PATIENCE);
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

/** Waits for a process of the application that was started with this word. */
const begun = (application: TestApplication, word: string) =>
  until(() => application.processes().some(({ command }) => command.includes(word)), word);

it.each<[string, number[], (application: TestApplication) => void]>([
  ['the launcher is killed', [0, 50, 100, 200, 400], ({ launcher }) => launcher.kill('SIGKILL')],
  ['the main process is killed', [0, 50, 100, 200], (application) => process.kill(application.processOf('main.js'), 'SIGKILL')],
  ['Ctrl+C is pressed as the window opens', [100, 130, 160, 190, 220], ({ launcher }) => process.kill(-(launcher.pid as number), 'SIGINT')],
])('leaves no process behind, however early %s', async (_, delays, end) => {
  // Only with data of an earlier start does the launcher start Chromium itself.
  const first = journey.start();
  await first.page();
  await first.stop();
  for (const delay of delays) {
    const application = journey.start();
    await begun(application, '/main.js');
    await sleep(delay);
    end(application);
    await application.waitUntilGone();
  }
});

/** Has Chromium do something before it starts without a window, and answers the variable that names it. */
function chromiumAfter(name: string, commands: string): NodeJS.ProcessEnv {
  const file = join(journey.home.directory, name);
  const chromium = process.env.ZELU_CHROMIUM ?? join(projectRoot, 'tests', 'support', 'chromium.sh');
  writeFileSync(file, `#!/bin/sh\ncase "$*" in *--no-startup-window*) ${commands};; esac\nexec "${chromium}" "$@"\n`, { mode: 0o755 });
  return { ZELU_CHROMIUM: file };
}

it('opens its window although the Chromium of a start that may not open comes first', async () => {
  // The first launcher stands still before it can ask for the lock, and its Chromium takes the profile all the same.
  const refused = journey.start(chromiumAfter('one', 'kill -STOP $PPID; sleep 0.7'));
  await begun(refused, '/one');
  const admitted = journey.start(chromiumAfter('other', 'sleep 1.3'));
  await sleep(1300);
  refused.launcher.kill('SIGCONT');
  expect(await refused.ended()).toBe(0);
  await admitted.waitForOutput('first painted page');
});

it('leaves the window of another Zelu alone that opens at the same moment', async () => {
  const slow = journey.start(chromiumAfter('slow', 'sleep 2'));
  const { desktop } = journey;
  const home = new TestHome();
  journey.endsWith(() => home.remove());
  const other = new TestApplication({ desktop, home });
  journey.endsWith(() => other.stop());
  await Promise.all([slow, other].map((application) => application.waitForOutput('main services ready')));
  await other.stop();
  await sleep(500);
  expect(slow.launcher.exitCode).toBeNull();
});

it('leaves a running Zelu its build while others are made', async () => {
  const { directory } = journey.home;
  for (const file of [join('scripts', 'builds.mjs'), join('platform', 'is-running.mjs')]) {
    cpSync(join(projectRoot, file), join(directory, file));
  }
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

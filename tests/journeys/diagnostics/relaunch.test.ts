import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { readLogs } from '../../support/logs.ts';
import { storeInPage } from '../../support/page-storage.ts';
import { TestService } from '../../support/service.ts';

const journey = prepareJourneys();

it('starts anew once, with all that it had, and ends with the next quit', async () => {
  const { home } = journey;
  const earlier = await TestService.start(home);
  await storeSession(earlier, home);
  await earlier.stop();

  const application = journey.start({}, ['zelu://chat/1']);
  const page = await application.page();
  await page.evaluate(() => window.zelu?.window.whenReady());
  await storeInPage(page, home, 'note', 'still here');
  await application.waitForOutput('first main window shown');
  const move = 'search --onlyvisible --class Zelu windowmove 150 60';
  execFileSync('xdotool', move.split(' '), { env: { ...process.env, ...journey.desktop.env } });
  await expect.poll(() => page.evaluate(() => screenX)).toBeGreaterThan(140);
  // The main process looks at a window's place once it rests, which no page can see.
  await sleep(500);
  const [before, service] = [application.processOf('main.js'), application.processOf('service.js')];
  // The page goes before it has its answers.
  page.evaluate(() => [1, 2].map(() => window.zelu?.diagnostics.relaunch())).catch(() => {});

  const next = await application.relaunchedPage();
  expect(await next.evaluate(async () => [(await window.zelu?.auth.getState())?.userinfo?.email, localStorage.getItem('note')])).toEqual([
    'ada@example.com',
    'still here',
  ]);
  const after = application.processOf('main.js');
  expect(after).not.toBe(before);
  expect(existsSync(join(home.userData, 'zelu-window-state.json'))).toBe(true);
  expect(application.processOf('service.js')).toBe(service);
  expect(readLogs(home, 'zelu-main').match(/ INFO relaunching app \{"reason":"renderer-requested-relaunch"\}/g)).toHaveLength(1);
  expect(application.output.match(/deep-link\] received/g)).toHaveLength(1);

  process.kill(after, 'SIGTERM');
  expect(await application.ended()).toBe(0);
  await application.waitUntilGone();
});

/*
 * Makes the application's page fail by a crash, a hang or a failed load, and checks that the
 * application then quits with code 0 and logs the reason. Each row pairs a way to fail, carried
 * out over a DevTools session, with the line expected in the log. A last test starts with a
 * profile lock left under another computer name.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { CDPSession } from 'playwright-core';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { readLogs } from '../../support/logs.ts';
import { hang, SHORT_PATIENCE } from '../../support/patience.ts';

const journey = prepareJourneys();

const OFFLINE = { offline: true, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };

it.each<[string, (session: CDPSession) => Promise<unknown>, string]>([
  [
    'has crashed',
    (session) => session.send('Page.navigate', { url: 'chrome://crash' }),
    'renderer process gone {"reason":"crashed","exitCode":11,"window":"main"}',
  ],
  ['hangs', (session) => hang(session, journey.application), 'window became unresponsive {"window":"main"}'],
  [
    'can’t be loaded',
    async (session) => {
      // The page has already loaded by now, so the network is cut first and the reload then fails.
      await session.send('Network.emulateNetworkConditions', OFFLINE);
      await session.send('Page.reload');
    },
    'main frame failed to load {"errorCode":-106,"errorDescription":"ERR_INTERNET_DISCONNECTED","validatedUrl":"http://app.zelu.localhost/","window":"main"}',
  ],
])('quits in order when its page %s, and tells why', async (_, fail, line) => {
  const application = journey.start(SHORT_PATIENCE);
  const page = await application.page();
  fail(await page.context().newCDPSession(page)).catch(() => {}); // Such a page gives no answer.
  expect(await application.ended()).toBe(0);
  await application.waitUntilGone();
  expect(readLogs(journey.home, 'zelu-renderer')).toContain(` ERROR ${line}\n`);
  // One failure must lead to one quitting, even if several signs of it arrive.
  expect(readLogs(journey.home, 'zelu-main').match(/ ERROR quitting after renderer failure /g)).toHaveLength(1);
});

it('starts on a computer that has got another name since Chromium crashed', async () => {
  const profile = join(journey.home.userData, 'Chromium');
  mkdirSync(profile, { recursive: true });
  // Chromium's lock is a link to "<computer>-<process>", here process 1 on "old-name". The target
  // needn't exist, since only its text counts.
  symlinkSync('old-name-1', join(profile, 'SingletonLock'));
  await journey.start().page();
});

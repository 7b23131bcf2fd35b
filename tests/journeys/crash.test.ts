import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../support/journey.ts';
import { readLogs } from '../support/logs.ts';

const journey = prepareJourneys();

it.each([
  ['has crashed', "location.href = 'chrome://crash'", 'renderer process gone {"reason":"crashed","exitCode":11,"window":"main"}'],
  ['hangs', 'for (;;);', 'window became unresponsive {"window":"main"}'],
])('quits in order when its page %s, and tells why', async (_, fault, line) => {
  const application = journey.start();
  const page = await application.page();
  const session = await page.context().newCDPSession(page);
  if (fault.startsWith('location')) session.send('Page.navigate', { url: 'chrome://crash' }).catch(() => {});
  else session.send('Runtime.evaluate', { expression: fault }).catch(() => {});
  expect(await application.ended()).toBe(0);
  await application.waitUntilGone();
  expect(readLogs(journey.home, 'zelu-renderer')).toContain(` ERROR ${line}\n`);
  expect(readLogs(journey.home, 'zelu-main').match(/ ERROR quitting after renderer failure /g)).toHaveLength(1);
});

it('starts on a computer that has got another name since Chromium crashed', async () => {
  const profile = join(journey.home.userData, 'Chromium');
  mkdirSync(profile, { recursive: true });
  symlinkSync('old-name-1', join(profile, 'SingletonLock'));
  await journey.start().page();
});

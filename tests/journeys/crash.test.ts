import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../support/journey.ts';

const journey = prepareJourneys();

it('quits in order when its page has crashed', async () => {
  const application = journey.start();
  const page = await application.page();
  const session = await page.context().newCDPSession(page);
  session.send('Page.crash').catch(() => {});
  expect(await application.ended()).toBe(0);
  await application.waitUntilGone();
});

it('starts on a computer that has got another name since Chromium crashed', async () => {
  const profile = join(journey.home.userData, 'Chromium');
  mkdirSync(profile, { recursive: true });
  symlinkSync('old-name-1', join(profile, 'SingletonLock'));
  await journey.start().page();
});

import { readlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { CDPSession, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { attachToWindows, loadedPages } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { readLogs } from '../../support/logs.ts';
import { hang, SHORT_PATIENCE } from '../../support/patience.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

prepareSound();
const journey = prepareJourneys({ withService: true });

const crash = (session: CDPSession) => session.send('Page.navigate', { url: 'chrome://crash' });

const failWith = async (page: Page, fail: (session: CDPSession) => Promise<unknown>) =>
  // Such a page gives no answer.
  void fail(await page.context().newCDPSession(page)).catch(() => {});

/** The page after it was loaded anew. Whoever drove the old one can't use it any more. */
async function nextPage(): Promise<Page> {
  const { home } = journey;
  await until(() => readLogs(home, 'zelu-main').includes('loading the page anew'), 'the recovery', 60_000);
  return until(async () => {
    // Who attaches while the old page still hangs never sees the new one.
    const browser = await attachToWindows(home.userData);
    const [page] = loadedPages(browser);
    if (page && (await page.evaluate(() => window.zelu !== undefined))) {
      journey.endsWith(() => browser.close());
      return page;
    }
    await browser.close();
  }, 'the new page');
}

const recorded = (page: Page) =>
  page.evaluate(async () => {
    const { phase, framesProcessed } = (await window.zelu?.listening.getCaptureDiagnostics()) ?? {};
    return phase === 'recording' ? framesProcessed : undefined;
  });

/** Ends all of Chromium, as a system does that has no memory left. */
const killChromium = async () => {
  // The link by which it holds its profile leads to "<computer>-<process>".
  const holder = readlinkSync(join(journey.home.userData, 'Chromium', 'SingletonLock'));
  process.kill(Number(holder.split('-').at(-1)), 'SIGKILL');
};

it.each([
  ['its page has crashed', crash],
  ['its page hangs', (session: CDPSession) => hang(session, journey.application)],
  ['Chromium was killed', killChromium],
])('records on when %s, and quits when it fails again at once', async (_, fail) => {
  await storeSession(journey.service, journey.home);
  const application = journey.start(SHORT_PATIENCE);
  const page = await application.page();
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
  const before = await until(() => recorded(page), 'the recording');
  await failWith(page, fail);
  const next = await nextPage();
  await next.getByRole('main', { name: 'Zelu shell' }).waitFor();
  // The same run goes on: a new one would count from the beginning.
  await until(async () => ((await recorded(next)) ?? 0) > before + 200, 'more sound');
  expect(application.output.match(/capture-health\] run started/g)).toHaveLength(1);
  await failWith(next, crash);
  expect(await application.ended()).toBe(0);
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { answerInBrowser, waitForUser } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

/** A user who connects apps in each way that there is. Both windows follow. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let windows: Page[];

const OK = 1;
const REJECTED = 4;

beforeAll(async () => {
  windows = await openTwoWindows(journey);
  [page] = windows as [Page];
  await Promise.all(windows.map((page) => waitForUser(page)));
  const names = ['trialkey', 'trialopen', 'trialsteps', 'trialmessages', 'google'];
  await journey.service.control('offer-connectors', { account: 1, names });
  for (const page of windows) {
    await page.evaluate(async () => {
      const connector = window.zelu?.connector;
      connector?.onSnapshot((push) => Object.assign(window, { push }));
      await connector?.subscribe();
    });
  }
  expect(await connected()).toEqual([[], []]);
  await page.evaluate(() => window.zelu?.connector.refresh());
});

/** What each window has heard to be connected. */
const connected = () =>
  Promise.all(
    windows.map((page) =>
      page.evaluate(() => {
        const { push } = window as unknown as { push?: { value: { connectors: { name: string; status: number }[] } } };
        return push?.value.connectors.filter(({ status }) => status === 1).map(({ name }) => name);
      }),
    ),
  );
const expectConnected = (...names: string[]) => expect.poll(connected).toEqual([names, names]);

it('refuses what is no key, says why, and takes one', async () => {
  const connect = (key: string) => page.evaluate((key) => window.zelu?.connector.connect('trialkey', key), key);
  expect(await connect('abc')).toMatchObject({
    error: REJECTED,
    message: 'This is no key for Trial by key. It begins with "trial_", and 16 letters or digits follow.',
  });
  expect(await connect('trial_0123456789abcdef')).toMatchObject({ error: OK, status: 1 });
  await expectConnected('trialkey');
  expect(await page.evaluate(() => window.zelu?.connector.connect('trialopen', ''))).toMatchObject({ error: OK, status: 1 });
  await expectConnected('trialkey', 'trialopen');
});

it('leads through two steps in the browser', async () => {
  const start = () => page.evaluate(() => window.zelu?.connector.startNative('trialsteps'));
  for (const step of ['terms', 'auth']) {
    const answer = await start();
    expect(answer).toMatchObject({ error: OK, alreadyActive: false, step });
    await answerInBrowser(journey.service, answer?.verificationUrl ?? '', 'Allow');
  }
  expect(await start()).toMatchObject({ error: OK, alreadyActive: true });
  await expectConnected('trialkey', 'trialopen', 'trialsteps');
});

it('connects whoever sends the message that Zelu shows', async () => {
  const prepared = async () =>
    (await page.evaluate(() => window.zelu?.connector.get('trialmessages')))?.connector?.messaging?.connect ?? { url: '', message: '' };
  await journey.service.control('switch', { connectMessageSeconds: 1 });
  const { message: text } = await prepared();
  await journey.service.control('switch', { connectMessageSeconds: null });
  await expect.poll(async () => (await prepared()).message).not.toBe(text);
  expect(await journey.service.control('connector-message', { sender: '+15550123', text })).toBe(false);
  const { url } = await prepared();
  await answerInBrowser(journey.service, url, 'Send', (browser) => shoot(browser, 'connectors-prepared-message'));
  await expectConnected('trialkey', 'trialopen', 'trialsteps', 'trialmessages');
});

it('connects the apps of a bundle at once, and disconnects one of them', async () => {
  const { bundles } = (await page.evaluate(() => window.zelu?.connector.listBundles())) ?? {};
  expect(bundles).toMatchObject([{ name: 'google', connectedApps: [{ displayName: 'Gmail' }, { displayName: 'Google Calendar' }] }]);
  const { url = '' } = (await page.evaluate(() => window.zelu?.connector.startOAuth('google'))) ?? {};
  await answerInBrowser(journey.service, url, 'Allow');
  await expectConnected('gmail', 'googlecalendar', 'trialkey', 'trialopen', 'trialsteps', 'trialmessages');
  expect(await page.evaluate(() => window.zelu?.connector.getBundle('google'))).toMatchObject({ connector: { status: 1 } });
  await page.evaluate(() => window.zelu?.connector.disconnect('gmail'));
  await expectConnected('googlecalendar', 'trialkey', 'trialopen', 'trialsteps', 'trialmessages');
});

it('keeps the list while the service is away, and goes on with it afterwards', async () => {
  await journey.service.stop();
  expect(await page.evaluate(() => window.zelu?.connector.refresh())).toMatchObject({ error: 4 });
  await expectConnected('googlecalendar', 'trialkey', 'trialopen', 'trialsteps', 'trialmessages');
  await journey.restartService();
  await expect.poll(() => page.evaluate(async () => (await window.zelu?.connector.disconnect('trialkey'))?.error)).toBe(OK);
  await expectConnected('googlecalendar', 'trialopen', 'trialsteps', 'trialmessages');
});

import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { createZeluServerSdkClient, type ZeluServerSdk } from '../../../common/server/sdk.ts';
import type { ZeluClient } from '../../../main/native/client.ts';
import { createNetwork } from '../../../platform/native/network.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import type { TestApplication } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** One signed-in application with two windows, and another device of the same user. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let application: TestApplication;
let main: Page;
let other: Page;
let device: ZeluClient;
let agent: ZeluServerSdk;

beforeAll(async () => {
  const { home, service } = journey;
  await storeSession(service, home);
  device = await startSignedInClient(journey, join(home.directory, 'other-device'));
  agent = createZeluServerSdkClient({
    baseUrl: service.agent,
    fetch: createNetwork(service).fetchWithSystemProxy,
    tokenProvider: { getAccessToken: async () => (await device.auth.getAccessToken({})).accessToken },
  });

  application = journey.start({ ZELU_DEV_PAGE: '/?floating=1' });
  ({ main, other } = await application.bothPages());
  for (const page of [main, other]) {
    await page.evaluate(async () => {
      const heard: unknown[] = [];
      const network: string[] = [];
      Object.assign(window, { heard, network });
      const { events } = window.zelu ?? {};
      events?.onTodo(({ header, kind }) => heard.push([kind?.$case, header?.objectId]));
      events?.onSignal((signal) => heard.push(signal));
      events?.onWeakNetworkChanged((weak) => network.push(weak ? 'weak' : 'strong'));
      events?.onNotification((banner) => heard.push(banner?.title ?? null));
      await window.zelu?.window.whenReady();
    });
  }
  await application.waitForOutput('starting SDK subscriptions');
});

const countHeard = (page: Page): Promise<number> => page.evaluate('heard.length');
/** What the page has heard since the last time. */
const takeHeard = (page: Page): Promise<unknown[]> => page.evaluate('heard.splice(0)');

/** Waits for as much as is expected, and for nothing more. */
async function expectHeard(page: Page, ...expected: unknown[]): Promise<void> {
  await until(async () => (await countHeard(page)) >= expected.length, JSON.stringify(expected)).catch(() => {});
  expect(await takeHeard(page)).toEqual(expected);
}

/** A busy computer finds its network weak now and then, so only the end counts. */
async function expectNetwork(state: 'weak' | 'strong'): Promise<void> {
  for (const page of [main, other]) await until(() => page.evaluate(`network.at(-1) === '${state}'`), `a network that is ${state}`);
}

const inBoth = (...expected: unknown[]) => Promise.all([main, other].map((page) => expectHeard(page, ...expected)));
const createTodo = async () => ['created', (await agent.tasks.createTodo({ content: 'Buy milk' })).id_str];

/** Forgets what was heard, once all that was sent has arrived. */
async function forgetHeard(): Promise<void> {
  const [, last] = await createTodo();
  for (const page of [main, other]) {
    await until(() => page.evaluate(`heard.some((event) => event?.[1] === '${last}')`), 'the last event');
    await takeHeard(page);
  }
}

it('shows a change from elsewhere in every window, once and at once', async () => {
  // The connection may still be on its way.
  await until(async () => {
    await createTodo();
    return countHeard(main);
  }, 'the first event');
  await forgetHeard();
  await inBoth(await createTodo());
});

it('tells of a lost connection and makes it good', async () => {
  await journey.service.control('line', { isCut: true });
  await inBoth('disconnect');
  await journey.service.control('line', {});
  await inBoth('reconnected');
  await inBoth(await createTodo());
});

it('goes on after an event that nobody can read', async () => {
  await journey.service.control('switch', { garbleEvent: true });
  await createTodo();
  await application.waitForOutput('SDK subscription failed');
  await inBoth('reconnected');
  await inBoth(await createTodo());
});

it('shows banners in the main window while it has the focus, each once', async () => {
  const { userId } = await new Promise<{ userId: number }>((resolve) => {
    device.auth.authState({}, (event) => event.type === 'message' && event.value.userId && resolve(event.value));
  });
  const send = (title: string, notificationId: string) => journey.service.control('banner', { account: userId, title, notificationId });
  await until(async () => {
    // A window that appears only now would take the focus away again.
    await main.bringToFront();
    await send('anything', '');
    return countHeard(main);
  }, 'the focus');
  await forgetHeard();
  for (const title of ['one', 'again', 'two']) await send(title, title === 'two' ? '2' : '1');
  await expectHeard(main, 'one', 'two');
  await journey.service.control('banner', { account: userId, title: 'Recap', body: 'Ann' });
  await expectHeard(main, 'Recap');
  await main.getByText('Recap：Ann').waitFor();
  // No font of a computer without Chinese has the sign between the two.
  const fonts = () => document.fonts.load('14px "Inter Variable"', '：').then(({ length }) => length);
  expect(await main.evaluate(fonts)).toBe(1);
  await other.bringToFront();
  await expectHeard(main, null);
  await send('three', '3');
  await inBoth(await createTodo());
});

it('tells of a slow line, and of nothing once another device has ended the session', async () => {
  await journey.service.control('line', { delay: 2500 });
  await expectNetwork('weak');
  expect(await Promise.all([main, other].map((page) => page.evaluate(() => window.zelu?.events.getWeakNetwork())))).toEqual([true, true]);
  const { sessions } = await device.user.listDeviceSessions({});
  await device.user.signOutDevice({ sessionId: sessions.find(({ isCurrent }) => !isCurrent)?.sessionId ?? '' });
  // Signing out takes the banner away, too.
  await Promise.all([expectHeard(main, 'disconnect', null), expectHeard(other, 'disconnect')]);
  await expectNetwork('strong');
  await journey.service.control('line', {});
  // The other device still hears what these windows must not.
  let hears = false;
  device.events.subscribeTodo({ modules: [] }, () => {
    hears = true;
  });
  await until(async () => {
    await createTodo();
    return hears;
  }, 'the event on the other device');
  await inBoth();
});

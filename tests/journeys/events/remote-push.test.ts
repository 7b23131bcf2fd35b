import { expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { signIn, startClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** Notifications of the system, as on macOS. */

const journey = prepareJourneys({ withService: true, isContinued: true });

interface Registration {
  readonly account: number;
  readonly token: string;
}

/** Starts Zelu with the session of that user, and answers the user's id. */
async function startAs(email: string): Promise<number> {
  const { service, home } = journey;
  await journey.application?.stop();
  const { client, shutdown } = await startClient(service, home.userData);
  await client.auth.restoreSession({});
  await signIn(client, service, email);
  const account = await accountOf(client);
  shutdown();
  journey.start({ ZELU_DEV_PLATFORM: 'darwin', ZELU_DEV_PAGE: '/?floating=1' });
  return account;
}

/** How the service reaches this device for the account. */
const registrationOf = (account: number) =>
  until(async () => {
    const [registration] = await journey.service.control<Registration[]>('push-registrations');
    return registration?.account === account && registration;
  }, 'the registration');

const accountOf = ({ auth }: ZeluClient) =>
  new Promise<number>((resolve) => {
    auth.authState({}, (event) => event.type === 'message' && event.value.userId && resolve(event.value.userId));
  });

it('notifies the user outside the main window, and comes forward with a click', async () => {
  const account = await startAs('ada@example.com');
  const { main, other } = await journey.application.bothPages();
  await journey.application.waitForOutput('first main window shown');
  await registrationOf(account);
  // The page hears banners only while its window has the focus, and null when it loses it.
  await main.evaluate(() => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    window.zelu?.events.onNotification((banner) => heard.push(banner?.title ?? null));
  });
  const send = (title: string, deepLink = '') => journey.service.control('banner', { account, title, deepLink });
  const hasHeard = (title: string | null) => main.evaluate(`heard.includes(${JSON.stringify(title)})`);
  const hasFocus = async () => {
    await send('For the page');
    return hasHeard('For the page');
  };

  // A window that appears only now would take the focus away again.
  await until(() => main.bringToFront().then(hasFocus), 'the main window');
  // A window that comes forward late takes the focus back, and its page gets the banner.
  const { bus } = journey.desktop;
  const isNotified = async () => {
    await other.bringToFront();
    await main.evaluate('heard.length = 0');
    await send('Your recap is ready', 'zelu://recap/1');
    return until(() => bus.notifications.some(({ title }) => title === 'Your recap is ready'), 'the notification', 2000);
  };
  await until(isNotified, 'the notification of the system');
  await until(() => other.evaluate(() => document.hasFocus()), 'the other window');
  await bus.clickNotification('Your recap is ready');
  await until(hasFocus, 'the main window, which comes forward');
  expect(await hasHeard('Your recap is ready')).toBe(false);
  await journey.application.waitForOutput('[zelu:deep-link] received');
});

it('gives another account another token', async () => {
  const [old] = await journey.service.control<Registration[]>('push-registrations');
  const account = await startAs('grace@example.com');
  expect(account).not.toBe(old?.account);
  await journey.application.waitForOutput('[zelu:push] token rotated');
  await until(async () => (await registrationOf(account)).token !== old?.token, 'the new token');
});

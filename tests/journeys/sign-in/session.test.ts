import { mkdirSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import type { SignInState } from '../../../common/sign-in.ts';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { storeSession, waitForUser } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withService: true });
beforeEach(() => storeSession(journey.service, journey.home));

const open = async (): Promise<Page> => (await journey.restart()).page();

const stateOf = (page: Page) => page.evaluate(() => window.zelu!.auth.getState());
const untilSignedIn = (page: Page): Promise<SignInState> =>
  until(async () => {
    const state = await stateOf(page);
    return !state.isValidating && state.userinfo && state;
  }, 'the signed-in user');

it('knows the user at the next start, also without the service, and goes on when it is back', async () => {
  let page = await open();
  expect((await untilSignedIn(page)).userinfo).toMatchObject({ email: 'ada@example.com', nickname: 'ada' });
  await journey.application.stop();
  await journey.service.stop();

  page = await open();
  expect((await untilSignedIn(page)).userinfo).toMatchObject({ nickname: 'ada' });
  await journey.restartService();
  expect(await page.evaluate(() => window.zelu!.auth.edit({ nickname: 'Countess' }))).toMatchObject({ ok: true });
  expect((await stateOf(page)).userinfo?.nickname).toBe('Countess');
});

it('shows the known user at once when the servers accept connections and never answer', async () => {
  await untilSignedIn(await open());
  await journey.application.stop();
  await journey.service.stop();
  const servers = [journey.service.api, journey.service.agent].map((url) => createServer().listen(Number(new URL(url).port), '127.0.0.1'));
  try {
    const page = await open();
    const start = performance.now();
    await waitForUser(page);
    // After ten seconds, the first question is given up.
    expect(performance.now() - start).toBeLessThan(9000);
  } finally {
    for (const server of servers) server.close();
  }
});

it('tells whoever starts it first without the service, and goes on when asked again', async () => {
  await journey.service.stop();
  const page = await open();
  const notice = page.getByText('Couldn’t connect.');
  await notice.waitFor();
  await journey.restartService();
  await page.getByRole('button', { name: 'Retry' }).click();
  await waitForUser(page);
  await expect.poll(() => notice.count()).toBe(0);
});

it('refreshes an expired token once for all who had it', async () => {
  const page = await open();
  await untilSignedIn(page);
  const token = await page.evaluate(() => window.zelu!.auth.getAccessToken());
  await journey.service.control('expire-access-tokens', {});
  const before = (await journey.service.control<{ route: string }[]>('requests')).length;
  const fresh = await page.evaluate(
    (token) => Promise.all(Array.from({ length: 40 }, () => window.zelu!.auth.refreshAccessToken(token ?? ''))),
    token,
  );
  expect(new Set(fresh).size).toBe(1);
  expect(fresh[0]).not.toBe(token);
  const routes = (await journey.service.control<{ route: string }[]>('requests')).slice(before).map(({ route }) => route);
  expect(routes.filter((route) => route === 'POST /auth/refresh')).toHaveLength(1);
});

it('signs out for good, and not at all when the session can not be removed', async () => {
  let page = await open();
  await untilSignedIn(page);
  const { storageScopeId } = resolveServerRuntimeConfig(null, journey.service.env);
  const file = join(journey.home.userData, 'SDKStorage', storageScopeId, 'credentials.json');
  rmSync(file);
  mkdirSync(join(file, 'in the way'), { recursive: true });
  await expect(page.evaluate(() => window.zelu!.auth.logout())).rejects.toThrow();
  expect((await stateOf(page)).userinfo?.nickname).toBe('ada');

  rmSync(file, { recursive: true });
  expect(await page.evaluate(() => window.zelu!.auth.logout())).toEqual({ isValidating: false, isLoading: false, userinfo: null });
  await journey.application.stop();
  page = await open();
  expect(await page.evaluate(() => window.zelu!.auth.revalidate())).toMatchObject({ userinfo: null });
});

import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import type { SignInState } from '../../common/sign-in.ts';
import { resolveServerRuntimeConfig } from '../../main/shell/server-config.ts';
import { signIn, startClient } from '../support/account.ts';
import { TestApplication, TestHome } from '../support/application.ts';
import { startDesktop, type TestDesktop } from '../support/desktop.ts';
import { TestService } from '../support/service.ts';
import { until } from '../support/wait.ts';

let desktop: TestDesktop;
let home: TestHome;
let service: TestService;
let application: TestApplication | undefined;

beforeAll(async () => {
  desktop = await startDesktop();
});
afterAll(() => desktop.close());
beforeEach(async () => {
  home = new TestHome();
  service = await TestService.start(home);
  const { client, shutdown } = await startClient(service, home.userData);
  await signIn(client, service);
  shutdown();
});
afterEach(async () => {
  await application?.stop();
  await service.stop();
  home.remove();
});

async function open(): Promise<Page> {
  application = new TestApplication({ desktop, home, env: service.env });
  return application.page();
}

const stateOf = (page: Page) => page.evaluate(() => window.zelu!.auth.getState());
const untilSignedIn = (page: Page): Promise<SignInState> =>
  until(async () => {
    const state = await stateOf(page);
    return !state.isValidating && state.userinfo && state;
  }, 'the signed-in user');

it('knows the user at the next start, also without the service, and goes on when it is back', async () => {
  let page = await open();
  expect((await untilSignedIn(page)).userinfo).toMatchObject({ email: 'ada@example.com', nickname: 'ada' });
  await application?.stop();
  await service.stop();

  page = await open();
  expect((await untilSignedIn(page)).userinfo).toMatchObject({ nickname: 'ada' });
  service = await TestService.start(home, service.secret);
  expect(await page.evaluate(() => window.zelu!.auth.edit({ nickname: 'Countess' }))).toMatchObject({ ok: true });
  expect((await stateOf(page)).userinfo?.nickname).toBe('Countess');
});

it('refreshes an expired token once for all who had it', async () => {
  const page = await open();
  await untilSignedIn(page);
  const token = await page.evaluate(() => window.zelu!.auth.getAccessToken());
  await service.control('expire-access-tokens', {});
  const before = (await service.control<{ route: string }[]>('requests')).length;
  const fresh = await page.evaluate(
    (token) => Promise.all(Array.from({ length: 40 }, () => window.zelu!.auth.refreshAccessToken(token ?? ''))),
    token,
  );
  expect(new Set(fresh).size).toBe(1);
  expect(fresh[0]).not.toBe(token);
  const routes = (await service.control<{ route: string }[]>('requests')).slice(before).map(({ route }) => route);
  expect(routes.filter((route) => route === 'POST /auth/refresh')).toHaveLength(1);
});

it('signs out for good, and not at all when the session can not be removed', async () => {
  let page = await open();
  await untilSignedIn(page);
  const { storageScopeId } = resolveServerRuntimeConfig(null, service.env);
  const file = join(home.userData, 'SDKStorage', storageScopeId, 'credentials.json');
  rmSync(file);
  mkdirSync(join(file, 'in the way'), { recursive: true });
  await expect(page.evaluate(() => window.zelu!.auth.logout())).rejects.toThrow();
  expect((await stateOf(page)).userinfo?.nickname).toBe('ada');

  rmSync(file, { recursive: true });
  expect(await page.evaluate(() => window.zelu!.auth.logout())).toEqual({ isValidating: false, isLoading: false, userinfo: null });
  await application?.stop();
  page = await open();
  expect(await page.evaluate(() => window.zelu!.auth.revalidate())).toMatchObject({ userinfo: null });
});

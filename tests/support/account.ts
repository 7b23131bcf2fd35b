import { mkdirSync } from 'node:fs';
import { chromium, type Page } from 'playwright-core';
import { expect } from 'vitest';
import { LoginEmailError } from '../../common/services/auth.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import { configureCore } from '../../main/native/configure-core.ts';
import { type NativeRuntime, startNativeRuntime } from '../../main/native/start.ts';
import { getOrCreateDeviceId } from '../../main/shell/device-id.ts';
import { resolveServerRuntimeConfig } from '../../main/shell/server-config.ts';
import type { TestHome } from './application.ts';
import type { Journey } from './journey.ts';
import type { TestService } from './service.ts';
import { until } from './wait.ts';

/** The native runtime on a user-data directory, as the main process starts it. */
export async function startClient(
  service: TestService,
  userDataDirectory: string,
): Promise<{ runtime: NativeRuntime['runtime']; client: ZeluClient; shutdown: () => void }> {
  mkdirSync(userDataDirectory, { recursive: true });
  const config = resolveServerRuntimeConfig(null, service.env);
  const { runtime, client } = startNativeRuntime({ userDataDirectory, config, service });
  expect(await configureCore(client.core, config, getOrCreateDeviceId(userDataDirectory))).toBe(true);
  return { runtime, client, shutdown: () => runtime.shutdown() };
}

interface Letter {
  readonly to: string;
  readonly text: string;
}

/** Anything that can ask the service's control interface: a `TestService` or a `TestApplication`. */
interface Controlled {
  control<T>(path: string, body?: unknown): Promise<T>;
}

/** The newest sign-in code that was sent to the address. */
export function readCode(service: Controlled, email: string): Promise<string> {
  return until(async () => {
    const letter = (await service.control<Letter[]>('outbox')).find(({ to }) => to === email.trim().toLowerCase());
    return letter && /\b\d{6}\b/.exec(letter.text)?.[0];
  }, `a code for ${email}`);
}

/** Signs in with an e-mail code. Answers whether the account is new. */
export async function signIn({ auth, onboarding }: ZeluClient, service: Controlled, email = 'ada@example.com'): Promise<boolean> {
  await service.control('switch', { codeIntervalSeconds: 0 });
  await auth.sendEmailCode({ email });
  const answer = await auth.loginEmail({ email, code: await readCode(service, email), nickname: '' });
  expect(answer).toMatchObject({ error: LoginEmailError.LOGIN_EMAIL_ERROR_OK, message: '' });
  // A service that counts new accounts as onboarded keeps that from here on, for the one that follows it, too.
  await onboarding.fetchOnboardingState({}).catch(() => {}); // Some journeys have cut its line.
  return answer.isNewUser;
}

/** Signs a user in with a client that keeps its data in that folder, and lasts as long as the journey. */
export async function startSignedInClient(journey: Journey, userDataDirectory: string, email?: string): Promise<ZeluClient> {
  const { client, shutdown } = await startClient(journey.service, userDataDirectory);
  journey.endsWith(shutdown);
  await client.auth.restoreSession({});
  await signIn(client, journey.service, email);
  return client;
}

/** Leaves a session for the next start, as an earlier run would have. */
export async function storeSession(service: TestService, { userData }: TestHome, email?: string): Promise<void> {
  const { client, shutdown } = await startClient(service, userData);
  await signIn(client, service, email);
  shutdown();
}

/** Opens an address of the makers, which the local service plays, in a browser of its own, and presses a button there. */
export async function answerInBrowser(
  { api }: TestService,
  address: string,
  button: string,
  prepare = async (_: Page) => {},
): Promise<void> {
  const { pathname, search, hostname } = new URL(address);
  const browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  try {
    const page = await browser.newPage();
    await page.goto(`http://${hostname}:${new URL(api).port}${pathname}${search}`);
    await prepare(page);
    const answered = page.waitForResponse(/\/decide|\/calendar\?/);
    await page.getByRole('button', { name: button }).click();
    expect((await answered).ok()).toBe(true);
  } finally {
    await browser.close();
  }
}

/** Says on the page of Google or Apple who signs in, or presses "Deny". */
export const answerProvider = (service: TestService, authorizationUrl: string, button: 'Allow' | 'Deny'): Promise<void> =>
  answerInBrowser(service, authorizationUrl, button, async (page) => {
    await page.getByLabel('Name').fill('Grace Hopper');
    await page.getByLabel('Email address').fill('grace@example.com');
  });

/** Waits for the workspace of that user. */
export const waitForUser = (page: Page, name = 'ada'): Promise<void> =>
  page.getByRole('button', { name: 'Account menu' }).getByText(name, { exact: true }).waitFor();

/** Presses "Log out" in the sidebar, and again when asked. */
export async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Log out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).click();
}

/** Asks on the sign-in screens for the code of an e-mail address, and answers it. */
export async function askForCode(page: Page, service: Controlled, email: string): Promise<string> {
  await page.getByRole('button', { name: 'Continue with email' }).click();
  await page.getByPlaceholder('name@example.com').fill(email);
  await page.keyboard.press('Enter');
  await page.getByText('Check your email').waitFor();
  return readCode(service, email);
}

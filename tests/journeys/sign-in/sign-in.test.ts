import { mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { askForCode, logOut, storeSession, waitForUser } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

const EMAIL = 'ada@example.com';

const journey = prepareJourneys({ withService: true });

const start = async (env: NodeJS.ProcessEnv = {}): Promise<Page> => (await journey.restart(env)).page();

const rememberUser = () => storeSession(journey.service, journey.home, EMAIL);
const sizeOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);
const waitForSignIn = (page: Page) => page.getByRole('button', { name: 'Continue with email' }).waitFor();
/** Pastes as the user does, at the box that has the focus. */
async function paste(page: Page, text: string): Promise<void> {
  await page.evaluate((content) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', content);
    document.activeElement?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, text);
}

it('signs in with a pasted code, knows the user at the next start, and signs out for good', async () => {
  let page = await start();
  await waitForSignIn(page);
  expect(await sizeOf(page)).toEqual([800, 600]);

  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await paste(page, `${code.slice(0, 3)}-${code.slice(3, 5)} ${code.slice(5)}`);
  await waitForUser(page);
  expect(await sizeOf(page)).toEqual([1280, 840]);

  page = await start();
  await waitForUser(page);
  await page.addInitScript(() => {
    new MutationObserver(() => {
      if (document.querySelector('[data-shell-part=login-view]')) Object.assign(window, { flashed: true });
    }).observe(document, { childList: true, subtree: true });
  });
  await page.reload();
  await waitForUser(page);
  expect(await page.evaluate(() => 'flashed' in window)).toBe(false);

  await logOut(page);
  await waitForSignIn(page);
  await expect.poll(() => sizeOf(page)).toEqual([800, 600]);
  await waitForSignIn(await start());
});

it('shows paper until the horizon can be painted, and a still one where none can be', async () => {
  const page = await start({ JOURNEY_SWITCHES: '' });
  await waitForSignIn(page);
  const isPaper = async () => {
    await page.reload({ waitUntil: 'commit' });
    await waitForSignIn(page);
    await page.locator('[data-shell-part=loading-view]').waitFor({ state: 'detached' });
    const { channels, dominant } = await sharp(await page.screenshot({ clip: { x: 0, y: 500, width: 800, height: 100 } })).stats();
    return dominant.r > 240 && channels.every(({ stdev }) => stdev < 1);
  };
  await page.route('**/onboarding-painting*', () => {});
  expect(await isPaper()).toBe(true);
  await page.unrouteAll();
  await page.addInitScript(() => Object.assign(HTMLCanvasElement.prototype, { getContext: () => null }));
  expect(await isPaper()).toBe(false);
});

it('knows the user without the service, and goes on when it is there again', async () => {
  await rememberUser();
  await waitForUser(await start());
  await journey.service.kill();
  const page = await start();
  await waitForUser(page);
  await journey.restartService();
  expect(await until(() => page.evaluate(() => window.zelu?.auth.refreshAccessToken()), 'a token', 30_000)).toMatch(/\./);
});

it('keeps the session when it can not be ended', async () => {
  await rememberUser();
  const page = await start();
  const directory = join(journey.home.userData, 'SDKStorage');
  const credentials = join(directory, readdirSync(directory)[0] as string, 'credentials.json');
  // Once there is a token, the start writes the file no more.
  await page.evaluate(() => window.zelu?.auth.getAccessToken());
  // A folder in the file's place can't be removed like a file.
  renameSync(credentials, `${credentials}.kept`);
  mkdirSync(join(credentials, 'in the way'), { recursive: true });
  await logOut(page);
  await page.getByText('Could not log out.').waitFor();
  rmSync(credentials, { recursive: true });
  renameSync(`${credentials}.kept`, credentials);
  await waitForUser(page);
  await waitForUser(await start());
});

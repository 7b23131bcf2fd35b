import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { answerProvider, askForCode, logOut, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

const EMAIL = 'ada@example.com';

const journey = prepareJourneys({ withService: true });

/** Starts Zelu, after ending the one that runs. Its browser only notes the addresses. */
async function start(env: NodeJS.ProcessEnv = {}): Promise<Page> {
  const application = await journey.restart({
    ...env,
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: join(journey.home.directory, 'addresses'),
  });
  return application.page();
}

const rememberUser = () => storeSession(journey.service, journey.home, EMAIL);
const sizeOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);
const button = (page: Page, name: string) => page.getByRole('button', { name });
const waitForSignIn = (page: Page) => button(page, 'Continue with email').waitFor();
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

/** The address that Zelu opened in the user's browser at the given time, counted from 1. */
const openedAddress = (time: number) =>
  until(() => readFileSync(join(journey.home.directory, 'addresses'), 'utf8').trim().split('\n')[time - 1], `opened address ${time}`);

it.each(['Google', 'Apple'])('signs in with %s, and starts over without a word when the user gives up', async (provider) => {
  const page = await start();
  const choose = button(page, `Continue with ${provider}`);
  await choose.click();
  await answerProvider(journey.service, await openedAddress(1), 'Deny');
  await choose.and(page.locator(':focus')).waitFor();

  await choose.click();
  await page.getByText('Continue in your browser').waitFor();
  await openedAddress(2);
  await button(page, 'Back').click();
  await choose.and(page.locator(':focus')).waitFor();
  expect(await page.getByRole('alert').count()).toBe(0);

  // A reload takes along the only button that could end the sign-in.
  await choose.click();
  await openedAddress(3);
  await page.reload();

  await choose.click();
  // The window has the focus again and again meanwhile, and asks for the session each time.
  await page.evaluate(() => window.zelu?.auth.revalidate());
  await answerProvider(journey.service, await openedAddress(4), 'Allow');
  await waitForUser(page, 'Grace Hopper');
});

it.each<[string, (page: Page) => Promise<unknown>, boolean]>([
  ['paper until the horizon can be painted', (page) => page.route('**/onboarding-painting*', () => {}), false],
  [
    'a still horizon where none can be painted',
    (page) => page.addInitScript(() => Object.assign(HTMLCanvasElement.prototype, { getContext: () => null })),
    true,
  ],
])('shows %s', async (_, prepare, hasPicture) => {
  const page = await start({ JOURNEY_SWITCHES: '' });
  await waitForSignIn(page);
  await prepare(page);
  await page.reload({ waitUntil: 'commit' });
  await waitForSignIn(page);
  await page.locator('[data-shell-part=loading-view]').waitFor({ state: 'detached' });
  const { channels, dominant } = await sharp(await page.screenshot({ clip: { x: 0, y: 500, width: 800, height: 100 } })).stats();
  const isPaper = dominant.r > 240 && channels.every(({ stdev }) => stdev < 1);
  expect(isPaper).toBe(!hasPicture);
});

/** Notes from now on how visible the fainter of two screens ever is. */
const watchOverlap = (page: Page) =>
  page.evaluate(() => {
    const seen = { overlap: 0 };
    const opacity = (screen: Element) => (screen.checkVisibility() ? Number(getComputedStyle(screen).opacity) : 0);
    const look = () => {
      const [, fainter = 0] = [...document.querySelectorAll('[data-screen-key]')].map(opacity).sort((one, other) => other - one);
      seen.overlap = Math.max(seen.overlap, fainter);
      requestAnimationFrame(look);
    };
    look();
    Object.assign(window, { overlap: () => seen.overlap });
  });

/** Where the controls stand, whatever moves their screen. */
const places = (page: Page) =>
  page
    .locator('button, input, a')
    .evaluateAll((all) => (all as HTMLElement[]).filter((each) => each.checkVisibility()).map((each) => each.offsetTop));

it('shows one step at a time, and moves nothing when a step fails', async () => {
  const page = await start();
  await waitForSignIn(page);
  await watchOverlap(page);
  const expectStill = async (fail: () => Promise<unknown>) => {
    // A step that is still leaving has its places, too.
    await expect.poll(() => page.locator('[data-role=leave]').count()).toBe(0);
    const before = await places(page);
    await fail();
    await page.getByRole('alert').waitFor();
    expect(await places(page)).toEqual(before);
  };

  await button(page, 'Continue with email').click();
  await page.getByPlaceholder('name@example.com').fill('ada@example');
  await expectStill(() => page.keyboard.press('Enter'));
  await button(page, 'Back').click();
  await button(page, 'Continue with email').and(page.locator(':focus')).waitFor();

  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await expect.poll(() => faintTexts(page.locator('main'))).toEqual([]);
  await expectStill(() => page.keyboard.type(code === '111111' ? '222222' : '111111'));
  await button(page, 'Back').click();
  await button(page, 'Back').click();
  await waitForSignIn(page);
  // The step before may still be leaving.
  await page.getByPlaceholder('name@example.com').waitFor({ state: 'detached' });

  await journey.service.kill();
  await expectStill(() => button(page, 'Continue with Apple').click());
  expect(await page.evaluate(() => (window as unknown as { overlap(): number }).overlap())).toBe(0);
});

it('refuses a wrong code and empties its boxes', async () => {
  const page = await start();
  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await page.keyboard.type(code === '111111' ? '222222' : '111111');
  await page.getByRole('alert').getByText('That code is incorrect or has expired.').waitFor();
  const boxes = page.getByRole('textbox');
  expect(await boxes.evaluateAll((all) => all.map((box) => (box as HTMLInputElement).value).join(''))).toBe('');
  await page.keyboard.type(code);
  await waitForUser(page);
});

it('waits behind the splash while the profile can not be read', async () => {
  const page = await start();
  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await journey.service.control('switch', { refuse: { route: 'GET /user/info', code: 50000, status: 500 } });
  await page.keyboard.type(code);
  await waitForUser(page);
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

it('opens its own terms at once, asks before any other site, and runs no code from links', async () => {
  const page = await start();
  await page.getByRole('link', { name: 'Terms of Service' }).click();
  expect(await openedAddress(1)).toMatch(/^http:\/\/www\.zelu\.localhost:\d+\/policies\/terms-of-use\/$/);

  const press = (href: string) =>
    page.evaluate((address) => {
      const link = document.body.appendChild(Object.assign(document.createElement('a'), { href: address }));
      link.click();
      link.remove();
    }, href);
  await press('javascript:document.title="broken"');
  await press('https://www.zelu.localhost/policies/terms-of-use/');
  const question = page.getByRole('alertdialog');
  await question.getByText('https://www.zelu.localhost/policies/terms-of-use/').waitFor();
  await question.getByRole('button', { name: 'Open' }).click();
  await openedAddress(2);
  expect(await page.title()).toBe('Zelu');
});

it('shows what went wrong when a page can not be drawn, and starts it again', async () => {
  const page = await start();
  await waitForSignIn(page);
  // The sign-in screens cut their sentence into signs with this.
  await page.addInitScript(() => sessionStorage.getItem('broken') && Reflect.deleteProperty(Intl, 'Segmenter'));
  await page.evaluate(() => sessionStorage.setItem('broken', 'yes'));
  await page.reload();
  await page.getByRole('alert').getByText('Something went wrong').waitFor();
  await button(page, 'Restart').click();
  await waitForSignIn(await journey.application.relaunchedPage());
});

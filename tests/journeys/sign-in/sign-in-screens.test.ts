import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { answerProvider, askForCode, logOut, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';

/** The screens of the sign-in, in one application. Each journey leaves it signed out. */

const EMAIL = 'ada@example.com';

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
let page: Page;

beforeAll(async () => {
  // They ask for one code after the other.
  await journey.service.control('switch', { codeIntervalSeconds: 0 });
  const application = journey.start({
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: join(journey.home.directory, 'addresses'),
  });
  page = await application.page();
});

const button = (name: string) => page.getByRole('button', { name });
const waitForSignIn = () => button('Continue with email').waitFor();

let opened = 0;
/** The next address that Zelu opens in the user's browser, which only notes them. */
async function openedAddress(): Promise<string> {
  const place = opened++;
  return until(() => readFileSync(join(journey.home.directory, 'addresses'), 'utf8').trim().split('\n')[place], `opened address ${place}`);
}

it('opens its own terms at once, asks before any other site, and runs no code from links', async () => {
  await waitForSignIn();
  await page.getByRole('link', { name: 'Terms of Service' }).click();
  expect(await openedAddress()).toMatch(/^http:\/\/www\.zelu\.localhost:\d+\/policies\/terms-of-use\/$/);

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
  await openedAddress();
  expect(await page.title()).toBe('Zelu');
});

it.each(['Google', 'Apple'])('signs in with %s, and starts over without a word when the user gives up', async (provider) => {
  await waitForSignIn();
  const choose = button(`Continue with ${provider}`);
  await choose.click();
  await answerProvider(journey.service, await openedAddress(), 'Deny');
  await choose.and(page.locator(':focus')).waitFor();

  await choose.click();
  await page.getByText('Continue in your browser').waitFor();
  await openedAddress();
  await button('Back').click();
  await choose.and(page.locator(':focus')).waitFor();
  await expect.poll(() => page.getByRole('alert').count()).toBe(0);

  // A reload takes along the only button that could end the sign-in.
  await choose.click();
  await openedAddress();
  await page.reload();

  await choose.click();
  // The window has the focus again and again meanwhile, and asks for the session each time.
  await page.evaluate(() => window.zelu?.auth.revalidate());
  await answerProvider(journey.service, await openedAddress(), 'Allow');
  await waitForUser(page, 'Grace Hopper');
  await logOut(page);
});

it('refuses a wrong code and empties its boxes', async () => {
  await waitForSignIn();
  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await page.keyboard.type(code === '111111' ? '222222' : '111111');
  await page.getByRole('alert').getByText('That code is incorrect or has expired.').waitFor();
  const boxes = page.getByRole('textbox');
  expect(await boxes.evaluateAll((all) => all.map((box) => (box as HTMLInputElement).value).join(''))).toBe('');
  await page.keyboard.type(code);
  await waitForUser(page);
  await logOut(page);
});

it('waits behind the splash while the profile can not be read', async () => {
  await waitForSignIn();
  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await journey.service.control('switch', { refuse: { route: 'GET /user/info', code: 50000, status: 500 } });
  await page.keyboard.type(code);
  await waitForUser(page);
  await logOut(page);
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
  await waitForSignIn();
  await watchOverlap(page);
  const expectStill = async (fail: () => Promise<unknown>) => {
    // A step that is still leaving has its places, too.
    await expect.poll(() => page.locator('[data-role=leave]').count()).toBe(0);
    const before = await places(page);
    await fail();
    await page.getByRole('alert').waitFor();
    expect(await places(page)).toEqual(before);
  };

  await button('Continue with email').click();
  await page.getByPlaceholder('name@example.com').fill('ada@example');
  await expectStill(() => page.keyboard.press('Enter'));
  await button('Back').click();
  await button('Continue with email').and(page.locator(':focus')).waitFor();

  const code = await askForCode(page, journey.service, ` ${EMAIL} `);
  await expect.poll(() => faintTexts(page.locator('main'))).toEqual([]);
  await expectStill(() => page.keyboard.type(code === '111111' ? '222222' : '111111'));
  await button('Back').click();
  await button('Back').click();
  await waitForSignIn();
  // The step before may still be leaving.
  await page.getByPlaceholder('name@example.com').waitFor({ state: 'detached' });

  await journey.service.kill();
  await expectStill(() => button('Continue with Apple').click());
  expect(await page.evaluate(() => (window as unknown as { overlap(): number }).overlap())).toBe(0);
});

it('shows what went wrong when a page can not be drawn, and starts it again', async () => {
  await waitForSignIn();
  // The sign-in screens cut their sentence into signs with this.
  await page.addInitScript(() => sessionStorage.getItem('broken') && Reflect.deleteProperty(Intl, 'Segmenter'));
  await page.evaluate(() => sessionStorage.setItem('broken', 'yes'));
  await page.reload();
  await page.getByRole('alert').getByText('Something went wrong').waitFor();
  await button('Restart').click();
  page = await journey.application.relaunchedPage();
  await waitForSignIn();
});

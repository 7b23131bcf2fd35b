import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { answerInBrowser, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { startButton } from '../../support/listening-page.ts';
import { placeAtRest } from '../../support/rest.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** The first minutes of a new user. */

prepareSound();
const journey = prepareJourneys({ withService: true });
let page: Page;

const control = (switches: object) => journey.service.control('switch', switches);
const addresses = () => join(journey.home.directory, 'addresses');

/** Starts Zelu, after ending the one that runs. Its browser only notes the addresses. */
async function start(platform = 'linux'): Promise<void> {
  const application = await journey.restart({
    ZELU_DEV_PLATFORM: platform,
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: addresses(),
  });
  page = await application.page();
}

beforeEach(async () => {
  rmSync(journey.home.preferences);
  await control({ onboarded: false });
  await storeSession(journey.service, journey.home, 'new@example.com');
});

const button = (name: string) => page.getByRole('button', { name });
const nameField = () => page.getByRole('textbox', { name: 'Your name' });
const connected = () => page.locator('[data-connector=outlook]').getByText('Connected');
const guide = () => page.getByRole('dialog', { name: 'Let Zelu take notes for you' });

async function sayName(reply = 'Hi, I’m Ana'): Promise<void> {
  await nameField().fill(reply);
  await page.keyboard.press('Enter');
}

async function connectOutlook(): Promise<void> {
  await button('Connect — Outlook').click();
  const address = await until(() => existsSync(addresses()) && readFileSync(addresses(), 'utf8').trim(), 'the page in the browser');
  await answerInBrowser(journey.service, address, 'Allow');
  await connected().waitFor();
}

/** An app that is a press away, and wants a key. */
async function connectByKey(): Promise<void> {
  await shoot(page, 'onboarding-apps');
  await button('More connectors').click();
  await page.getByRole('dialog', { name: 'More connectors' }).getByRole('button', { name: 'Trial by key', exact: true }).click();
  const details = page.getByRole('dialog', { name: 'Trial by key' });
  await details.getByRole('button', { name: 'Connect — Trial by key' }).click();
  await details.getByLabel('API key').fill('trial_0123456789abcdef');
  await shoot(page, 'onboarding-key');
  await page.keyboard.press('Enter');
  await details.getByRole('button', { name: 'Disconnect — Trial by key' }).waitFor();
  for (const name of ['Trial by key', 'More connectors']) {
    await page.keyboard.press('Escape');
    await page.getByRole('dialog', { name }).waitFor({ state: 'detached' });
  }
}

async function chooseRole(): Promise<void> {
  await button('Next').click();
  await page.getByRole('radio', { name: 'Designer' }).check();
  await button('Send').click();
}

it('learns the name, an app and the role of a new user, turns routines on, and shows once where listening starts', async () => {
  await start();
  await nameField().waitFor();
  expect(await page.evaluate(() => [innerWidth, innerHeight])).toEqual([900, 640]);
  await journey.service.control('offer-connectors', { account: 1, names: ['trialkey'] });
  await sayName();
  await page.getByRole('heading', { name: 'Nice to meet you, Ana.' }).waitFor();
  expect(await button('Next').count()).toBe(0);
  await connectByKey();
  await connectOutlook();
  await shoot(page, 'onboarding-apps-connected');
  await chooseRole();
  await page.getByText('You said Designer').waitFor();
  const routines = page.getByRole('switch');
  await expect.poll(() => routines.count()).toBe(3);
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  await routines.nth(1).click();
  const chosen = await routines.evaluateAll((all) => all.slice(0, 2).map((each) => each.getAttribute('aria-label') ?? ''));
  await button('Finish onboarding').click();

  await waitForUser(page, 'Ana');
  expect(await page.evaluate(() => innerWidth)).toBeGreaterThan(900);
  const sidebar = page.getByRole('complementary', { name: 'Primary' });
  for (const routine of chosen) await sidebar.getByText(routine).first().waitFor();

  await guide().waitFor();
  await button('Account menu').click();
  await page.getByRole('menuitem', { name: 'Settings' }).waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('menuitem', { name: 'Settings' }).waitFor({ state: 'detached' });
  expect(await guide().count()).toBe(1);
  await button('Account menu').click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await guide().waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await guide().waitFor();
  await startButton(page).click();
  await expect
    .poll(() => readFileSync(journey.home.preferences, 'utf8'), { timeout: 30_000 })
    .toMatch(/listeningGuideCompletedUserIds":\s*\[\s*1/);
  await guide().waitFor({ state: 'detached' });

  await start();
  await waitForUser(page, 'Ana');
  await page.waitForTimeout(1000);
  expect([await guide().count(), await nameField().count()]).toEqual([0, 0]);

  await control({ onboarded: true });
  await storeSession(journey.service, journey.home, 'next@example.com');
  await start();
  await guide().waitFor();
  await page.keyboard.press('Escape');
  await guide().waitFor({ state: 'detached' });
});

it('gets over whatever fails on the way, and begins with the name after a restart', async () => {
  await start();
  await nameField().waitFor();
  await journey.service.stop();
  await sayName('call me Ana, please');
  await page.getByText('Onboarding is unavailable.').waitFor();
  await journey.restartService();
  await control({ onboarded: false });
  await button('Retry').click();
  await page.getByText('Nice to meet you, Ana.').waitFor();
  await connectOutlook();

  await start();
  await control({ refuseName: true });
  await sayName('Mud');
  await page.getByText('Please choose another name.').waitFor();
  expect(await nameField().inputValue()).toBe('Mud');
  await sayName('Ana');
  await connected().waitFor();

  await control({ failRecommendations: true });
  await chooseRole();
  await page.getByText('Couldn’t load routine recommendations').waitFor();
  await button('Open Zelu').waitFor();
  await button('Retry').click();
  await control({ refuseRoutines: true });
  await button('Finish onboarding').click();
  await page.getByText("Your routines couldn't be enabled").waitFor();
  await waitForUser(page, 'Ana');

  await page.getByText('Getting to know you').click();
  await page.getByText('This is what I do: Designer').waitFor();
  expect(await page.getByText('What should I call you?').count()).toBe(1);
});

it('asks for the permissions of macOS, by rows that stay in their places', async () => {
  await control({ onboarded: true });
  await start('darwin');
  const slot = () => page.locator('[data-slot=screenRecording]');
  await page.locator('zelu-permission-cards[data-interactive]').waitFor({ state: 'attached' });
  expect(await button('Next').count()).toBe(0);
  await page.setViewportSize({ width: 1100, height: 800 });
  const { x, y, width, height } = await placeAtRest(slot());
  await page.mouse.click(x + width - 50, y + height / 2);
  const settings = await shellWindow(page, "the system's settings");
  await settings.getByRole('switch', { name: 'Screen Recording' }).click();
  await button('Next').click();
  await waitForUser(page, 'new');

  await start('darwin');
  await waitForUser(page, 'new');
  expect(await slot().count()).toBe(0);
});

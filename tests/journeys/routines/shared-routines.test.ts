import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { answerInBrowser, askForCode, logOut, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { describeRoutine, idOfRoutine, openRoutines } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** A routine that one user gives away and another one turns on. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
/** That of somebody without an account. */
let browser: Browser;
/** The file that names what the user's browser was given to open. */
let addresses: string;

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  await storeSession(journey.service, journey.home);
  addresses = join(journey.home.directory, 'addresses');
  const userBrowser = join(projectRoot, 'tests', 'support', 'browser.sh');
  page = await journey.start({ ZELU_BROWSER: userBrowser, JOURNEY_ADDRESSES: addresses }).page();
  await waitForUser(page);
  await page.setViewportSize({ width: 1440, height: 900 });
  await journey.service.control('switch', { answerPace: 1000 });
  await describe('Every Monday at 9, look for news about Lisbon');
  await describe('On Fridays at 5 pm, look for news about Porto');
});
afterAll(() => browser.close());

const setSwitch = (values: object) => journey.service.control('switch', values);
const directory = () => page.locator('[data-routine-directory]:visible');
/** Makes a routine of a sentence. */
async function describe(sentence: string): Promise<void> {
  await describeRoutine(page, sentence);
  await page.locator('main [data-screen-key]:visible').getByText('Looks for').last().waitFor();
}

const chatRow = (name: string) => page.locator('[data-chat-session-type="routine_chat"]', { hasText: name });
const title = (name: string) => page.locator('[data-workspace-panel-titlebar]').getByRole('button', { name });
const sheet = (name: string) => page.getByRole('dialog', { name });
const button = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true });

async function chooseOnCard(name: string, command: string): Promise<void> {
  await openRoutines(page);
  await directory().getByRole('button', { name: 'All', exact: true }).click();
  await directory()
    .getByRole('button', { name: `More actions for ${name}` })
    .click();
  await page.getByRole('menuitem', { name: command, exact: true }).click();
}

/** What was copied last. */
async function paste(): Promise<string> {
  await page.keyboard.press('Control+k');
  await page.keyboard.press('Control+v');
  const text = await page.getByRole('dialog', { name: 'Global search' }).locator('input').inputValue();
  await page.keyboard.press('Escape');
  return text;
}

/** Opens a link as another program does. */
const openFromOutside = async (link: string) => expect(await journey.start({}, [link]).ended()).toBe(0);
const deepLink = (address: string) => `zelu://routine-share?k=${new URL(address).searchParams.get('k')}`;

let address: string;
let other: string;

it('shows what others will see, and copies a link to it', async () => {
  await chatRow('Lisbon').click();
  await title('Lisbon').click();
  await setSwitch({ previewDelay: 3000 });
  await page.getByRole('complementary', { name: 'Lisbon' }).getByRole('button', { name: 'Share' }).click();
  await page.getByText('Removing personal details').waitFor();
  await page.locator('[data-phase=now]', { hasText: 'Removing personal details' }).waitFor();
  await shoot(page, 'share-preparing');
  await sheet('Share Lisbon').getByText('Personal details have been removed.').waitFor();
  expect(await faintTexts(sheet('Share Lisbon'))).toEqual([]);
  await shoot(page, 'share-ready');
  await button('Share').click();
  await page.getByText('Link copied').waitFor();
  await button('Copy link').waitFor();
  await shoot(page, 'share-created');
  await button('Close').click();
  await sheet('Share Lisbon').waitFor({ state: 'detached' });
  address = await paste();
});

it('shows the same copy in a browser', async () => {
  const visitor = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await visitor.goto(address);
  await visitor.getByRole('heading', { level: 1, name: 'Lisbon' }).waitFor();
  expect(await visitor.getByRole('link').getAttribute('href')).toBe(deepLink(address));
  await shoot(visitor, 'share-page');
  await visitor.emulateMedia({ colorScheme: 'dark' });
  await shoot(visitor, 'share-page-dark');
  await visitor.close();
});

it('reads the copy again where the service has refused it, or the routine has changed', async () => {
  await setSwitch({ refuse: { route: 'POST /share/routine/preview', code: 50000 } });
  await chooseOnCard('Porto', 'Share');
  await page.getByText('Couldn’t prepare this routine for sharing.').waitFor();
  await shoot(page, 'share-failed');
  await button('Retry').click();
  await sheet('Share Porto').getByText('Porto').first().waitFor();
  const id = await idOfRoutine(page, 'Porto');
  await page.evaluate((id) => window.zelu?.routine.updateGoal({ id, goal: 'On Fridays at 5 pm, look for news about Faro' }), id);
  await button('Share').click();
  await page.getByText('Couldn’t create the link. Please try again.').waitFor();
  await sheet('Share Faro').waitFor();
  await button('Share').click();
  await page.getByText('Link copied').waitFor();
  await button('Close').click();
  await sheet('Share Faro').waitFor({ state: 'detached' });
  other = await paste();
});

it('lets somebody else turn the routine on', async () => {
  await logOut(page);
  const code = await askForCode(page, journey.service, 'grace@example.com');
  await page.keyboard.type(code);
  await waitForUser(page, 'grace');
  await openFromOutside(deepLink(address));
  await sheet('Lisbon').getByText('News about “Lisbon”').waitFor();
  await shoot(page, 'receive-ready');
  // Another link is opened before the routine is there.
  let goOn = () => {};
  const isOpened = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  await page.route('**/share/routine/chat', async (route) => {
    await isOpened;
    await route.continue();
  });
  await button('Enable').click();
  await openFromOutside(deepLink(other));
  await sheet('Lisbon').getByRole('button', { name: 'Enable' }).and(page.locator('[aria-busy=true]')).waitFor();
  goOn();
  await sheet('Faro').getByText('News about “Faro”').waitFor();
  await button('Close').click();
  await chatRow('Lisbon').click();
  await title('Lisbon').waitFor();
  await journey.service.control('routine', { account: 2, id: await idOfRoutine(page, 'Lisbon'), next_at: Math.floor(Date.now() / 1000) });
  await page.locator('main [data-source-kind]').first().waitFor();

  await openFromOutside(deepLink(address));
  await button('View routine').waitFor();
  await shoot(page, 'receive-added');
  await button('View routine').click();
  await title('Lisbon').waitFor();
});

it('says that a routine is no longer shared', async () => {
  await logOut(page);
  await page.keyboard.type(await askForCode(page, journey.service, 'ada@example.com'));
  await waitForUser(page);
  await chooseOnCard('Lisbon', 'Stop sharing');
  await page.getByRole('alertdialog', { name: 'Stop sharing “Lisbon”?' }).getByRole('button', { name: 'Stop sharing' }).click();
  await page.getByText('Stopped sharing').waitFor();
  await openFromOutside(deepLink(address));
  await page.getByText('This shared routine is no longer available').waitFor();
  await shoot(page, 'receive-unavailable');
  await button('Close').click();
  const visitor = await browser.newPage();
  await visitor.goto(address);
  await visitor.getByText('This shared routine is no longer available').waitFor();
  await visitor.close();
});

it('asks what is to become of the links when a shared routine is deleted', async () => {
  await chatRow('Faro').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete routine' }).click();
  const question = page.getByRole('alertdialog', { name: 'Delete Faro?' });
  await question.getByText('Links you shared keep working unless you also stop sharing.').waitFor();
  await shoot(page, 'share-delete');
  expect(await question.getByRole('checkbox', { name: 'Also stop sharing' }).isChecked()).toBe(true);
  await setSwitch({ refuse: { route: `DELETE /share/routine/${await idOfRoutine(page, 'Faro')}`, code: 50000 } });
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Couldn’t stop sharing. Please try again.').waitFor();
  await chatRow('Faro').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete routine' }).click();
  await question.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Routine deleted').waitFor();
});

it('connects the apps in which a routine is to look', async () => {
  await describe('Every Monday at 9, look for news about Madeira in Gmail');
  await chatRow('Madeira').click();
  await title('Madeira').click();
  await page.getByRole('complementary').getByRole('button', { name: 'Gmail Connect' }).click();
  const address = await until(() => existsSync(addresses) && readFileSync(addresses, 'utf8').trim(), 'the browser');
  await answerInBrowser(journey.service, address, 'Allow');
  await page.locator('[data-routine-connector=connected]', { hasText: 'Gmail' }).waitFor();
});

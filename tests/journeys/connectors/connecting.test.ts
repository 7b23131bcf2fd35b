import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { answerInBrowser, storeSession, waitForUser } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { mailbox } from '../../support/archives.ts';
import { faintTexts } from '../../support/colors.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { startIsOver } from '../../support/pill.ts';
import { shoot } from '../../support/shots.ts';
import { storeConversations } from '../../support/stored-chats.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** A user who connects apps of every kind, in the settings and from a card. The journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const { settings } = within(() => page);
const { press } = within(settings);
const row = (name: string) => settings().locator(`[data-connector=${name}]`);
const details = (name: string) => page.getByRole('dialog', { name, exact: true });
const key = () => settings().getByLabel('API key');
const order = () =>
  settings()
    .locator('[data-connector]')
    .evaluateAll((rows) => rows.map((row) => row.getAttribute('data-connector')));

const addressFile = () => join(journey.home.directory, 'addresses');
const addresses = () => (existsSync(addressFile()) ? readFileSync(addressFile(), 'utf8').trim().split('\n') : []);
/** The page that Zelu has opened as that many before it. */
const opened = (count: number) => until(() => addresses()[count], 'a page in the browser');

async function shootAll(name: string): Promise<void> {
  await shoot(page, name);
  await page.emulateMedia({ colorScheme: 'dark' });
  await page.setViewportSize({ width: 680, height: 600 });
  await shoot(page, `${name}-narrow`);
  await page.setViewportSize({ width: 1440, height: 900 });
  await shoot(page, `${name}-dark`);
  await page.emulateMedia({ colorScheme: null });
}

async function openConnectors(): Promise<void> {
  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('menuitem', { name: 'Settings' }).click();
  await page.getByRole('navigation', { name: 'Settings sections' }).getByRole('button', { name: 'Connectors' }).click();
}

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Errands: [{ role: 'user', text: 'Hello' }] });
  const names = ['trialkey', 'trialopen', 'trialsteps', 'trialmessages'];
  await journey.service.control('offer-connectors', { account: 1, names });
  const application = await journey.restart({
    ZELU_BROWSER: join(projectRoot, 'tests', 'support', 'browser.sh'),
    JOURNEY_ADDRESSES: addressFile(),
  });
  page = await application.page();
  await page.setViewportSize({ width: 1440, height: 900 });
  await waitForUser(page);
  await startIsOver(page);
  await openConnectors();
});

it('asks for a key under the row, and keeps one that was refused', async () => {
  const hasFocus = () => key().evaluate((field) => field === document.activeElement);
  await row('trialkey').waitFor();
  await shootAll('apps');
  await press('Connect — Trial by key');
  await expect.poll(hasFocus).toBe(true);
  await page.keyboard.type('wrong');
  await shootAll('apps-key');
  // Outlives a look elsewhere.
  await press('General');
  await press('Connectors');
  await page.keyboard.press('Enter');
  await page.getByText('Could not connect Trial by key.').waitFor();
  await page.getByText('This is no key for Trial by key.').waitFor();
  expect(await key().inputValue()).toBe('wrong');
  await expect.poll(hasFocus).toBe(true);
  await shoot(page, 'apps-refused');
  await key().press('Escape');
  await key().waitFor({ state: 'detached' });
  await press('Connect — Trial by key');
  expect(await key().inputValue()).toBe('');
  await key().fill(' trial_0123456789abcdef ');
  await key().press('Enter');
  await row('trialkey').getByText('Connected', { exact: true }).waitFor();
  expect((await order())[0]).toBe('trialkey');
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('Connected — Trial by key');
  await press('Connect — Trial without a key');
  await row('trialopen').getByText('Connected', { exact: true }).waitFor();
  expect(addresses()).toEqual([]);
});

it('leads through two pages, and opens each once', async () => {
  await press('Connect — Trial in two steps');
  await row('trialsteps').getByText('Authorizing...').waitFor();
  expect(await settings().getByRole('button', { name: 'Connect — Gmail' }).isDisabled()).toBe(true);
  await shootAll('apps-authorizing');
  for (const step of [0, 1]) await answerInBrowser(journey.service, await opened(step), 'Allow');
  await row('trialsteps').getByText('Connected', { exact: true }).waitFor();
  expect(addresses()).toHaveLength(2);
});

it('opens a message that only has to be sent', async () => {
  await press('Connect — Trial by message');
  await page.getByText('Send the prepared message in Trial by message to finish connecting.').waitFor();
  await answerInBrowser(journey.service, await opened(2), 'Send');
  await row('trialmessages').getByText('Connected', { exact: true }).waitFor();
});

it('can be asked again at once after the user has given up', async () => {
  await press('Connect — Gmail');
  await opened(3);
  await press('Cancel — Gmail');
  await press('Connect — Gmail');
  // What the user allows while the settings are closed counts all the same.
  const address = await opened(4);
  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
  await answerInBrowser(journey.service, address, 'Allow');
  await openConnectors();
  await row('gmail').getByText('Connected', { exact: true }).waitFor();
  await shootAll('apps-connected');
});

it('tells what Zelu does with an app, and disconnects it there', async () => {
  await journey.service.stop();
  await press('Connected — Gmail');
  await details('Gmail').getByText('Couldn’t load connector details.').waitFor();
  await details('Gmail').getByText('ada@example.com').waitFor();
  await shoot(page, 'app-details-failed');
  await journey.restartService();
  const [retry, features] = [details('Gmail').getByRole('button', { name: 'Retry' }), details('Gmail').getByText('Key features')];
  await until(async () => {
    // It may take more than one.
    if (await retry.isVisible()) await retry.click({ timeout: 1000 });
    return features.isVisible();
  }, 'the details');
  await shootAll('app-details');
  expect(await faintTexts(details('Gmail'))).toEqual([]);
  await details('Gmail').getByRole('button', { name: 'Disconnect' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' }).click();
  await details('Gmail').getByRole('button', { name: 'Connect — Gmail' }).waitFor();
  await page.getByText('Gmail disconnected.').waitFor();
  await page.keyboard.press('Escape');
  await details('Gmail').waitFor({ state: 'detached' });
  await settings().getByRole('button', { name: 'Connect — Gmail' }).waitFor();
  expect(await faintTexts(settings())).toEqual([]);
  await page.keyboard.press('Escape');
});

const card = (name: string) => page.getByRole('article').filter({ hasText: name });

it('connects the app that an answer asks for, whose card follows', async () => {
  await page.locator('[data-chat-session-id]', { hasText: 'Errands' }).click();
  const field = page.getByRole('textbox', { name: 'Ask Zelu' });
  await field.fill('What did the caterer write about the price?');
  await pressSend(field);
  await card('Gmail').getByRole('button', { name: 'Confirm' }).click();
  await shootAll('app-card');
  await answerInBrowser(journey.service, await opened(5), 'Allow', (browser) =>
    browser.getByLabel('Mailbox file').setInputFiles({
      name: 'All.mbox',
      mimeType: '',
      buffer: Buffer.from(mailbox([{ from: 'Marta <marta@a.example>', text: 'Hello.' }])),
    }),
  );
  await card('Gmail').getByText('Connected', { exact: true }).waitFor();
  await shoot(page, 'app-card-connected');
});

it('asks for the key of an app on a card in a dialog', async () => {
  await page.evaluate(() => window.zelu?.connector.disconnect('trialkey'));
  const cards = [{ cardId: 'key', type: 'ConnectorCard', dataSource: { toolkit: 'trialkey' } }];
  await journey.service.control('message', { account: 1, chat_id: 2, cards });
  await card('Trial by key').getByRole('button', { name: 'Confirm' }).click();
  const question = page.getByRole('alertdialog', { name: 'Connect' });
  await question.getByPlaceholder('Paste the API key').fill('trial_0123456789abcdef');
  await question.getByRole('button', { name: 'Connect' }).click();
  await card('Trial by key').getByText('Connected', { exact: true }).waitFor();
});

import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import { askForCode, waitForUser } from '../../support/account.ts';
import { TestApplication, TestHome } from '../../support/application.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** A user who says who they are and where they are signed in, and who leaves with everything. The journeys build on each other. */

const EMAIL = 'ada@example.com';
const WORD = 'Quetzalcoatlus';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await Promise.all([page, other].map((window) => waitForUser(window)));
});

const { question, settings } = within(() => page);
const { button } = within(settings);
const nameField = () => settings().getByRole('textbox', { name: 'Name' });
const notices = () => page.locator('[data-zelu-toast]');
/** Also behind the open settings. */
const sidebarUser = (window: Page) => window.getByRole('button', { name: 'Account menu', includeHidden: true });
const photo = (window: Page) => sidebarUser(window).locator('img[data-loaded]');

async function openAccount(): Promise<void> {
  await page.keyboard.press('Control+,');
  await nameField().waitFor();
}

it('shows a new name and a new photo in every window, also after a restart', async () => {
  await openAccount();
  const sameField = other.getByRole('textbox', { name: 'Name' });
  await openLink(other, 'zelu://profile');
  await sameField.waitFor();
  await nameField().fill(' Captain ');
  await nameField().press('Enter');
  await Promise.all([page, other].map((window) => sidebarUser(window).getByText('Captain', { exact: true }).waitFor()));
  // Under the pointer, a notice stays.
  await notices().hover();
  await expect.poll(() => sameField.inputValue()).toBe('Captain');
  const picture = await sharp({ create: { width: 900, height: 600, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();
  const file = { name: 'me.png', mimeType: 'image/png', buffer: picture };
  await settings().locator('input[type=file]').setInputFiles(file);
  await Promise.all([page, other].map((window) => photo(window).waitFor()));
  await expect.poll(() => notices().allTextContents()).toEqual(['Profile updated.', 'Profile updated.']);
  await shoot(page, 'settings-account');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
  page = await (await journey.restart()).page();
  await waitForUser(page, 'Captain');
  await photo(page).waitFor();
});

it('brings the old name back when the service refuses the new one, and tells it once', async () => {
  await openAccount();
  await journey.service.control('switch', { refuse: { route: 'POST /user/edit', code: 50000, status: 500 } });
  await nameField().fill('Admiral');
  await nameField().press('Enter');
  await notices().getByText('Could not update your profile.').waitFor();
  await expect.poll(() => nameField().inputValue()).toBe('Captain');
  expect(await notices().count()).toBe(1);
  // The key takes back what is typed, and leaves the settings open.
  await nameField().fill('Admiral');
  await nameField().press('Escape');
  expect(await nameField().inputValue()).toBe('Captain');
});

it('lists another Zelu of the user, and signs it out', async () => {
  const home = new TestHome();
  journey.endsWith(() => home.remove());
  const elsewhere = new TestApplication({ desktop: journey.desktop, home, env: journey.service.env });
  journey.endsWith(() => elsewhere.stop());
  const otherPage = await elsewhere.page();
  const code = await askForCode(otherPage, journey.service, EMAIL);
  await otherPage.getByRole('textbox').first().fill(code);
  await waitForUser(otherPage, 'Captain');

  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
  await openAccount();
  const devices = settings().getByRole('row');
  await expect.poll(() => devices.count()).toBe(3);
  await shoot(page, 'settings-devices');
  await devices.getByRole('button', { name: 'Log out' }).click();
  await question().getByRole('button', { name: 'Log out' }).click();
  await otherPage.getByRole('button', { name: 'Continue with email' }).waitFor();
  await expect.poll(() => devices.count()).toBe(2);
  expect(await button('Sign out others').isDisabled()).toBe(true);
});

/** The files of the service in which the word can be read. */
const filesWithWord = (): string[] =>
  readdirSync(journey.home.serviceData, { recursive: true, encoding: 'utf8' }).filter((name) => {
    const path = join(journey.home.serviceData, name);
    return statSync(path).isFile() && readFileSync(path).toString('latin1').toLowerCase().includes(WORD.toLowerCase());
  });

it('deletes the account with every word of it, once the service agrees', async () => {
  await button('General').click();
  await settings().getByRole('textbox').first().fill(`Mention the ${WORD}.`);
  await page.keyboard.press('Escape');
  await settings().waitFor({ state: 'detached' });
  const file = { name: `${WORD}.txt`, mimeType: 'text/plain', buffer: Buffer.from(`The ${WORD} eats fish.`) };
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.locator('input[type=file]').last().setInputFiles(file);
  await page.getByText(file.name).first().waitFor();
  await sendMessage(page, `Remind me to feed the ${WORD} tomorrow`);
  await page.getByRole('button', { name: 'Copy' }).first().waitFor();
  expect(filesWithWord()).not.toEqual([]);

  await journey.service.control('switch', { refuse: { route: 'DELETE /user/account', code: 50000, status: 500 } });
  const deleteAccount = async () => {
    await button('Delete account and data').click();
    await question().getByRole('button', { name: 'Delete' }).click();
  };
  await openAccount();
  await deleteAccount();
  await notices().first().waitFor();
  expect([await notices().count(), await nameField().inputValue()]).toEqual([1, 'Captain']);

  await deleteAccount();
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  expect(filesWithWord()).toEqual([]);
  const code = await askForCode(page, journey.service, EMAIL);
  await page.getByRole('textbox').first().fill(code);
  await waitForUser(page, 'ada');
  expect(await page.getByText(WORD).count()).toBe(0);
});

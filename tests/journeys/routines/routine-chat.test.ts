import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';

/** A routine's own chat, with what the routine has made there, and a second window beside the first. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await journey.service.control('switch', { taskPace: 1000 });
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
});

const say = async (text: string) => {
  const field = page.getByRole('textbox', { name: 'Message Morning brief' });
  await field.fill(text);
  await pressSend(field);
};
const row = (window: Page) => window.locator('[data-chat-session-type="routine_chat"]', { hasText: 'Morning brief' });
const titleOf = (window: Page) => window.locator('[data-workspace-panel-titlebar]');
const outputs = (window: Page) => window.getByRole('dialog', { name: 'Outputs' });
const button = (window: Page) => window.getByRole('button', { name: 'Outputs' });

it('stands in the sidebar as soon as the routine is created', async () => {
  await sendMessage(page, 'Turn on the morning brief');
  await page.getByRole('article').getByRole('button', { name: 'Create' }).click();
  await row(page).click();
  await titleOf(page).getByText('Morning brief').waitFor();
});

it('shows in its panel what was made, and gives the focus back to the button', async () => {
  await button(page).press('Enter');
  await outputs(page).getByText('No results yet').waitFor();
  await expect.poll(() => outputs(page).evaluate((element) => element === document.activeElement)).toBe(true);
  await say('Collect everything about Lisbon');
  await page.getByRole('article').getByRole('button', { name: 'Accept', exact: true }).click();
  await button(page).click();
  await outputs(page).getByRole('button', { name: 'Active: Collect everything about Lisbon' }).waitFor();
  await outputs(page).getByRole('button', { name: 'Lisbon.md' }).waitFor();
  await outputs(page).getByRole('button', { name: 'Completed' }).click();
  await outputs(page).getByRole('button', { name: 'Done: Collect everything about Lisbon' }).waitFor();
  await page.keyboard.press('Escape');
  await outputs(page).waitFor({ state: 'detached' });
  await expect.poll(() => button(page).evaluate((element) => element === document.activeElement)).toBe(true);
});

it('says in every window that its routine is paused', async () => {
  await row(other).click();
  await page.getByRole('button', { name: 'More', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Pause routine' }).click();
  for (const window of [page, other]) await titleOf(window).getByText('Paused').waitFor();
});

it('says that its outputs could not be read, and reads them when asked', async () => {
  await journey.service.control('switch', { refuseOutputs: true });
  await button(other).click();
  await outputs(other).getByText("Couldn't load this resource.").waitFor();
  await outputs(other).getByRole('button', { name: 'Retry' }).click();
  await outputs(other).getByRole('button', { name: 'Lisbon.md' }).waitFor();
});

it('keeps the chat and the outputs of a routine that is deleted', async () => {
  await page.getByRole('button', { name: 'More', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Delete routine' }).click();
  await page.getByRole('alertdialog', { name: 'Delete Morning brief?' }).getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Routine deleted').waitFor();
  await row(page).click();
  await button(page).click();
  await outputs(page).getByRole('button', { name: 'Lisbon.md' }).click();
  await outputs(page).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Back' }).click();
  await titleOf(page).getByText('Morning brief').waitFor();
});

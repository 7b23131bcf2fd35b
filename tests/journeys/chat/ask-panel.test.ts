/*
 * Follows the panel that answers questions beside a page, and the smaller chat that opens above an
 * item of the home page. The tests run in order in one window: the first leaves the panel open on
 * a task, and the second goes on writing in it. They check that conversation and draft belong to
 * the page they were begun on, that results of a routine can be reached from its chat, and where
 * the focus goes on closing.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { resizeWindow } from '../../support/mouse.ts';
import { within } from '../../support/within.ts';

/** Asking beside a page, and about an item of the home page. */

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await (await journey.restart()).page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  // Wide enough for the panel to stand beside the page; at 900, further down, it is not.
  await resizeWindow(journey.desktop, page, 1280);
});

const { button } = within(() => page);
const panel = () => page.getByRole('complementary', { name: 'Ask Zelu' });
const field = () => panel().getByRole('textbox');
/**
 * Restricted to what is visible, so that a hidden page with the same button is not clicked.
 */
const ask = () => page.locator('[data-detail-page-action=ask-zelu]:visible').click();
const send = async (text: string) => {
  const answers = panel().locator('[data-chat-turn=answer]');
  // Counted before sending, as nth starts at zero: with two answers there, index 2 is the new
  // third one. Waiting for it first matters, because the stop button may not be there yet and its
  // absence would then prove nothing.
  const before = await answers.count();
  await field().fill(text);
  await pressSend(field());
  await answers.nth(before).waitFor();
  await panel().getByRole('button', { name: 'Stop replying' }).waitFor({ state: 'detached' });
};

it('goes on with the same conversation when the user comes back to a page', async () => {
  await button('Task 2').click();
  await ask();
  await send('Remind me to call Ana');
  await field().fill('And tomorrow');
  await button('Next task').click();
  await panel().waitFor({ state: 'detached' });
  await ask();
  // The next task starts with a conversation and a draft of its own, both empty.
  expect(await field().inputValue()).toBe('');
  expect(await panel().locator('[data-chat-turn=user]').count()).toBe(0);
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await ask();
  await panel().getByText('Remind me to call Ana', { exact: true }).waitFor();
  expect(await field().inputValue()).toBe('And tomorrow');
  // The next test writes into this same field.
  await field().fill('');
});

it('shows beside a page what a routine has made in its chat', async () => {
  await journey.service.control('switch', { taskPace: 100 });
  // Gives the later request about Lisbon something to collect.
  await send('The Lisbon flight leaves on 12 May at 9:40.');
  await field().fill('Turn on the morning brief');
  // What counts here is the card with its button, so there is no wait for the end of the answer as
  // in send.
  await pressSend(field());
  await panel().getByRole('article').getByRole('button', { name: 'Create' }).click();
  // From here on the panel shows the chat of the routine, and field() means the composer in there.
  await button('Ask Morning brief').click();
  const outputs = page.getByRole('dialog', { name: 'Outputs' });
  await panel().getByRole('button', { name: 'Outputs' }).click();
  await outputs.getByText('No results yet').waitFor();
  await page.keyboard.press('Escape');
  // The dialog has to be gone before the composer behind it is used.
  await outputs.waitFor({ state: 'detached' });
  await field().fill('Collect everything about Lisbon');
  await pressSend(field());
  await panel().getByRole('article').getByRole('button', { name: 'Accept', exact: true }).click();
  await panel().getByRole('button', { name: 'Outputs' }).click();
  await outputs.getByRole('button', { name: 'Lisbon.md' }).click();
  await outputs.waitFor({ state: 'detached' });
  await panel().waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Back', exact: true }).click();
});

it('gives way to a window that is too narrow, and closes by its button', async () => {
  await resizeWindow(journey.desktop, page, 900);
  await panel().waitFor({ state: 'detached' });
  await resizeWindow(journey.desktop, page, 1280);
  await ask();
  await panel().getByRole('button', { name: 'Close', exact: true }).click();
  await panel().waitFor({ state: 'detached' });
  // The focus is back on the button that opened the panel, so keyboard users keep their place.
  expect(await page.locator('[data-detail-page-action=ask-zelu]:visible').evaluate((element) => element === document.activeElement)).toBe(
    true,
  );
});

it('rises above an item of the home page, grows, and gives the focus back', async () => {
  const popover = page.locator('[data-home-chat-popover]');
  // A box is null while the element is not visible, so wait for the element before measuring it.
  const placeOf = async (locator = popover) => (await locator.boundingBox())!;
  await button('Chat about it').click();
  await popover.waitFor();
  const item = await placeOf(button('Chat about it'));
  const { x, width, height } = await placeOf();
  // The chat starts at the left edge of its item. The height is rounded because a measured box can
  // have fractions.
  expect([x, width, Math.round(height)]).toEqual([item.x, 420, 420]);
  await button('Expand chat').click();
  await expect.poll(async () => (await placeOf()).height).toBeGreaterThan(600);
  await page.keyboard.press('Escape');
  await popover.waitFor({ state: 'detached' });
  await expect.poll(() => button('Chat about it').evaluate((element) => element === document.activeElement)).toBe(true);
});

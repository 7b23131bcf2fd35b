import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

/** What the user reads and changes of a routine beside its chat. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

const SENTENCE = 'Every weekday morning, look for news about Lisbon';

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
  for (const sentence of [SENTENCE, 'Every day at 9 list my to-dos']) await describe(sentence);
});

const openRoutines = (window: Page) =>
  window
    .locator('[data-shell-part="zelu-shell"] nav')
    .getByRole('button', { name: /^Routines/ })
    .click();
const directory = (window = page) => window.locator('[data-routine-directory]:visible');

async function describe(sentence: string): Promise<void> {
  await openRoutines(page);
  await directory().getByRole('button', { name: 'Create', exact: true }).click();
  const field = page.getByRole('dialog', { name: 'New routine' }).getByRole('textbox');
  await field.fill(sentence);
  await field.press('Enter');
  await page.locator('main').getByText(/It’s on|Lists the to-dos|Looks for/).last().waitFor();
}

const chatRow = (name: string, window = page) => window.locator('[data-chat-session-type="routine_chat"]', { hasText: name });
const panel = (name = 'Lisbon') => page.getByRole('complementary', { name });
const title = (name = 'Lisbon') => page.locator('[data-workspace-panel-titlebar]').getByRole('button', { name });
const instructions = () => panel().getByRole('textbox', { name: 'Instructions' });
const answer = (text: string | RegExp) => page.locator('main [data-screen-key]:visible').getByText(text).last();

let lastTime = 0;
const letRun = (id: number) => {
  lastTime = Math.max(lastTime + 1, Math.floor(Date.now() / 1000));
  return journey.service.control('routine', { account: 1, id: String(id), next_at: lastTime });
};

it('opens from the title of the chat, and says what the routine does', async () => {
  await chatRow('Lisbon').click();
  await title().click();
  await panel().waitFor();
  await expect.poll(() => instructions().inputValue()).toBe(SENTENCE);
  await shoot(page, 'details');
  expect(await faintTexts(panel())).toEqual([]);
});

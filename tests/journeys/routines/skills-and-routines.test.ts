import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openLink } from '../../support/links.ts';
import { within } from '../../support/within.ts';

/** What a message can name: a skill that does its work, and a routine that answers it. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.control('switch', { answerPace: 1000 });
  page = await (await journey.restart()).page();
});

const { button, answer } = within(() => page);
const option = (name: string) => page.getByRole('option', { name });
const skillChip = () => button('Close To-dos');
const question = () => page.locator('[data-chat-turn=user]:visible').last();

async function startWriting(text: string): Promise<void> {
  await button('New chat').click();
  await page.getByRole('textbox', { name: /Zelu$/ }).click();
  await page.keyboard.type(text);
}

it('makes a to-do of each line for the skill that was chosen', async () => {
  await startWriting('/');
  await option('To-dos').waitFor();
  await option('Find everywhere').waitFor();
  await page.keyboard.press('Enter');
  await skillChip().waitFor();
  await page.keyboard.press('Backspace');
  await skillChip().waitFor({ state: 'detached' });

  await page.keyboard.type('/to');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Buy milk');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('Call Anna');
  await page.keyboard.press('Enter');
  await answer().getByText('2 things are on your to-dos.').waitFor();
  await answer().getByText('Call Anna').waitFor();
  expect((await question().innerText()).split(/\s+/)).toEqual(['To-dos', 'Buy', 'milk', 'Call', 'Anna']);
});

it('turns a routine on by its card, and lets it answer in another chat', async () => {
  await button('New chat').click();
  await sendMessage(page, 'Turn on the morning brief');
  await button('Create').click();
  await button('Created').waitFor();
  await page.locator('[data-chat-session-type=routine_chat][aria-label="Morning brief"]').waitFor();

  await startWriting('@mor');
  await option('Morning brief')
    .getByText(/^Next: /)
    .waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.type('When do you run?');
  await page.keyboard.press('Enter');
  await answer().getByText('It runs on weekdays at 8:00 am.').waitFor();
});

it('offers no paused skill and no paused routine, but knows them in messages', async () => {
  await sendMessage(page, 'Pause the morning brief');
  await answer().getByText('is paused').waitFor();
  await openLink(page, 'zelu://memory/skill?id=todos');
  await page.getByRole('switch', { name: 'Enable skill' }).click();
  await page.getByText('Skill paused').waitFor();
  await startWriting('/');
  await option('Find everywhere').waitFor();
  await expect.poll(() => option('To-dos').count()).toBe(0);
  await page.keyboard.press('Backspace');
  await page.keyboard.type('@');
  expect(await option('Morning brief').count()).toBe(0);
  await page.locator('[data-chat-session-type=main_chat]', { hasText: 'Buy milk' }).click();
  await question().getByText('To-dos').waitFor();
});

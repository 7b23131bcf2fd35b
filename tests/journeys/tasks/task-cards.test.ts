import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';

/** Tasks that the user starts and steers where the assistant proposes them, with a second window beside the first. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.getByRole('button', { name: 'New chat' }).click();
  await say('The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
  await other.locator('[data-chat-session-id]', { hasText: 'Lisbon flight' }).click();
  await other.setViewportSize({ width: 680, height: 700 });
});

const say = (text: string) => sendMessage(page, text);

/** The newest card on a subject. */
const card = (window: Page, subject: string) =>
  window
    .getByRole('article')
    .filter({ hasText: `Collect everything about ${subject}` })
    .last();
const press = (subject: string, name: string) => card(page, subject).getByRole('button', { name, exact: true }).click();

/** Waits until a card shows a text, in both windows. */
async function bothShow(subject: string, text: string): Promise<void> {
  for (const window of [page, other]) await card(window, subject).getByText(text, { exact: true }).first().waitFor();
}

const paceTasks = (taskPace: number) => journey.service.control('switch', { taskPace });

it('collects what there is where the user wants, and both windows follow', async () => {
  await paceTasks(3000);
  await say('Collect everything about Lisbon');
  await bothShow('Lisbon', 'Suggested');
  await card(page, 'Lisbon').getByRole('checkbox', { name: 'Your to-dos' }).click();
  await press('Lisbon', 'Accept');
  await bothShow('Lisbon', 'In progress');
  await paceTasks(100);
  await bothShow('Lisbon', 'Done');
  expect(await card(page, 'Lisbon').innerText()).toMatch(
    /Lisbon\.md\s+Your messages\s+1 found\s+Your recaps\s+Nothing found\s+Your meetings\s+Nothing found\s+Your captures\s+Nothing found\s+Your files\s+Nothing found\s+“About you”\s+Nothing found\s+View task$/,
  );
  await say('Show me Lisbon.md');
  await page.getByRole('heading', { name: 'From your messages' }).waitFor();
  await page.locator('blockquote', { hasText: 'The Lisbon flight leaves on 12 May at 9:40.' }).last().waitFor();
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('asks for other words when nothing is there, and loses none that the service refuses', async () => {
  await say('Collect everything about Atlantis');
  await press('Atlantis', 'Accept');
  await bothShow('Atlantis', 'Need you');
  const words = card(page, 'Atlantis').getByRole('textbox');
  await words.fill('the flight');
  await journey.service.control('switch', { refuse: { route: 'POST /agent/task-card-form', code: 50000 } });
  await press('Atlantis', 'Look again');
  await page.getByText('Couldn’t complete this action. Please try again.').waitFor();
  expect(await words.inputValue()).toBe('the flight');
  await press('Atlantis', 'Look again');
  await bothShow('the flight', 'Done');
});

it('fails with a step, and goes on with it', async () => {
  await say('Collect everything about 12 May');
  await journey.service.control('switch', { failTask: true });
  await press('12 May', 'Accept');
  await bothShow('12 May', 'Failed');
  await press('12 May', 'Retry');
  await bothShow('12 May', 'Done');
});

it('pauses, outlasts a crash of the service, and goes on', async () => {
  await paceTasks(2000);
  await say('Collect everything about the Lisbon flight');
  await press('the Lisbon flight', 'Accept');
  // The card rests until it shows what became of it, and the focus goes to what stands there then.
  const next = card(page, 'the Lisbon flight').getByRole('button', { name: /^(Accept|Pause)$/, disabled: false });
  expect(await next.textContent()).toBe('Pause');
  await expect.poll(() => next.evaluate((button) => button === document.activeElement)).toBe(true);
  await bothShow('the Lisbon flight', '1 found');
  await press('the Lisbon flight', 'Pause');
  await bothShow('the Lisbon flight', 'Paused');
  await press('the Lisbon flight', 'Resume');
  await bothShow('the Lisbon flight', 'Active');
  await journey.service.kill();
  await journey.restartService();
  await paceTasks(100);
  await bothShow('the Lisbon flight', 'Done');
});

it('shows what a link does to a task before it does it', async () => {
  await say('Collect everything about Porto');
  await bothShow('Porto', 'Suggested');
  const session = page.locator('[data-chat-session-id]', { hasText: 'Lisbon flight' });
  const chat_id = Number(await session.getAttribute('data-chat-session-id'));
  const text = '[Forget Porto](zelu://action/task-dismiss?id_str=5)';
  await journey.service.control('message', { account: 1, chat_id, text });
  await page.getByRole('link', { name: 'Forget Porto' }).click();
  const question = page.getByRole('alertdialog', { name: 'Run this task action?' });
  await question.getByText('This link will run "dismiss" on task 5.').waitFor();
  await question.getByRole('button', { name: 'Run' }).click();
  await bothShow('Porto', 'Cancelled');
});

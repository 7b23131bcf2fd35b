import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { AnsweredRequest } from '../../../service/http.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { pressSend } from '../../support/composer.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { within } from '../../support/within.ts';

/** The page of a task in one window, and its card in the chat of the other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
  await other.locator('[data-chat-session-id]', { hasText: 'Lisbon flight' }).click();
  await paceTasks(2000);
});

const paceTasks = (taskPace: number) => journey.service.control('switch', { taskPace });
const refuse = (route: string) => journey.service.control('switch', { refuse: { route: `POST /agent/${route}`, code: 50000 } });
const countOf = async (route: string) =>
  (await journey.service.control<AnsweredRequest[]>('requests')).filter((request) => request.route === `POST /agent/${route}`).length;

const titled = (subject: string) => `Collect everything about ${subject}`;
const card = (window: Page, subject: string) =>
  window
    .getByRole('article')
    .filter({ hasText: titled(subject) })
    .last();
const onPage = () => page.locator('[data-screen-key][data-role=enter]');
const { button } = within(() => page);
const shows = (text: string | RegExp) => onPage().getByText(text).first().waitFor();
const askPanel = () => page.getByRole('complementary', { name: 'Ask Zelu' });

it('starts a task once however often it is pressed, and shows each search as it happens', async () => {
  await sendMessage(page, titled('Lisbon'));
  await card(page, 'Lisbon').getByText(titled('Lisbon')).click();
  // The card below has such a button, too.
  await shows('Instructions');
  await shoot(page, 'task-suggested');
  await button('Accept').evaluate((accept: HTMLElement) => {
    accept.click();
    accept.click();
  });
  await shows('Active');
  await card(other, 'Lisbon').getByText('In progress').first().waitFor();
  expect(await countOf('task-accept')).toBe(1);
  await shows('Searched your messages for “Lisbon”, found 1');
  await shoot(page, 'task-active');
  expect(await onPage().getByText('Searched your to-dos').count()).toBe(0);
  await paceTasks(100);
  await shows('Found one thing in your messages');
  await shows('Lisbon.md');
  await button('Back').click();
  await card(page, 'Lisbon').getByRole('button', { name: 'View task' }).click();
  await shows('Found one thing in your messages');
  await shoot(page, 'task-done');
});

it('goes on with what may follow, which names the first task as related', async () => {
  await button(titled('flight')).click();
  await page.getByRole('heading', { name: 'Related' }).waitFor();
  await shoot(page, 'task-follow-up');
  await button('Back').click();
  await onPage()
    .getByRole('button', { name: `${titled('flight')} View task` })
    .waitFor();
  expect(await countOf('task-follow-up')).toBe(1);
});

it('answers questions about the task beside its page', async () => {
  await button('Ask Zelu').click();
  await askPanel().getByRole('textbox').fill('What did you find?');
  await pressSend(askPanel().getByRole('textbox'));
  await askPanel().getByText('Lisbon.md').first().waitFor();
  await shoot(page, 'task-asked');
  await button('Ask Zelu').click();
  await askPanel().waitFor({ state: 'detached' });
});

it('has the chat do what may follow in words', async () => {
  await button('Remind me to read this tomorrow').click();
  await shows('Remind me tomorrow at 9 am');
  await shows('Tomorrow, 9:00 am');
});

it('asks the user on its page, and goes on with the answer', async () => {
  await sendMessage(page, titled('Atlantis'));
  await card(page, 'Atlantis').getByRole('button', { name: 'Accept' }).click();
  await card(page, 'Atlantis').getByText('Need you').waitFor();
  await card(page, 'Atlantis').getByText(titled('Atlantis')).click();
  await onPage().getByRole('textbox').fill('the flight');
  await shoot(page, 'task-need');
  await button('Look again').click();
  await shows('Found one thing in your messages');
});

it('brings a task back that the service refuses to delete, and deletes it the next time', async () => {
  const remove = async () => {
    await page.locator('[data-detail-page-action=more]').click();
    await page.getByRole('menuitem', { name: 'Delete task' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  };
  await refuse('task-delete');
  await remove();
  await page.getByText("couldn't delete task").waitFor();
  await shoot(page, 'task-kept');
  await card(page, 'the flight').getByText(titled('the flight')).click();
  await shows('Found one thing in your messages');
  await remove();
  await expect.poll(() => countOf('task-delete')).toBe(2);
  await page.getByText('Couldn’t load this card.').waitFor();
  const chat_id = Number(await page.locator('[data-chat-session-id]', { hasText: 'Lisbon flight' }).getAttribute('data-chat-session-id'));
  await journey.service.control('message', { account: 1, chat_id, text: '[Atlantis](zelu://task/detail?id_str=3)' });
  await page.getByRole('link', { name: 'Atlantis' }).click();
  await shows('Task detail unavailable');
  await shoot(page, 'task-gone');
  await button('Retry').click();
  await shows('Task detail unavailable');
});

it('puts a question about what a chat has made into that chat', async () => {
  const field = page.getByRole('textbox', { name: 'Message To-dos' });
  await page.locator('[data-chat-session-type=routine_chat]').click();
  await field.fill(titled('12 May'));
  await pressSend(field);
  await card(page, '12 May').getByRole('button', { name: 'Accept' }).waitFor();
  await button('Outputs').click();
  await page.getByRole('dialog', { name: 'Outputs' }).getByText(titled('12 May')).click();
  await button('Accept').waitFor();
  await button('Ask Zelu').click();
  await field.waitFor();
  await shoot(page, 'task-prefilled');
  await button(`Close ${titled('12 May')}`).waitFor();
  await expect.poll(() => askPanel().count()).toBe(0);
});

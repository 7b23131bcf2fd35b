import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { AnsweredRequest } from '../../../service/http.ts';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

/** The page of a task in one window, and its card in the chat of the other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40, and the hotel Casa do Largo is near the office.');
  await page.getByText('you can find this again').waitFor();
  await other.locator('[data-chat-session-id]', { hasText: 'Lisbon flight' }).click();
  await journey.service.control('switch', { taskPace: 3000 });
});

const titled = (subject: string) => `Collect everything about ${subject}`;
const card = (window: Page, subject: string) => window.getByRole('article').filter({ hasText: titled(subject) }).last();
const taskPage = () => page.locator('[data-screen-key]:not([aria-hidden])');
const button = (name: string) => taskPage().getByRole('button', { name, exact: true });
const shows = (text: string | RegExp) => taskPage().getByText(text).first().waitFor();
const countOf = async (route: string) =>
  (await journey.service.control<AnsweredRequest[]>('requests')).filter((request) => request.route === route).length;

it('starts a task once however often it is pressed, and shows each step as it happens', async () => {
  await sendMessage(page, titled('Lisbon'));
  await card(page, 'Lisbon').getByText(titled('Lisbon')).click();
  await button('Accept').waitFor();
  await shoot(page, 'task-suggested');
  await button('Accept').evaluate((accept: HTMLElement) => {
    accept.click();
    accept.click();
  });
  await shows('Active');
  await shoot(page, 'task-active');
  await card(other, 'Lisbon').getByText('In progress').first().waitFor();
  expect(await countOf('POST /agent/task-accept')).toBe(1);
  await shows(/your messages/);
  await shoot(page, 'task-active-2');
  await journey.service.control('switch', { taskPace: 100 });
  await shows('Done');
  await shows('Lisbon.md');
  await page.waitForTimeout(3000);
  await shoot(page, 'task-done');
  console.log(await taskPage().innerText());
});

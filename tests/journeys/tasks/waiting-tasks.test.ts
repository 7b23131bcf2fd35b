import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { openMyTodos, remind } from '../../support/todos.ts';

/** What Zelu puts among the to-dos and into their chat by itself: the chat in one window, the to-dos in the other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await journey.service.control('switch', { taskPace: 100 });
  await openMyTodos(other);
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'The Lisbon flight leaves on 12 May at 9:40.');
  await page.getByText('you can find this again').waitFor();
});

const todo = (text: string) => other.locator('main').getByRole('article').filter({ hasText: text });
const onPage = () => other.locator('[data-screen-key][data-role=enter]');

it('has a task that needs the user stand among the to-dos, and ticks it when the task goes on', async () => {
  await sendMessage(page, 'Collect everything about Atlantis');
  await page.getByRole('article').getByRole('button', { name: 'Accept', exact: true }).click();
  await todo('I found nothing about “Atlantis”').waitFor();
  await shoot(other, 'waiting-todo');
  await sendMessage(page, 'What are my to-dos?');
  await page.getByRole('listitem').filter({ hasText: 'I found nothing' }).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'View task' }).click();
  await page.getByRole('heading', { name: 'Collect everything about Atlantis' }).waitFor();
  await todo('I found nothing about “Atlantis”').click();
  await onPage().getByRole('heading', { name: 'Collect everything about Atlantis' }).waitFor();
  await onPage().getByRole('textbox').fill('the flight');
  await onPage().getByRole('button', { name: 'Look again' }).click();
  await onPage().getByText('Lisbon').or(onPage().getByText('The flight.md')).first().waitFor();
  await other.getByRole('button', { name: 'Back' }).click();
  await other.getByRole('button', { name: 'Completed' }).click();
  await other.getByRole('checkbox', { name: 'Toggle "I found nothing about “Atlantis”', checked: true }).waitFor();
  await shoot(other, 'waiting-todo-done');
});

it('leads from a reminder to the chat of the to-dos, where what is due can be ticked', async () => {
  // The notice comes where the user is.
  await page.getByText('For you', { exact: true }).first().click();
  await remind(page, 'Call Anna');
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  const card = page.locator('main').getByRole('article').filter({ hasText: 'Call Anna' });
  await card.getByRole('checkbox').click();
  await shoot(page, 'due-todo');
  await todo('Call Anna').getByRole('checkbox', { checked: true }).waitFor();
});

it('lets the routine of the to-dos rest, but not be deleted', async () => {
  await page.getByRole('button', { name: 'More', exact: true }).last().click();
  await page.getByRole('menuitem', { name: 'Pause routine' }).waitFor();
  await shoot(page, 'todo-routine-menu');
  expect(await page.getByRole('menuitem', { name: /Delete/ }).count()).toBe(0);
  await page.getByRole('menuitem', { name: 'Pause routine' }).click();
  await page.locator('[data-workspace-panel-titlebar]').getByText('Paused').waitFor();
  await page
    .getByRole('button', { name: /^Routines/ })
    .first()
    .click();
  await page.locator('[data-routine-directory]:visible').waitFor();
  await shoot(page, 'todo-routine-paused');
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { speak } from '../../support/text-layout.ts';
import { addTodo, openMyTodos } from '../../support/todos.ts';

/** All to-dos on one page, in two windows. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
});

const DAY = 86_400;
const inDays = (days: number) => Math.floor(Date.now() / 1000) + days * DAY;
const dayOf = (seconds: number) => new Date(seconds * 1000).toLocaleDateString('en', { month: 'short', day: 'numeric' });

const group = (name: string, window = page) => window.locator('main').getByRole('group', { name });
const row = (title: string, window = page) => window.locator('main').getByRole('article').filter({ hasText: title });
const box = (title: string, window = page) => window.getByRole('checkbox', { name: `Toggle "${title}"` });
const titles = (name: string) => group(name).getByRole('article').allInnerTexts();
const dialog = () => page.getByRole('dialog', { name: 'Edit to-do' });
const discard = () => page.getByRole('alertdialog', { name: 'Discard unsaved changes?' });
const refuse = (route: string) => journey.service.control('switch', { refuse: { route: `POST /agent/${route}`, code: 50000, times: 1 } });

it('lists the to-dos by what is urgent, in every window, as soon as they can be read', async () => {
  await refuse('todo-list');
  await openMyTodos(page);
  await page.getByRole('alert').filter({ hasText: 'to-dos are offline' }).getByRole('button', { name: 'Retry' }).click();
  await openMyTodos(other);
  for (const window of [page, other]) await window.getByText('No to-dos.').waitFor();
  const weekly = inDays(1);
  for (const todo of [
    { content: 'Thank Inês' },
    { content: 'File the expenses', deadline_at: weekly, recurrence: 'weekly' },
    { content: 'Answer Leah', deadline_at: inDays(-2), flagged: true },
    { content: 'Print the checklist', deadline_at: inDays(3) },
  ] as const)
    expect(await addTodo(page, todo)).toBe(0);
  for (const window of [page, other]) await row('Print the checklist', window).waitFor();
  expect(await titles('Flagged')).toEqual([`Answer Leah\n${dayOf(inDays(-2))} Overdue`]);
  expect(await titles('To-dos')).toEqual([
    `File the expenses\n${dayOf(weekly)}\nWeekly`,
    `Print the checklist\n${dayOf(inDays(3))}`,
    'Thank Inês',
  ]);
  expect(await faintTexts(page.locator('main'))).toEqual([]);
  await shoot(page, 'my-todos');
  await page.getByRole('button', { name: 'Sort To-dos' }).click();
  expect((await titles('To-dos'))[0]).toBe('Thank Inês');
});

it('ticks a to-do at once, which then stands under “Completed”, in the other window, too', async () => {
  const shown = await box('Thank Inês').evaluate(async (box: HTMLElement) => {
    box.click();
    await new Promise(requestAnimationFrame);
    return box.ariaChecked;
  });
  expect(shown).toBe('true');
  for (const window of [page, other]) {
    await row('Thank Inês', window).waitFor({ state: 'detached' });
    await window.getByRole('button', { name: 'Completed' }).click();
    await expect.poll(() => group('Completed', window).getByRole('article').allInnerTexts()).toEqual(['Thank Inês']);
  }
});

it('puts next week’s in the place of a weekly one', async () => {
  await box('File the expenses').click();
  for (const window of [page, other]) {
    await group('To-dos', window)
      .getByText(dayOf(inDays(8)))
      .waitFor();
    await group('Completed', window).getByText('File the expenses').waitFor();
  }
});

it('asks before it drops what was typed', async () => {
  await row('Print the checklist').click();
  // Without the dialog, the key leads back from the page.
  await dialog().waitFor();
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
  await row('Print the checklist').click();
  await dialog().getByRole('textbox').fill('Print the new checklist');
  await page.keyboard.press('Escape');
  await discard().getByRole('button', { name: 'Cancel' }).click();
  expect(await dialog().getByRole('textbox').inputValue()).toBe('Print the new checklist');
  // A question that is leaving still lies over the page.
  await discard().waitFor({ state: 'detached' });
  await page.mouse.click(5, 300);
  await discard().getByRole('button', { name: 'Discard changes' }).click();
  await dialog().waitFor({ state: 'detached' });
  await row('Print the checklist').waitFor();
});

it('keeps what the service refuses, with a notice', async () => {
  await refuse('todo-update');
  await box('Answer Leah').click();
  await page.getByText("couldn't update to-do").waitFor();
  await expect.poll(() => box('Answer Leah').isChecked()).toBe(false);
  expect(await page.getByText("couldn't update to-do").count()).toBe(1);

  await row('Print the checklist').click();
  await dialog().getByRole('textbox').fill('Print all checklists');
  await refuse('todo-update');
  await page.keyboard.press('Enter');
  await expect.poll(() => dialog().getByRole('button', { name: 'Save' }).isEnabled()).toBe(true);
  expect(await dialog().getByRole('textbox').inputValue()).toBe('Print all checklists');
  await page.keyboard.press('Enter');
  await dialog().waitFor({ state: 'detached' });
  await row('Print all checklists', other).waitFor();
});

it('deletes a to-do when asked twice', async () => {
  await row('Answer Leah').hover();
  await page.getByRole('button', { name: 'Delete "Answer Leah"' }).click();
  await page.getByRole('alertdialog', { name: 'Delete "Answer Leah"?' }).getByRole('button', { name: 'Delete' }).click();
  for (const window of [page, other]) await row('Answer Leah', window).waitFor({ state: 'detached' });
  await expect.poll(() => page.getByRole('button', { name: 'Flagged' }).count()).toBe(0);
});

it.each([
  ['de', '02.01.2027', '2027-01-02'],
  ['ja', '2027/03/04', '2027-03-04'],
])('takes a deadline as %s writes it, whatever the language of the system is', async (language, typed, value) => {
  await speak(page, language);
  await row('Print all checklists').click();
  await page.getByRole('dialog').locator('button:has(.lucide-calendar)').click();
  const date = page.locator('input[type=date]');
  await date.focus();
  await page.keyboard.type(typed);
  expect(await date.inputValue()).toBe(value);
  await shoot(page, `deadline-${language}`);
  await page.keyboard.press('Escape');
  await date.waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

import type { Page } from 'playwright-core';
import { until } from './wait.ts';

/** The id of one of the user's routines. */
export const idOfRoutine = (page: Page, name: string): Promise<string> =>
  until(
    () =>
      page.evaluate(async (name) => {
        const answer = await window.zelu?.routine.list();
        return answer?.ok && answer.list.routines.find((routine) => routine.name === name)?.id;
      }, name),
    `the routine “${name}”`,
  );

/** Goes to the page of the routines. */
export const openRoutines = (page: Page): Promise<void> =>
  page
    .locator('[data-shell-part="zelu-shell"] nav')
    .getByRole('button', { name: /^Routines/ })
    .click();

/** Describes a new one there, which then begins in its chat. */
export async function describeRoutine(page: Page, sentence: string): Promise<void> {
  await openRoutines(page);
  await page.locator('[data-routine-directory]:visible').getByRole('button', { name: 'Create', exact: true }).click();
  const field = page.getByRole('dialog', { name: 'New routine' }).getByRole('textbox');
  await field.fill(sentence);
  await field.press('Enter');
}

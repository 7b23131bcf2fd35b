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

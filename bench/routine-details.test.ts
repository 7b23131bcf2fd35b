import type { Page } from 'playwright-core';
import { it } from 'vitest';
import { openStore } from '../service/store.ts';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true });
const FEW = 10;
const MANY = 5000;
/** Of a routine that works each hour of the working day. */
const RUNS_A_DAY = 10;

/** Gives a routine a past: each run has told something. */
function addRuns(routine: string, count: number): void {
  const store = openStore(journey.home.serviceData);
  const run = store.prepare(
    `INSERT INTO routine_run (account, routine, cause, planned_at, state, attempts, ran_at) VALUES (1, :routine, :at, :at, 'done', 0, :at)`,
  );
  const output = store.prepare(
    `INSERT INTO routine_output (account, routine, run, type, state, words, task, start_ms, end_ms, source, created_at)
     VALUES (1, :routine, :run, 'message', 'told', 'The train leaves at nine.', '', 0, 0, '', :at)`,
  );
  const now = Math.floor(Date.now() / 1000);
  store.transaction(() => {
    for (let each = 0; each < count; each++) {
      const at = now - Math.floor((each * 86_400) / RUNS_A_DAY);
      output.run({ routine, at, run: run.run({ routine, at }).lastInsertRowid });
    }
  })();
  store.close();
}

/** Answers after how many milliseconds the panel shows what the routine is told to do. */
async function untilOpened(): Promise<number> {
  const button = document.querySelector<HTMLElement>('[data-workspace-panel-titlebar] button[aria-expanded="false"]');
  const isOpen = () => document.querySelector('[data-routine-info-panel] textarea') !== null;
  const start = performance.now();
  button?.click();
  while (!isOpen()) await new Promise(requestAnimationFrame);
  return performance.now() - start;
}

async function measure(page: Page, name: string): Promise<number> {
  const title = page.locator('[data-workspace-panel-titlebar]').getByRole('button', { name });
  const times: number[] = [];
  for (let each = 0; each < 15; each++) {
    // Each opening is the first one of its page.
    await page.reload();
    await page.locator('[data-chat-session-type="routine_chat"]').filter({ hasText: name }).click();
    await title.waitFor();
    await page.waitForTimeout(500);
    times.push(await page.evaluate(untilOpened));
  }
  return median(times);
}

it('opens the panel of a routine that has run often as soon as any other', { timeout: 180_000 }, async () => {
  await storeSession(journey.service, journey.home);
  const { routine } = await startSignedInClient(journey, `${journey.home.userData}-phone`);
  const enable = async (templateId: string) => {
    const { routineId } = await routine.enableRoutineTemplate({ templateId, enableRequestId: templateId });
    return routineId;
  };
  const [some, other] = [await enable('morning-brief'), await enable('weekly-review')];
  await journey.service.stop();
  addRuns(some, FEW);
  addRuns(other, MANY);
  await journey.restartService();
  const page = await journey.start().page();
  const few = await measure(page, 'Morning brief');
  const value = (await measure(page, 'Weekly review')) / few;
  report({ name: 'opening the panel of a routine with 5,000 runs, against 10', value, unit: 'times', most: 1.3 });
});

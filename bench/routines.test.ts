import type { Page } from 'playwright-core';
import { it } from 'vitest';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { remind } from '../tests/support/todos.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true });
const ROUTINES = 500;
const MEETINGS = 20;
const FEW = 10;
const MANY = 200;

const now = () => Math.floor(Date.now() / 1000);

async function enable({ routine }: ZeluClient, from: number, to: number): Promise<void> {
  for (let each = from; each < to; each++) {
    const templateId = each % 2 ? 'weekly-review' : 'morning-brief';
    await routine.enableRoutineTemplate({ templateId, enableRequestId: String(each) });
  }
}

it('holds up nobody while many routines are due', { timeout: 120_000 }, async () => {
  const client = await startSignedInClient(journey, journey.home.userData);
  const { routine, core } = client;
  await enable(client, 0, ROUTINES);
  for (let each = 0; each < MEETINGS; each++) {
    const words = ['who books the hall for the party', 'i will send the report by friday', 'we decided to take the train'];
    const utterances = words.map((said, place) => ({ words: said, startMs: place * 2000, endMs: place * 2000 + 1000 }));
    await journey.service.control('finished-session', { account: 1, title: `Meeting ${each}`, utterances });
  }
  const countRun = async () => {
    const { routines } = await routine.listRoutines({ policy: 0 });
    return routines.filter(({ lastRunAt }) => lastRunAt).length;
  };
  await journey.service.control('routine', { account: 1, next_at: now() });
  let longest = 0;
  for (let count = 1; count % 200 || (await countRun()) < ROUTINES; count++) {
    const start = performance.now();
    await core.getVersion({});
    longest = Math.max(longest, performance.now() - start);
  }
  report({ name: 'longest wait while 500 routines are due', value: longest, unit: 'ms', most: 100 });
});

/** Answers after how many milliseconds the page that has heard of a run shows it on the routine's card. */
function untilRedrawn(): Promise<number> {
  return new Promise((resolve) => {
    const stop = window.zelu?.events.onSidekick(async ({ kind }) => {
      if (kind?.$case !== 'outputReady') return;
      stop?.();
      const start = performance.now();
      while (!document.querySelector('[aria-label^="Morning brief, New update"]')) await new Promise(requestAnimationFrame);
      resolve(performance.now() - start);
    });
  });
}

it('redraws a card among many as soon as among a few', { timeout: 180_000 }, async () => {
  await storeSession(journey.service, journey.home);
  const client = await startSignedInClient(journey, `${journey.home.userData}-phone`);
  await enable(client, 0, FEW);
  const page: Page = await journey.start().page();
  await page.getByRole('button', { name: 'Routines' }).click();
  await remind(page, 'Call the bank');
  const card = page.getByRole('button', { name: /^Morning brief, New update/ });
  const measure = async () => {
    const times: number[] = [];
    for (let each = 0; each < 9; each++) {
      const redrawn = page.evaluate(untilRedrawn);
      await journey.service.control('routine', { account: 1, id: '2', next_at: now() });
      times.push(await redrawn);
      const { routines } = await client.routine.listRoutines({ policy: 0 });
      await client.chat.markChatSessionRead({ chatId: String(routines[1]?.chatId), unread: false });
      await card.waitFor({ state: 'detached' });
      // After a read, the page waits two seconds before the next one.
      await page.waitForTimeout(2500);
    }
    return median(times);
  };
  await page.waitForTimeout(2000);
  const few = await measure();
  await enable(client, FEW, MANY);
  await page.waitForTimeout(3000);
  const value = (await measure()) / few;
  report({ name: 'from a finished run to its redrawn card with 200 routines, against 10', value, unit: 'times', most: 1.3 });
});

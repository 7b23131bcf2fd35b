import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { prepareJourneys } from '../tests/support/journey.ts';
import { LiveData } from '../tests/support/live-data.ts';
import { until } from '../tests/support/wait.ts';
import { report } from './support.ts';

const QUERIES = 200;
const EVENTS = 1000;

const journey = prepareJourneys({ withService: true, isContinued: true });
let live: LiveData;

beforeAll(async () => {
  live = await LiveData.start(journey);
});

async function openFull(): Promise<Page> {
  const page = await live.open(`?queries=${QUERIES}`);
  await page
    .locator('i[data-count]')
    .nth(QUERIES - 1)
    .waitFor({ state: 'attached' });
  return page;
}

/** Counts the reads of each query from now on, and answers the most that one has had. */
function watchReads(page: Page): () => number {
  const reads = new Map<string, number>();
  page.on('request', (request) => {
    const query = `${request.url()} ${request.postData()}`;
    if (request.method() === 'POST') reads.set(query, (reads.get(query) ?? 0) + 1);
  });
  return () => Math.max(0, ...reads.values());
}

it('brings a burst of events to two full windows', async () => {
  const pages = [await openFull(), await openFull()];
  await pages[0]?.waitForTimeout(3000);
  await Promise.all(
    pages.map((page) =>
      page.evaluate((events) => {
        let count = 0;
        window.zelu?.events.onTodo(() => {
          if (++count === events) Object.assign(window, { lastEventAt: Date.now() });
        });
      }, EVENTS),
    ),
  );
  const reads = pages.map(watchReads);
  const start = Date.now();
  await journey.service.control('todo-burst', { account: live.auth.getState().userinfo?.id, count: EVENTS });
  const ends = pages.map((page) =>
    until(() => page.evaluate(() => (window as unknown as { lastEventAt?: number }).lastEventAt), 'the last event'),
  );
  const last = Math.max(...(await Promise.all(ends)));
  report({ name: '1,000 events from the service to the last listener in two full windows', value: last - start, unit: 'ms', most: 1000 });
  await pages[0]?.waitForTimeout(4000);
  report({ name: 'reads of a query because of 1,000 events', value: Math.max(...reads.map((most) => most())), unit: '', most: 2 });
});

it('asks a stopped service with patience', async () => {
  await journey.service.stop();
  // A new window has nothing to show, so it tries again for each query.
  const page = await live.open(`?queries=${QUERIES}`);
  await page.waitForTimeout(10_000);
  const reads = watchReads(page);
  await page.waitForTimeout(4900);
  report({ name: 'reads of a query in 5 s while the service is gone', value: reads(), unit: '', most: 1 });
  await journey.restartService();
});

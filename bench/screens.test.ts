import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { prepareJourneys } from '../tests/support/journey.ts';
import { Kit } from '../tests/support/kit.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ isContinued: true });
let kit: Kit;

beforeAll(async () => {
  kit = await Kit.open(journey);
});

/** Presses a button of the screen stack and answers the milliseconds until the page has been laid out anew. */
const press = (page: Page, name: 'Push' | 'Pop') =>
  page.evaluate(async (text) => {
    const start = performance.now();
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text)?.click();
    await new Promise((resolve) => queueMicrotask(() => resolve(document.body.offsetHeight)));
    const time = performance.now() - start;
    // The next press finds the stack at rest.
    while (document.querySelector('[data-screen-key][data-role="leave"]')) await new Promise((resolve) => setTimeout(resolve, 10));
    return time;
  }, name);

it('keeps no memory of screens that are gone', async () => {
  const session = await kit.page.context().newCDPSession(kit.page);
  const memoryAfter = async (rounds: number) => {
    for (let each = 0; each < rounds; each++) {
      await press(kit.page, 'Push');
      await press(kit.page, 'Pop');
    }
    await session.send('HeapProfiler.collectGarbage');
    const { usedSize, embedderHeapUsedSize = 0 } = (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
    return (usedSize ?? 0) + embedderHeapUsedSize;
  };
  const early = await memoryAfter(20);
  report({ name: 'memory after 100 screens, against after 20', value: (await memoryAfter(80)) / early, unit: 'times', most: 1.2 });
});

it('pushes as fast above many hidden screens as above few', async () => {
  const depth = () => kit.page.locator('[data-screen-key]').count();
  const pushAbove = async (hidden: number) => {
    while ((await depth()) < hidden + 1) await press(kit.page, 'Push');
    while ((await depth()) > hidden + 1) await press(kit.page, 'Pop');
    const times: number[] = [];
    for (let each = 0; each < 8; each++) {
      times.push(await press(kit.page, 'Push'));
      await press(kit.page, 'Pop');
    }
    return median(times);
  };
  const few: number[] = [];
  const ratios: number[] = [];
  for (let round = 0; round < 3; round++) {
    const time = await pushAbove(2);
    few.push(time);
    ratios.push((await pushAbove(20)) / time);
  }
  report({ name: 'push above 2 hidden screens', value: median(few), unit: 'ms' });
  report({ name: 'the same above 20', value: median(ratios), unit: 'times', most: 1.3 });
});

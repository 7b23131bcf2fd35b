import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { longestTask, median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.locator('[data-chat-session-id="1000"]').waitFor({ state: 'attached' });
});

it('draws one changed chat of a thousand', async () => {
  const tasks: number[] = [];
  for (let round = 0; round < 7; round++) tasks.push(await longestTask(page, '[data-change-chat]'));
  report({ name: 'one of 1,000 chats in the sidebar changes, longest task', value: median(tasks), unit: 'ms', most: 50 });
});

it('draws no page while the sidebar is resized', async () => {
  const drawn = () => page.locator('[data-drawn]').getAttribute('data-drawn');
  const before = await drawn();
  const { x, y } = (await page.getByRole('separator', { name: 'Resize sidebar' }).boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 4, y + 300);
  await page.mouse.down();
  let count = 0;
  let last = before;
  for (let step = 1; step <= 20; step++) {
    await page.mouse.move(x + 4 + step, y + 300);
    const now = await drawn();
    if (now !== last) count++;
    last = now;
  }
  await page.mouse.up();
  report({ name: 'drawings of the page while the sidebar is dragged', value: count, unit: 'times', most: 0 });
});

import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { sleep } from '../common/time.ts';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeManyChats } from '../tests/support/stored-chats.ts';
import { longestTaskWhile, median, report, usedMemory } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true, page: 'workspace' });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeManyChats(journey, 1000);
  page = await journey.start().page();
  const chats = page.locator('[data-chat-session-id]');
  await chats.first().waitFor();
  for (let shown = 0; shown < 1000; shown = await chats.count()) await chats.last().scrollIntoViewIfNeeded();
});

it('draws one changed chat of a thousand', async () => {
  const client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  const tasks: number[] = [];
  for (let round = 0; round < 7; round++) {
    const change = async () => {
      await client.chat.markChatSessionRead({ chatId: '5', unread: round % 2 === 0 });
      await sleep(500);
    };
    tasks.push(await longestTaskWhile(page, change));
  }
  report({ name: 'one of 1,000 chats in the sidebar changes, longest task', value: median(tasks), unit: 'ms', most: 50 });
});

/** Drags a separator by 20 pixels, one after the other, and counts how often the page beside it was drawn. */
async function countDrawings(separator: string): Promise<number> {
  const drawn = () => page.locator('[data-role=enter] [data-drawn]').getAttribute('data-drawn');
  const { x, y } = (await page.getByRole('separator', { name: separator }).boundingBox()) ?? { x: 0, y: 0 };
  let last = await drawn();
  let count = 0;
  await page.mouse.move(x + 4, y + 300);
  await page.mouse.down();
  for (let step = 1; step <= 20; step++) {
    await page.mouse.move(x + 4 + step, y + 300);
    const now = await drawn();
    if (now !== last) count++;
    last = now;
  }
  await page.mouse.up();
  return count;
}

it('draws no page while a separator is dragged', async () => {
  const besideSidebar = await countDrawings('Resize sidebar');
  await page.keyboard.press('Control+n');
  await page.getByRole('button', { name: 'Details', exact: true }).click();
  await page.locator('[role=separator][data-state=visible]').waitFor();
  const besidePanel = await countDrawings('Resize details');
  report({ name: 'drawings of the page while a separator is dragged', value: besideSidebar + besidePanel, unit: 'times', most: 0 });
});

/** Opens a page and leaves it again, in four navigations. */
async function wander(): Promise<void> {
  for (const name of ['Task 7', 'Memory', 'For you', 'For you']) await page.getByRole('button', { name, exact: true }).click();
}

it('holds no memory for pages that were left', async () => {
  await page.keyboard.press('Control+1');
  const memoryAfter = async (navigations: number) => {
    for (let each = 0; each < navigations; each += 4) await wander();
    return usedMemory(page);
  };
  const early = await memoryAfter(20);
  report({
    name: 'memory of the workspace after 100 navigations, against after 20',
    value: (await memoryAfter(80)) / early,
    unit: 'times',
    most: 1.2,
  });
});

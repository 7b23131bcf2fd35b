import { beforeAll, it } from 'vitest';
import { prepareJourneys } from '../tests/support/journey.ts';
import { Kit } from '../tests/support/kit.ts';
import { longestTaskWhile, median, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ isContinued: true });
let kit: Kit;

beforeAll(async () => {
  kit = await Kit.open(journey);
});

it('draws while the highlighter loads', async () => {
  const { page } = kit;
  const value = await longestTaskWhile(page, async () => {
    await page.locator('[data-show="Code"]').click();
    await page.locator('[data-answer="Code"] code [style*="--shiki-dark"]').first().waitFor();
  });
  report({ name: 'longest task while the highlighter loads', value, unit: 'ms', most: 200 });
});

/** Waits in the page itself: a search for elements from outside would be among the tasks. */
async function letArrive(): Promise<void> {
  document.querySelector<HTMLElement>('[data-stream="20 KB"]')?.click();
  const isStreaming = () => document.querySelector('[data-answer="20 KB"] > [data-streaming]') !== null;
  for (const expected of [true, false]) while (isStreaming() !== expected) await new Promise((resolve) => setTimeout(resolve, 50));
}

it('draws a long answer as it arrives', async () => {
  const longest: number[] = [];
  for (let round = 0; round < 3; round++) longest.push(await longestTaskWhile(kit.page, () => kit.page.evaluate(letArrive)));
  report({
    name: 'longest task while 20 KB of an answer arrive',
    value: median(longest),
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(kit.page),
  });
});

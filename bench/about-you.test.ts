import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

/** What it costs to read and to edit much that is known about the user. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

const facts = (count: number) => Array.from({ length: count }, (_, index) => `- I keep bicycle ${index + 1} in Porto.`).join('\n');
const store = (count: number) => journey.service.control('about-you', { account: 1, text: `# Ada\n\n## Notes\n\n${facts(count)}\n` });
const button = (name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true });

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await store(1000);
  page = await journey.start().page();
  await button('Memory').waitFor();
  await openLink(page, 'zelu://memory/about-you');
});

it('types without holding up the page', async () => {
  await button('Edit').click();
  await page.locator('[data-markdown-editor]').getByText('I keep bicycle 500 in Porto.').click();
  // The editor has just opened.
  await page.waitForTimeout(1000);
  const value = await longestTaskWhile(page, () => page.keyboard.type(' It may well be red or blue. '.repeat(3), { delay: 60 }), 'tdur');
  report({
    name: 'typing in a document of 1,000 facts, longest task',
    value,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
  await button('Save').click();
  await button('Edit').waitFor();
});

/** Presses "View all", and waits for the last fact. Runs in the page. */
async function viewAll(): Promise<void> {
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'View all')?.click();
  while (document.querySelectorAll('[data-document-section] li').length < 2000) await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve, 500));
}

it('shows all facts without a pause', async () => {
  await store(2000);
  await page.reload();
  await button('Memory').waitFor();
  await openLink(page, 'zelu://memory/about-you');
  await button('View all').waitFor();
  await page.waitForTimeout(1000);
  const value = await longestTaskWhile(page, () => page.evaluate(viewAll), 'tdur');
  report({
    name: '"View all" with 2,000 facts about the user, longest task',
    value,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
});

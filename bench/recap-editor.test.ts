import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { startButton } from '../tests/support/listening-page.ts';
import { MEETING, storeSessionOf } from '../tests/support/meeting.ts';
import { rewriteRecap } from '../tests/support/written-recap.ts';
import { longestTaskWhile, report, usedMemory } from './support.ts';

/** What it costs to write in a recap of 10 KB. */

const SECTION = `## What was said

${'- Four in ten leave at the step that asks for a team name, **before** they have seen [anything](https://a.example) useful\n'.repeat(4)}
The date is open.`;

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  const device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
  const { chatId } = await storeSessionOf(journey.service, MEETING);
  await rewriteRecap(device, chatId, { body: Array.from({ length: 20 }, () => SECTION).join('\n\n') });
  page = await journey.start().page();
  await startButton(page).waitFor();
  await openLink(page, `zelu://listening/recap?listening_chat_id=${chatId}`);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const text = () => page.getByRole('textbox', { name: 'Edit text' });

it('types without holding up the page', async () => {
  await button('Edit').click();
  await text().getByText('The date is open.').nth(9).click();
  // The editor has just opened.
  await page.waitForTimeout(1000);
  const value = await longestTaskWhile(page, () => page.keyboard.type('It may well be Friday or Monday. '.repeat(3), { delay: 60 }));
  report({ name: 'typing in a recap of 10 KB, longest task', value, unit: 'ms', most: 50 });
  await button('Cancel').click();
  await button('Discard changes').click();
  await button('Edit').waitFor();
});

it('keeps no memory of editors that were closed', async () => {
  const memoryAfter = async (rounds: number) => {
    for (let each = 0; each < rounds; each++) {
      await button('Edit').click();
      await text().waitFor();
      await button('Cancel').click();
      await page.locator('[data-markdown-editor]').waitFor({ state: 'detached' });
    }
    return usedMemory(page);
  };
  const early = await memoryAfter(5);
  report({
    name: 'memory after opening a recap for editing 30 times, against after 5',
    value: (await memoryAfter(25)) / early,
    unit: 'times',
    most: 1.2,
  });
});

import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, report, timeOfFixedWork, usedMemory } from './support.ts';

/** What it costs to have a thousand files in sight, and to look into many of them. */

const FILES = 1000;
const CHANGES = 100;

const journey = prepareJourneys({ withService: true, isContinued: true });
/** Of the same user, who changes files there. */
let device: ZeluClient;
let page: Page;
const ids: string[] = [];

const inTurns = async (count: number, run: (index: number) => Promise<unknown>) => {
  for (let start = 0; start < count; start += 20) await Promise.all(Array.from({ length: 20 }, (_, index) => run(start + index)));
};

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
  await inTurns(FILES, async (index) => {
    const file = { fileName: `Report ${index}.md`, resName: `Report ${index}.md`, resType: 'md' };
    const content = Buffer.from(`# Report ${index}\n\nThe ferry leaves at seven.`);
    const { resourceId } = await device.resource.uploadResource({ ...file, content, resFrom: 'uploads', resFromId: '0', resTag: '' });
    ids.push(resourceId);
  });
  page = await journey.start().page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  await openLink(page, 'zelu://memory/files');
}, 120_000);

const rows = () => page.locator('section[data-route-id="memory.file"] [data-appearance=directory]:visible');

it('keeps no memory of files that were closed', async () => {
  const memoryAfter = async (count: number) => {
    for (let each = 0; each < count; each++) {
      await rows().nth(each).click();
      await page.getByText('The ferry leaves at seven.', { exact: true }).waitFor();
      await page.getByRole('button', { name: 'Back', exact: true }).click();
      await rows().first().waitFor();
    }
    return usedMemory(page);
  };
  const early = await memoryAfter(10);
  const value = (await memoryAfter(40)) / early;
  report({ name: 'memory after opening 50 files, against after 10', value, unit: 'times', most: 1.2 });
});

it('follows many changes at once with a thousand files in sight', async () => {
  for (let count = 50; count < FILES; count += 50) {
    await page.getByRole('button', { name: 'Load more' }).click();
    await rows().nth(count).waitFor();
  }
  const countReads = async () =>
    (await journey.service.control<Readonly<Record<string, number>>>('native-calls'))['Memory.fetchMemoryFiles'] ?? 0;
  const change = async (index: number) => {
    const resourceId = ids[index * 7] as string;
    await device.resource.startResourceEdit({ resourceId, ownerChatId: '' });
    await device.resource.updateResourceContent({ resourceId, content: 'The ferry leaves at eight.' });
    await device.resource.commitResourceEdit({ resourceId });
  };
  const fixedWork = await timeOfFixedWork(page);
  const burst = async () => {
    await inTurns(CHANGES, change);
    // Until the page has read what it has planned to.
    await page.waitForTimeout(3000);
  };
  const before = await countReads();
  const value = await longestTaskWhile(page, burst, 'tdur');
  report({ name: `${CHANGES} changes with ${FILES} files in sight, longest task`, value, unit: 'ms', most: 50, fixedWork });
  report({ name: `readings of the list for ${CHANGES} changes`, value: (await countReads()) - before, unit: '', most: 2 });
});

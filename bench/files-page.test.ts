import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import type { ZeluClient } from '../main/native/client.ts';
import { ServiceContext } from '../service/context.ts';
import { startSignedInClient, storeSession, waitForUser } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, report, timeOfFixedWork, usedMemory } from './support.ts';

const FILES = 1000;
const CHANGES = 100;

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let client: ZeluClient;
let ids: string[];

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await journey.service.kill();
  const context = new ServiceContext({ directory: journey.home.serviceData, secret: journey.service.secret, origin: '' });
  const fields = { type: 'md', source: 'uploads', source_id: '0', tag: '' };
  ids = [];
  for (let each = 0; each < FILES; each++) {
    const content = Buffer.from(`# Report ${each}\n\nThe ferry leaves at seven.`);
    ids.push(await context.files.add(1, { ...fields, name: `Report ${each}.md`, content }));
  }
  context.close();
  await journey.restartService();
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  page = await journey.start().page();
  await waitForUser(page);
  await openLink(page, 'zelu://memory/files');
  await rows().first().waitFor();
}, 120_000);

const rows = () => page.locator('section[data-route-id="memory.file"] [data-appearance=directory]:visible');

const readsOfList = async () => {
  const calls = await journey.service.control<Record<string, number>>('native-calls');
  return calls['Memory.fetchMemoryFiles'] ?? 0;
};

it('keeps no file that was closed', async () => {
  const openFiles = async (from: number, to: number) => {
    for (let each = from; each < to; each++) {
      await rows()
        .nth(each % 40)
        .click();
      await page.locator('p:visible', { hasText: 'The ferry leaves at seven.' }).waitFor();
      await page.getByRole('button', { name: 'Back', exact: true }).click();
      await rows().first().waitFor();
    }
    return usedMemory(page);
  };
  const few = await openFiles(0, 10);
  report({ name: 'memory after opening 50 files, against after 10', value: (await openFiles(10, 50)) / few, unit: 'times', most: 1.2 });
});

it('takes in a burst of changes while all files are shown', async () => {
  const more = page.getByRole('button', { name: 'Load more' });
  while ((await rows().count()) < FILES) await more.click();
  const changed = ids.slice(-CHANGES);
  for (const resourceId of changed) await client.resource.updateResourceContent({ resourceId, content: 'The ferry leaves at eight.' });
  await page.waitForTimeout(5000);
  const before = await readsOfList();
  const value = await longestTaskWhile(
    page,
    async () => {
      await Promise.all(changed.map((resourceId) => client.resource.commitResourceEdit({ resourceId })));
      await page.waitForTimeout(5000);
    },
    'tdur',
  );
  report({ name: `reads of the list of files because of ${CHANGES} changes`, value: (await readsOfList()) - before, unit: '', most: 2 });
  report({
    name: `${CHANGES} changes while 1,000 files are shown, longest task`,
    value,
    unit: 'ms',
    most: 50,
    fixedWork: await timeOfFixedWork(page),
  });
});

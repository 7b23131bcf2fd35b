import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient, waitForUser } from '../tests/support/account.ts';
import { openTwoWindows } from '../tests/support/chat-windows.ts';
import { workbook } from '../tests/support/documents.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, median, report, scrollThrough, timeOfFixedWork, usedMemory } from './support.ts';

/** What it costs a page to show large files. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let client: ZeluClient;
let page: Page;

beforeAll(async () => {
  // Another device stores the files, so that they leave no traces in the memory of this one.
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  [page] = await openTwoWindows(journey);
  await waitForUser(page);
});

async function store(name: string, content: Uint8Array): Promise<string> {
  const [, resType = ''] = name.split('.');
  const upload = { content, fileName: name, resName: name, resType, resFrom: 'uploads', resFromId: '0', resTag: '' };
  return (await client.resource.uploadResource(upload)).resourceId;
}

/** Resolves in the page itself when the shown page has such an element: a search from outside would be among the tasks. */
const see = (selector: string) =>
  page.evaluate(async (selector) => {
    const isSeen = () => [...document.querySelectorAll(selector)].some((element) => element.checkVisibility());
    while (!isSeen()) await new Promise((resolve) => setTimeout(resolve, 50));
  }, selector);

async function open(resourceId: string, shown: string): Promise<void> {
  await openLink(page, `zelu://resource?id=${resourceId}`);
  await see(shown);
}

const fill = (line: string, size: number) => new Uint8Array(Buffer.alloc(size, line));

it('opens a large workbook', async () => {
  const tasks: number[] = [];
  for (let round = 0; round < 3; round++) {
    const rows = Array.from({ length: 100_000 }, (_, row) => [`Item ${row}`, row, row * 1.5, 'Lisbon', 'open', round]);
    const file = await store(`Items ${round}.xlsx`, workbook('', { Items: rows }).buffer);
    // Its last row is the last to be drawn.
    tasks.push(await longestTaskWhile(page, () => open(file, 'tbody:last-child > tr:last-child:nth-child(n + 2)'), 'tdur'));
  }
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'opening a workbook of 100,000 rows, longest task', value: median(tasks), unit: 'ms', most: 50, fixedWork });
});

it('scrolls through a long text', async () => {
  const file = await store(
    'Long.txt',
    fill('A line of a text that nobody has to read, and that needs more room than a line has.\n', 500_000),
  );
  await open(file, '[data-file-preview-document]');
  const scroll = () => page.evaluate(scrollThrough, '[data-file-preview-document]');
  const tasks: number[] = [];
  for (let round = 0; round < 3; round++) tasks.push(await longestTaskWhile(page, scroll, 'tdur'));
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'scrolling through a text of 500 KB, longest task', value: median(tasks), unit: 'ms', most: 50, fixedWork });
});

it('keeps no memory of files that were shown', async () => {
  let count = 0;
  const openNext = async (files: number) => {
    for (let each = 0; each < files; each++, count++) {
      const file = await store(`File ${count}.csv`, fill(`${count},one,two,three\n`, 5e6));
      await open(file, 'td');
    }
    return usedMemory(page);
  };
  const early = await openNext(5);
  const late = await openNext(25);
  report({ name: 'memory after 30 files of 5 MB, against after 5', value: late / early, unit: 'times', most: 1.2 });
});

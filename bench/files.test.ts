import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, it } from 'vitest';
import { RESOURCE_UPLOAD_MAX_BYTES } from '../common/services/resource/resource.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { LiveData } from '../tests/support/live-data.ts';
import { longestTaskWhile, report, usedMemory } from './support.ts';

const ROWS = 500;

const journey = prepareJourneys({ withService: true, isContinued: true });
let live: LiveData;

beforeAll(async () => {
  live = await LiveData.start(journey);
});

async function openWith(files: readonly { name: string; mimeType: string; buffer: Buffer }[]): Promise<Page> {
  const page = await live.open();
  await page.getByText('Signed in').waitFor();
  await page.getByLabel('Add files').setInputFiles([...files]);
  await page.locator(`section[data-count="${files.length}"]`).waitFor();
  return page;
}

const scrollAll = async () => {
  const scroller = document.querySelector('main') as HTMLElement;
  const height = scroller.scrollHeight;
  for (let top = 0; top < height; top += 400) {
    scroller.scrollTop = top;
    await new Promise(requestAnimationFrame);
  }
};

it('scrolls through many pictures, and keeps none of them', async () => {
  const create = { width: 640, height: 480, channels: 3, background: 'teal' } as const;
  const buffer = await sharp({ create }).jpeg().toBuffer();
  const photos = Array.from({ length: ROWS / 2 }, (_, index) => ({ name: `${index}.jpg`, mimeType: 'image/jpeg', buffer }));
  const page = await openWith(photos);
  // Pictures are released a minute after the last look, which takes no time here.
  await page.evaluate(() => {
    const { setTimeout } = window;
    Object.assign(window, {
      setTimeout: (run: TimerHandler, delay = 0, ...values: unknown[]) => setTimeout(run, delay === 60_000 ? 100 : delay, ...values),
    });
  });
  const pictures = page.locator('[data-memory-row] [data-shape]:not([data-measuring])');
  const press = (name: string) => page.getByRole('button', { name }).click();
  const memoryAfter = async (rounds: number) => {
    for (let each = 0; each < rounds; each++) {
      await press('Show files');
      await pictures.nth(ROWS - 1).waitFor();
      await press('Hide files');
      await page.waitForTimeout(300);
    }
    return usedMemory(page);
  };
  const once = await memoryAfter(1);
  report({ name: 'memory after ten lists of 500 pictures, against one', value: (await memoryAfter(9)) / once, unit: 'times', most: 1.2 });

  await press('Show files');
  await pictures.nth(ROWS - 1).waitFor();
  const tasks: number[] = [];
  // A busy moment of the machine is in one of the rounds only.
  for (let round = 0; round < 3; round++) tasks.push(await longestTaskWhile(page, () => page.evaluate(scrollAll)));
  report({ name: 'scrolling through 500 rows with pictures, longest task', value: Math.min(...tasks), unit: 'ms', most: 50 });
});

it('goes on telling events while a large file is stored', async () => {
  const [page, other] = [await live.open(), await live.open()];
  for (const each of [page, other]) await each.getByText('Signed in').waitFor();
  const account = live.auth.getState().userinfo?.id;
  await other.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { times });
    window.zelu?.events.onTodo(() => times.push(performance.now()));
  });
  let isStored = false;
  const uploaded = page
    .evaluate(async (size) => {
      const answer = await window.zelu?.resource.upload({
        content: new Uint8Array(size).fill(7),
        fileName: 'large.bin',
        resType: 'other',
        resFrom: 'uploads',
        resFromId: '0',
      });
      return answer?.ok;
    }, RESOURCE_UPLOAD_MAX_BYTES)
    .finally(() => {
      isStored = true;
    });
  while (!isStored) {
    await journey.service.control('todo-burst', { account, count: 1 });
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  if (!(await uploaded)) throw new Error('The file was not stored');
  const gap = await other.evaluate(() => {
    const { times } = window as unknown as { times: number[] };
    return Math.max(...times.slice(1).map((time, index) => time - (times[index] ?? 0)));
  });
  report({ name: 'longest gap between events while 50 MiB are stored', value: gap, unit: 'ms', most: 100 });
});

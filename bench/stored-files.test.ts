import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { RESOURCE_UPLOAD_MAX_BYTES } from '../common/services/resource/resource.ts';
import type { ZeluClient } from '../main/native/client.ts';
import { startSignedInClient } from '../tests/support/account.ts';
import { openTwoWindows } from '../tests/support/chat-windows.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { shellWindow } from '../tests/support/shell-window.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let client: ZeluClient;
let page: Page;
let other: Page;

beforeAll(async () => {
  mkdirSync(join(journey.home.directory, 'Downloads'));
  process.env.HOME = journey.home.directory;
  // Another device stores the files, so that they leave no traces in the memory of this one.
  client = await startSignedInClient(journey, `${journey.home.userData}-other`);
  [page, other] = await openTwoWindows(journey);
  for (const each of [page, other]) await each.getByRole('button', { name: 'Account menu' }).waitFor();
});

async function store(name: string, content: Uint8Array): Promise<string> {
  const [, resType = ''] = name.split('.');
  const upload = { content, fileName: name, resName: name, resType, resFrom: 'uploads', resFromId: '0', resTag: '' };
  return (await client.resource.uploadResource(upload)).resourceId;
}

/** Chooses where to save a file, and answers how to wait for it. */
async function save(method: 'download' | 'exportPdf', resourceId: string): Promise<() => Promise<void>> {
  const saved = page.evaluate(([method, resourceId]) => window.zelu?.resource[method]({ resourceId }), [method, resourceId] as const);
  const dialog = await shellWindow(page, 'the save dialog');
  await dialog
    .getByRole('button', { name: 'Save' })
    .click()
    .catch(() => {});
  return async () => {
    const answer = await saved;
    if (!answer?.ok) throw new Error(answer?.message);
    // The next one would have to ask whether to replace it.
    rmSync(answer.path);
  };
}

it('saves a large file in the memory that a small one takes', async () => {
  const [small, large] = [await store('small.bin', new Uint8Array(5e6)), await store('large.bin', new Uint8Array(5e7))];
  const main = journey.application.processOf('main.js');
  const mostMemoryWhile = async (run: () => Promise<void>) => {
    // Forgets what it took before.
    writeFileSync(`/proc/${main}/clear_refs`, '5');
    await run();
    return Number(/VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${main}/status`, 'utf8'))?.[1]);
  };
  const download = async (resourceId: string) => (await save('download', resourceId))();
  await download(small);
  const one = await mostMemoryWhile(() => download(small));
  const ten = await mostMemoryWhile(() => download(large));
  report({ name: 'memory of the main process while 50 MB are saved, against 5 MB', value: ten / one, unit: 'times', most: 1.3 });
});

/** The slowest request of a page while something else goes on. */
async function slowestRequestWhile(run: () => Promise<unknown>): Promise<number> {
  await other.evaluate(() => {
    const state = { isAsking: true, slowest: 0 };
    Object.assign(window, { state });
    const ask = async () => {
      while (state.isAsking) {
        const begun = performance.now();
        await window.zelu?.preferences.get();
        state.slowest = Math.max(state.slowest, performance.now() - begun);
      }
    };
    void ask();
  });
  await run();
  return other.evaluate(() => {
    const { state } = window as unknown as { state: { isAsking: boolean; slowest: number } };
    state.isAsking = false;
    return state.slowest;
  });
}

/** Other programs hold a request up as well, but not in every round. */
async function leastOfThree(measure: () => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let round = 0; round < 3; round++) values.push(await measure());
  return Math.min(...values);
}

it('answers other pages while a large file is read, or printed', async () => {
  const large = await store('large.bin', new Uint8Array(RESOURCE_UPLOAD_MAX_BYTES));
  const read = () => page.evaluate(async (resourceId) => (await window.zelu?.resource.readBytes({ resourceId }))?.ok, large);
  const reading = await leastOfThree(() => slowestRequestWhile(read));
  report({ name: 'slowest request of a page while another reads 50 MiB', value: reading, unit: 'ms', most: 100 });

  const paragraph = '## The harbour\n\nThe *ferry* leaves at [seven](https://example.com), and **nobody** waits.\n\n- one\n- two\n\n';
  const long = await store('Long.md', Buffer.from(paragraph.repeat(2 ** 20 / paragraph.length)));
  const printing = await leastOfThree(async () => slowestRequestWhile(await save('exportPdf', long)));
  report({ name: 'slowest request of a page while 1 MiB of Markdown is printed', value: printing, unit: 'ms', most: 100 });
});

it('opens a long history as fast as a short one', async () => {
  const withVersions = async (count: number) => {
    const resourceId = await store('Notes.md', Buffer.from('one'));
    for (let version = 2; version <= count; version++) {
      await client.resource.updateResourceContent({ resourceId, content: `version ${version}` });
      await client.resource.commitResourceEdit({ resourceId });
    }
    return resourceId;
  };
  const [short, long] = [await withVersions(10), await withVersions(1000)];
  const timeOf = (resourceId: string) =>
    page.evaluate(async (resourceId) => {
      const begun = performance.now();
      await window.zelu?.resource.versions({ resourceId, limit: 20 });
      return performance.now() - begun;
    }, resourceId);
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < 50; round++) {
    times[0].push(await timeOf(short));
    times[1].push(await timeOf(long));
  }
  report({
    name: 'opening the history of 1,000 versions, against 10',
    value: median(times[1]) / median(times[0]),
    unit: 'times',
    most: 1.3,
  });
});

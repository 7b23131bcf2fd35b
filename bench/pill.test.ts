import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { beforeEach, it } from 'vitest';
import { QUICK_CAPTURE_MAX_SELECTION, QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../common/quick-capture.ts';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { visibleWindows } from '../tests/support/mouse.ts';
import { OtherProgram } from '../tests/support/other-program.ts';
import { pillPage, pillShows, prefer, startIsOver } from '../tests/support/pill.ts';
import { shellWindow } from '../tests/support/shell-window.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { until } from '../tests/support/wait.ts';
import { median, processTree, report, ticksOf, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });
prepareSound();

beforeEach(async () => {
  prefer(journey.home, { floatingWindowEnabled: true });
  await storeSession(journey.service, journey.home);
});

const workElsewhere = async () => {
  const other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
  return other;
};

/** Whoever drives the pages from outside keeps them awake, so this looks only at the screen. */
const windows = (count: number) => until(() => visibleWindows(journey.desktop) === count, `${count} windows`);

/** The processor time of a quiet minute. What has happened before it has its own measurements. */
async function ticksInAMinute(roots: readonly (number | undefined)[], settlingMs = 10_000): Promise<number> {
  const ticks = () => ticksOf(roots.flatMap((root) => processTree(root as number)));
  await sleep(settlingMs);
  const before = ticks();
  await sleep(60_000);
  return ticks() - before;
}

it('lets the computer rest while nobody uses Zelu', async () => {
  const { launcher } = journey.start();
  await windows(1);
  // Soon after it has appeared, the window asks for the focus once more.
  await sleep(5000);
  await workElsewhere();
  await windows(2);
  // Node and Chromium tidy up after their start.
  const ticks = await ticksInAMinute([launcher.pid, journey.service.pid], 45_000);
  const name = 'a signed-in Zelu that nobody uses, all processes together';
  const fixedWork = await timeOfFixedWork(await journey.application.page());
  report({ name, value: ticks / 60, unit: '% of a core', most: 1, fixedWork });
});

it('hides the pill at next to no cost', async () => {
  const { launcher } = journey.start();
  await windows(1);
  const without = await ticksInAMinute([launcher.pid]);
  const other = await workElsewhere();
  await windows(2);
  other.close();
  await windows(1);
  report({
    name: 'a quiet minute with the pill hidden, against without',
    value: (await ticksInAMinute([launcher.pid])) / without,
    unit: 'times',
    most: 1.1,
  });
});

async function start(): Promise<{ main: Page; pill: Page; other: OtherProgram }> {
  const main = await journey.start().page();
  await main.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await startIsOver(main);
  const other = await workElsewhere();
  const pill = await pillPage(journey);
  await pillShows(pill);
  return { main, pill, other };
}

it('shows the pill soon', async () => {
  const { main, pill, other } = await start();
  const times: number[] = [];
  for (let round = 0; round < 9; round++) {
    await main.evaluate(() => window.zelu?.floatingWindow.focusMain());
    await pillShows(pill, false);
    await other.activate();
    const begun = performance.now();
    await pillShows(pill);
    times.push(performance.now() - begun);
  }
  report({ name: 'from the focus of another window to the pill', value: median(times), unit: 'ms', most: 600 });
});

it('goes on answering while large files are picked in the pill', async () => {
  const { main, pill } = await start();
  await pill.getByRole('button', { name: 'Start listening' }).click();
  await pill.getByRole('button', { name: 'Quick capture' }).hover();
  const names = Array.from({ length: QUICK_CAPTURE_MAX_SELECTION }, (_, index) => `Long ${index}.mp4`);
  for (const name of names) {
    const file = join(journey.home.directory, name);
    writeFileSync(file, 'ftypmp42');
    truncateSync(file, QUICK_CAPTURE_MAX_UPLOAD_BYTES);
  }
  await pill.getByRole('button', { name: 'Add files and photos' }).click();
  const dialog = await shellWindow(main, 'the file dialog');
  await dialog.getByRole('textbox').fill(`${journey.home.directory}/`);
  for (const name of names) await dialog.getByRole('button', { name }).click();
  const longest = main.evaluate(async () => {
    let longest = 0;
    Object.assign(window, { isPicking: true });
    while ((window as unknown as { isPicking: boolean }).isPicking) {
      const start = performance.now();
      await window.zelu?.listening.getState();
      longest = Math.max(longest, performance.now() - start);
    }
    return longest;
  });
  await dialog.getByRole('button', { name: `Open ${names.length} files` }).click();
  const captures = () =>
    main.evaluate(async () => {
      const { session } = (await window.zelu?.listening.getState()) ?? {};
      const answer = await window.zelu?.timeline.fetchCaptureList({ listeningId: String(session?.listening_id) });
      return answer?.ok ? answer.items.length : 0;
    });
  await until(async () => (await captures()) === names.length, 'the captures', 120_000);
  await main.evaluate(() => Object.assign(window, { isPicking: false }) && undefined);
  report({
    name: 'picking ten files of 50 MiB in the pill, longest round trip to the main process',
    value: await longest,
    unit: 'ms',
    most: 100,
    fixedWork: await timeOfFixedWork(main),
  });
});

import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import type { ScreenshotResult } from '../../../common/screenshot.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { clickAt, destroyActiveWindow, dragFrom, movePointer } from '../../support/mouse.ts';
import { OtherProgram } from '../../support/other-program.ts';
import { emulateFocus, onScreen, pillPage, pillShows, startWithPill } from '../../support/pill.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** The pill's window, in one application whose journeys build on each other. */

prepareSound();
const journey = prepareJourneys({ withService: true, isContinued: true });
let main: Page;
let pill: Page;
let other: OtherProgram;

beforeAll(async () => {
  main = await startWithPill(journey);
});

const phase = () => main.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
const startButton = () => pill.getByRole('button', { name: 'Start listening' });

it('comes when the user works in another program, and takes neither keys nor clicks from it', async () => {
  expect(await journey.application.pages()).toHaveLength(1);
  other = await OtherProgram.open(journey.desktop, { x: 900, y: 0, width: 540, height: 880 });
  journey.endsWith(() => other.close());
  pill = await pillPage(journey);
  await pillShows(pill);
  await startButton().waitFor();
  await other.hearsKey(journey.desktop);
  expect(await pill.evaluate(() => [screenX, screenY])).toEqual([1440 - 400 - 16, 96]);
  clickAt(journey.desktop, [1240, 400]);
  await until(() => other.clicks.length === 1, 'the click beside the pill');

  await main.evaluate(() => window.zelu?.floatingWindow.focusMain());
  await pillShows(pill, false);
  await other.activate();
  other.uncovered.length = 0;
  await pillShows(pill);
  await other.hearsKey(journey.desktop);
  // No more than its own shape has ever lain over the other program.
  expect(Math.max(0, ...other.uncovered)).toBeLessThan(100);
});

it('follows the mouse that drags it, without pressing anything', async () => {
  const from = await onScreen(startButton());
  await dragFrom(journey.desktop, from, [-300, 200]);
  await until(async () => {
    const [x = 0, y = 0] = await onScreen(startButton());
    // On a busy machine, the mouse is a step further before anybody knows where it was pressed.
    return Math.hypot(x - from[0] + 300, y - from[1] - 200) < 30;
  }, 'the new place');
  expect(await phase()).toBe('idle');
});

it('stands in front of a program that fills the screen', async () => {
  const showsClose = async () => (await pill.getByRole('button', { name: 'Close' }).getAttribute('data-shown')) !== null;
  movePointer(journey.desktop, [5, 5]);
  await other.setFullScreen(true);
  await until(async () => !(await showsClose()), 'the pill without focus and pointer');
  const [x, y] = await onScreen(startButton());
  let steps = 0;
  await until(() => {
    // The pointer stays over the pill, which hears of it a little later.
    movePointer(journey.desktop, [x + (steps++ % 2), y]);
    return showsClose();
  }, 'the pill below the pointer');
  await other.hearsKey(journey.desktop);
  await other.setFullScreen(false);
});

/** Begins to take a screenshot. */
async function openOverlay(): Promise<{ cover: Page; result: Promise<(ScreenshotResult & { ok: true })['png'] | number[]> }> {
  const result = main.evaluate(async () => {
    const answer = await window.zelu?.screenshot.captureInteractive();
    return answer?.ok ? [...answer.png] : [];
  });
  const cover = await until(
    async () =>
      (await journey.application.pages()) &&
      main
        .context()
        .pages()
        .find((page) => page.url().endsWith('/~blank')),
    'the overlay',
  );
  await cover.waitForFunction(() => innerWidth === 1440 && document.querySelector('canvas')?.width === 1440);
  return { cover, result };
}

it('is in no screenshot', async () => {
  const [x, y] = await onScreen(startButton());
  const { cover, result } = await openOverlay();
  expect(await pill.evaluate(() => window.zelu?.floatingWindow.getVisibility())).toBe(false);
  await cover.mouse.move(x - 60, y - 20);
  await cover.mouse.down();
  await cover.mouse.move(x + 20, y + 20, { steps: 4 });
  await cover.mouse.up();
  await cover.getByRole('button', { name: 'OK' }).click();
  const { dominant, channels } = await sharp(Buffer.from(await result)).stats();
  expect([dominant, channels.map(({ stdev }) => stdev)]).toEqual([{ r: 136, g: 168, b: 200 }, [0, 0, 0, 0]]);
  await other.activate();
  await pillShows(pill);
});

it('stays away when a screenshot of the main window is over, which has the keyboard again', async () => {
  await main.evaluate(() => window.zelu?.floatingWindow.focusMain());
  await pillShows(pill, false);
  await emulateFocus(main, false);
  const { cover, result } = await openOverlay();
  // By now, the user would count as somebody who works elsewhere.
  await sleep(1000);
  // The overlay may be gone before the key is released.
  await cover.keyboard.press('Escape').catch(() => {});
  expect(await result).toEqual([]);
  for (let look = 0; look < 10; look++) {
    expect(await pill.evaluate(() => window.zelu?.floatingWindow.getVisibility())).toBe(false);
    await sleep(100);
  }
  expect(await main.evaluate(() => document.hasFocus())).toBe(true);
  await emulateFocus(main, true);
  await other.activate();
  await pillShows(pill);
});

it('starts listening with one press, also when the main window is too busy to take it over', async () => {
  const devTools = await main.context().newCDPSession(main);
  let isBusy = true;
  const work = devTools.send('Runtime.evaluate', { expression: 'for (;;);' }).finally(() => (isBusy = false));
  const begun = Date.now();
  clickAt(journey.desktop, await onScreen(startButton()));
  const pillPhase = () => pill.evaluate(async () => (await window.zelu?.listening.getState())?.phase);
  await until(async () => (await pillPhase()) === 'recording', 'the listening');
  expect(Date.now() - begun).toBeGreaterThan(2000);
  expect(isBusy).toBe(true);
  await devTools.send('Runtime.terminateExecution');
  await work.catch(() => {});
  // Once the main window has time, nothing is left for it to start.
  expect(await phase()).toBe('recording');
  expect(journey.application.output.match(/starting listening from main/g)).toHaveLength(1);
});

it('comes again when another program has destroyed its window', async () => {
  clickAt(journey.desktop, await onScreen(pill.getByRole('button', { name: 'Show listening timeline' })));
  await until(() => pill.evaluate(() => document.hasFocus()), 'the focus of the pill');
  const gone = new Promise((resolve) => pill.once('close', resolve));
  destroyActiveWindow(journey.desktop);
  await gone;
  await main.evaluate(() => window.zelu?.floatingWindow.focusMain());
  await until(() => main.evaluate(() => document.hasFocus()), 'the main window');
  await other.activate();
  pill = await pillPage(journey);
  await pillShows(pill);
});

it('goes when the user signs out', async () => {
  const gone = new Promise((resolve) => pill.once('close', resolve));
  await main.evaluate(() => window.zelu?.auth.logout());
  await gone;
});

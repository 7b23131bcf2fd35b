import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay, startButton } from '../../support/listening-page.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** The icons of the routines that listen along. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
prepareSound();
let page: Page;
let client: ZeluClient;

const OWN = { 'open-questions': 'the budget', decisions: 'the new office', promises: 'the summer fair' };

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  client = await startSignedInClient(journey, join(journey.home.directory, 'other-device'));
  for (const [templateId, words] of Object.entries(OWN)) {
    const { routineId: id } = await client.routine.enableRoutineTemplate({ templateId, enableRequestId: templateId });
    await client.routine.updateRoutineGoal({ id, goal: `While I listen, note what is said about ${words}` });
  }
  page = await journey.start().page();
  await page.setViewportSize({ width: 1280, height: 800 });
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
});

const dock = () => listeningOverlay(page).getByRole('group', { name: 'Routines' });
const icon = (name: string) => dock().getByRole('button', { name });
const widthOf = async (locator: Locator) => (await locator.boundingBox())?.width ?? 0;
const label = (name: string) => dock().getByText(name, { exact: true });
/** Of all icons from the first to the last, the middles. */
const places = () =>
  dock()
    .getByRole('button')
    .evaluateAll((buttons) =>
      buttons.map((button) => {
        const { x, y, width, height } = button.getBoundingClientRect();
        return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
      }),
    );
const pause = async (name: string, status = 'paused') => {
  const { routines } = await client.routine.listRoutines({ policy: 0 });
  await client.routine.updateRoutineStatus({ id: routines.find((routine) => routine.name === name)?.id ?? '', status });
};

/** From now on, the page's frames come when they are called. Answers what lets so many of them pass. */
async function takeFrames(): Promise<(count: number) => Promise<void>> {
  await page.evaluate(async () => {
    if ('pass' in window) return;
    const { requestAnimationFrame } = window;
    let waiting: FrameRequestCallback[] = [];
    window.requestAnimationFrame = (frame) => waiting.push(frame);
    // Whoever has asked before gets one more frame of the page's own, which comes late on a busy computer.
    let time = await new Promise<number>(requestAnimationFrame);
    const pass = (count: number) => {
      for (let each = 0; each < count; each++) {
        const frames = waiting;
        [waiting, time] = [[], time + 1000 / 60];
        for (const frame of frames) frame(time);
      }
    };
    Object.assign(window, { pass });
  });
  return (count) => page.evaluate((frames) => (window as unknown as { pass(count: number): void }).pass(frames), count);
}

it('lets the icon under the pointer grow, with its name above it', async () => {
  await until(async () => (await dock().getByRole('button').count()) === 6, 'five routines and the way to all');
  await shoot(page, 'dock-rest');
  expect(await widthOf(icon('Question keeper'))).toBe(28);
  await icon('Question keeper').hover();
  await until(async () => (await widthOf(icon('Question keeper'))) > 37, 'the grown icon');
  await label('Question keeper').waitFor();
  await shoot(page, 'dock-magnified');
  const [neighbour] = [await widthOf(icon('Meeting follow-up'))];
  expect(neighbour).toBeGreaterThan(28);

  await icon('Meeting follow-up').hover();
  await label('Meeting follow-up').waitFor();
  await label('Question keeper').waitFor({ state: 'hidden' });
  await page.mouse.move(0, 0);
  await until(async () => (await widthOf(icon('Meeting follow-up'))) === 28, 'the row at rest');
});

it('lets an icon fade whose routine is paused elsewhere, and closes the row', async () => {
  const before = await places();
  const pass = await takeFrames();
  await pause('Question keeper');
  const leaving = dock().locator('[data-leaving]');
  await leaving.waitFor();
  await pass(5);
  expect(await leaving.evaluate((element) => element.style.opacity)).toMatch(/^0\.\d/);
  await shoot(page, 'dock-leaving');
  await pass(200);
  await leaving.waitFor({ state: 'detached' });
  // The words before them have another width.
  const [{ x: first } = { x: 0 }, ...others] = await places();
  expect(others.map(({ x }) => x - first)).toEqual([34, 68, 102, 136]);
  await pause('Question keeper', 'active');
  await until(async () => (await dock().getByRole('button').count()) === 6, 'the routine');
  await pass(200);
  expect(await places()).toEqual(before);
});

it('sends the icons to the header one after another when something has come of the session', async () => {
  const pass = await takeFrames();
  const before = await places();
  const utterances = [{ words: 'i will send the report by friday', startMs: 1000, endMs: 2500, source: 'microphone' }];
  await journey.service.control('utterances', { account: 1, utterances });
  await listeningOverlay(page).locator('[data-timeline-seq]').waitFor();
  expect(await places()).toEqual(before);
  for (let frame = 1; frame <= 6; frame++) {
    await pass(4);
    await shoot(page, `dock-flight-${frame}`);
    if (frame !== 2) continue;
    const heights = (await places()).map(({ y }) => y);
    expect(heights).toEqual(heights.toSorted((a, b) => a - b));
    expect(heights.at(-1)).toBeGreaterThan(heights[0] ?? 0);
  }
  await pass(200);
  const after = await places();
  expect(new Set(after.map(({ y }) => y)).size).toBe(1);
  expect(after[0]?.y).toBeLessThan(100);
  expect(await widthOf(icon('Question keeper'))).toBe(22);
  await icon('Question keeper').hover();
  await pass(200);
  await shoot(page, 'dock-header');
});

it('jumps where the user wants no motion', async () => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await takeFrames();
  await page.mouse.move(0, 0);
  expect(await widthOf(icon('Question keeper'))).toBe(22);
  await pause('Meeting follow-up');
  await until(async () => (await dock().getByRole('button').count()) === 5, 'the closed row');
  await expect.poll(() => dock().locator('[data-leaving]').count()).toBe(0);
});

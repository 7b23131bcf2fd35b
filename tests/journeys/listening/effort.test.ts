import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import type { ZeluClient } from '../../../main/native/client.ts';
import { startSignedInClient } from '../../support/account.ts';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { askAs } from '../../support/service.ts';
import { prepareSound } from '../../support/sound.ts';
import { until } from '../../support/wait.ts';

/** How much Zelu does while it listens, in one application whose journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true, withMotion: true });
prepareSound();
// The last level glows with WebGL.
process.env.JOURNEY_SWITCHES = '';
let page: Page;
let other: Page;
let elsewhere: ZeluClient;
beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  elsewhere = await startSignedInClient(journey, `${journey.home.userData}-elsewhere`);
});

const sidebar = (page: Page) => page.locator('[data-shell-part=sidebar-listening-control]');
const button = (page: Page, level = '') => page.getByRole('button', { name: new RegExp(`^AI Effort: .*${level}$`) });
const popover = () => page.getByRole('dialog').filter({ has: page.getByRole('slider') });
const slider = () => popover().getByRole('slider');
const heading = (name: string) => popover().getByRole('heading', { name });
const rows = () => page.getByRole('region', { name: 'Timeline' });

async function stepAt(index: number): Promise<{ x: number; y: number }> {
  const { x = 0, y = 0, width = 0, height = 0 } = (await slider().boundingBox()) ?? {};
  return { x: x + 13 + ((width - 26) * index) / 3, y: y + height / 2 };
}

/** How many pixels of light the canvas shows. They can be read only in the frame that has drawn them. */
const lights = () =>
  slider()
    .locator('canvas')
    .evaluate(
      (canvas: HTMLCanvasElement) =>
        new Promise<number>((resolve) =>
          requestAnimationFrame(() => {
            const copy = new OffscreenCanvas(canvas.width, canvas.height).getContext('2d');
            copy?.drawImage(canvas, 0, 0);
            const { data = [] } = copy?.getImageData(0, 0, canvas.width, canvas.height) ?? {};
            resolve([...data].filter((value, at) => at % 4 === 3 && value > 0).length);
          }),
        ),
    );

const addTodo = (content: string) => askAs(journey.service, elsewhere, `${journey.service.agent}agent/todo-create`, { content });

/** Lets words be heard without a sound. */
async function hear(words: string): Promise<void> {
  const utterances = [{ words, startMs: 0, endMs: 1000, source: 'microphone' }];
  expect(await journey.service.control('utterances', { account: 1, utterances })).toMatchObject({ isTaken: true });
}

it('goes to the last level, which glows, and shows it in every window', async () => {
  await sidebar(page).getByRole('button', { name: 'Start listening' }).click();
  await button(page, 'Balanced').click();
  await heading('Balanced mode').waitFor();
  expect(await lights()).toBe(0);
  // It runs outwards in half a second.
  await slider()
    .locator('[data-part=halo]')
    .evaluate((halo: HTMLElement) => {
      const see = () => Number(halo.style.opacity) > 0 && halo.setAttribute('data-seen', '');
      new MutationObserver(see).observe(halo, { attributeFilter: ['style'] });
    });
  const [from, to] = [await stepAt(2), await stepAt(3)];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 8 });
  await heading('Active mode').waitFor();
  await slider().locator('[data-part=halo][data-seen]').waitFor({ state: 'attached' });
  expect(await button(page, 'Balanced').count()).toBe(1);
  await page.mouse.up();
  await button(page, 'Active').waitFor();
  await until(async () => (await lights()) > 0, 'the lights');
  await sidebar(other).getByRole('button', { name: 'Open Listening' }).click();
  await button(other, 'Active').waitFor();
});

it('goes back to the level in force when the service refuses another one', async () => {
  await journey.service.control('switch', { refuseEffort: true });
  await slider().press('Home');
  await until(async () => (await slider().getAttribute('aria-valuetext')) === 'Active mode' && (await lights()) > 0, 'the way back');
  await slider().press('ArrowLeft');
  await button(page, 'Balanced').waitFor();
  await page.keyboard.press('Escape');
  await popover().waitFor({ state: 'detached' });
  await expect.poll(() => button(page).evaluate((element) => element === document.activeElement)).toBe(true);
});

it('names an open to-do while people talk about it, but not when it is to be silent', async () => {
  for (const content of ['Call the plumber about the kitchen sink', 'Renew the passport in Lisbon']) await addTodo(content);
  await hear('we should finally ask the plumber about that sink');
  await rows().getByText('Call the plumber about the kitchen sink').waitFor();
  await button(page).click();
  await slider().press('Home');
  await button(page, 'Silent').waitFor();
  await hear('the passport from lisbon has run out');
  await page.waitForTimeout(1000);
  expect(await rows().getByText('Renew the passport').count()).toBe(0);
});

it('begins the next session with the level that was chosen last, also after a restart', async () => {
  await page.evaluate(() => window.zelu?.listening.stop());
  page = await (await journey.restart()).page();
  await sidebar(page).getByRole('button', { name: 'Start listening' }).click();
  await button(page, 'Silent').waitFor();
});

/*
 * Drives the interactive screen capture from request to finished picture in a running shell. The
 * page is painted half red and half blue, a capture is requested through the page's own bridge,
 * and the overlay that then opens is worked with the mouse. The picture is judged by the colours
 * of single pixels. A request stays pending until the overlay ends, so the tests start it without
 * awaiting it and await the result last.
 */
import { mkdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, it } from 'vitest';
import type { ScreenshotResult } from '../../../common/screenshot.ts';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { until } from '../../support/wait.ts';

/** Choosing a part of the screen. */

const journey = prepareJourneys({ withService: true, isContinued: true });
const SHOTS = process.env.ZELU_TEST_SHOTS;
let page: Page;

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  // Something to recognise in the picture.
  await page.evaluate(() => {
    const mark = document.createElement('div');
    mark.style.cssText = 'position: fixed; inset: 0; z-index: 2147483647; background: linear-gradient(90deg, red 50%, blue 50%)';
    document.body.append(mark);
  });
  // Until the screen shows it.
  await page.waitForTimeout(1000);
});

const capture = (): Promise<Omit<ScreenshotResult, 'png'> & { png?: number[] }> =>
  page.evaluate(async () => {
    // The bytes come back to the test as a plain array of numbers. A refusal is passed on
    // unchanged, so that its reason can be compared.
    const result = await window.zelu?.screenshot.captureInteractive();
    return result?.ok ? { ok: true, png: [...result.png] } : (result as { ok: false });
  });

const overlays = () =>
  page
    .context()
    .pages()
    .filter((each) => each.url().endsWith('/~blank'));

/** The still picture that lies over the screen. */
async function overlay(): Promise<Page> {
  const cover = await shellWindow(page, 'the overlay');
  // The mouse positions below count on the full width, so page and canvas must both have reached
  // it.
  await cover.waitForFunction(() => innerWidth === 1440 && document.querySelector('canvas')?.width === 1440);
  return cover;
}

it('captures the chosen part with what was drawn on it, and nothing of the overlay', async () => {
  const { x, width } = await page.evaluate(() => ({ x: screenX, width: outerWidth }));
  const middle = x + width / 2;
  // Awaiting here would block for good, as the result comes after the click on OK. The second
  // request below is refused because this one is still open.
  const result = capture();
  const cover = await overlay();
  expect(await capture()).toEqual({ ok: false, reason: 'busy' });

  const drag = async (from: readonly [number, number], to: readonly [number, number]) => {
    await cover.mouse.move(...from);
    await cover.mouse.down();
    await cover.mouse.move(...to, { steps: 4 });
    await cover.mouse.up();
  };
  // This selects 160 by 80 pixels; the next drag moves the right edge by 40, which gives the 200
  // by 80 expected below.
  await drag([middle - 100, 300], [middle + 60, 380]);
  // The right edge can still be moved.
  await drag([middle + 60, 340], [middle + 100, 340]);
  await cover.getByRole('button', { name: 'Rectangle' }).click();
  await drag([middle - 50, 320], [middle + 50, 360]);
  await cover.getByRole('button', { name: 'Undo' }).click();
  await cover.getByRole('button', { name: 'Mosaic' }).click();
  // Counted from the corner of the selection, the mosaic covers 91 to 109 across and 0 to 18 down,
  // right over the border of the colours at 100.
  await drag([middle - 9, 300], [middle + 9, 318]);
  if (SHOTS) {
    mkdirSync(SHOTS, { recursive: true });
    await cover.screenshot({ path: `${SHOTS}/overlay.png` });
  }
  await cover.getByRole('button', { name: 'OK' }).click();

  const { ok, png = [] } = await result;
  expect(ok).toBe(true);
  const { data, info } = await sharp(Buffer.from(png)).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  // Without alpha a pixel takes three bytes, row after row: (100, 9) starts at (9 * 200 + 100) * 3
  // = 5700.
  const colorAt = (left: number, top: number) => [...data.subarray((top * info.width + left) * 3, (top * info.width + left) * 3 + 3)];
  expect([info.width, info.height]).toEqual([200, 80]);
  // The third point lies within the rectangle that was undone, which spanned 50 to 150 across and
  // 20 to 60 down.
  expect([colorAt(2, 2), colorAt(197, 77), colorAt(60, 40)]).toEqual([
    [255, 0, 0],
    [0, 0, 255],
    [255, 0, 0],
  ]);
  // Where the two colours met, neither is left.
  const [red = 0, , blue = 0] = colorAt(100, 9);
  expect([red > 60 && red < 200, blue > 60 && blue < 200]).toEqual([true, true]);
});

it.each<[string, (cover: Page) => unknown]>([
  // The overlay may be gone before the key is released.
  ['Escape', (cover) => cover.keyboard.press('Escape').catch(() => {})],
  ['a crash of the overlay', (cover) => cover.goto('chrome://crash').catch(() => {})],
])('counts %s as cancelled, and takes the next request', async (_, end) => {
  const result = capture();
  await end(await overlay());
  expect(await result).toEqual({ ok: false, reason: 'cancelled' });
  // The next case looks for an overlay again, and must not find this one.
  await until(() => overlays().length === 0, 'the end of the overlay');
});

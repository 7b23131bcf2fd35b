import { it } from 'vitest';
import { resolveServerRuntimeConfig } from '../main/shell/server-config.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { TestWindows } from '../tests/support/test-windows.ts';
import { longestTaskWhile, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys();
const REST_MS = 3000;

/** Through the whole timeline and back, a part in each frame. */
async function scrollRows(): Promise<void> {
  const rows = document.querySelector('[data-listening-focus] [data-text-selectable]');
  for (let frame = 0; frame < 240; frame++) {
    rows?.scrollBy(0, frame < 120 ? -rows.scrollHeight / 120 : rows.scrollHeight / 120);
    await new Promise(requestAnimationFrame);
  }
}

async function countFrames(during: number): Promise<number> {
  const ask = window.requestAnimationFrame;
  let asked = 0;
  window.requestAnimationFrame = (frame) => {
    asked++;
    return ask(frame);
  };
  await new Promise((resolve) => setTimeout(resolve, during));
  window.requestAnimationFrame = ask;
  return asked;
}

it('moves the icons of the routines above a long timeline, and then rests', async () => {
  const windows = await TestWindows.prepare(journey, 'timeline', resolveServerRuntimeConfig(null));
  const page = await windows.open('?rows=1000');
  await page.locator('article').nth(999).waitFor({ state: 'attached' });
  await page.waitForTimeout(5000);
  const { x = 0, y = 0, width = 0 } = (await page.getByRole('group', { name: 'Routines' }).boundingBox()) ?? {};
  const point = async () => {
    for (let step = 0; step <= 400; step++) await page.mouse.move(x + (width * Math.abs(200 - step)) / 200, y + 10);
  };
  const fixedWork = await timeOfFixedWork(page);
  const value = await longestTaskWhile(page, () => Promise.all([page.evaluate(scrollRows), point()]), 'tdur');
  report({ name: 'the pointer over the routines while 1,000 rows scroll, longest task', value, unit: 'ms', most: 50, fixedWork });

  await page.mouse.move(0, 0);
  await page.waitForTimeout(REST_MS);
  const frames = await page.evaluate(countFrames, REST_MS);
  report({ name: 'frames that a timeline at rest asks for in three seconds', value: frames, unit: 'frames', most: 0 });
});

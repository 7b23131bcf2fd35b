import { it } from 'vitest';
import { prepareJourneys } from '../tests/support/journey.ts';
import { Kit } from '../tests/support/kit.ts';
import { report } from './support.ts';

/** Settings, action bar and all other controls of glass, on the kit page. */

const journey = prepareJourneys();

it.each([
  ['style-sheet', 'linux'],
  ['drawn', 'darwin'],
])('controls of %s glass ask for no picture while nothing moves', async (form, platform) => {
  const { page } = await Kit.open(journey, { platform });
  await page.locator('#Settings').getByRole('switch').first().waitFor();
  // The kit draws its glass only once it is seen.
  await page.locator('.kit-glass').first().scrollIntoViewIfNeeded();
  await page.locator('[data-listening-action-bar]').first().waitFor();
  await page.waitForTimeout(5000);
  const value = await page.evaluate(async () => {
    const { requestAnimationFrame: request } = window;
    let count = 0;
    window.requestAnimationFrame = (callback) => {
      count++;
      return request(callback);
    };
    await new Promise((resolve) => setTimeout(resolve, 10_000));
    window.requestAnimationFrame = request;
    return count;
  });
  report({ name: `frames asked for in 10 s by controls of ${form} glass`, value, unit: '', most: 0 });
});

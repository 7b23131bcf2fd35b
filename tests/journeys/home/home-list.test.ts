import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { startSignedInClient, storeSession } from '../../support/account.ts';
import { addResults } from '../../support/home.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { placeAtRest } from '../../support/rest.ts';
import { idOfRoutine } from '../../support/routines.ts';
import { shoot } from '../../support/shots.ts';

/** The list of the home page as it grows, is read on and filtered. These journeys build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  page = await journey.start().page();
  await page.setViewportSize({ width: 1440, height: 900 });
});

const home = () => page.locator('[data-home-feed]');
const titles = () => home().getByRole('article').getByRole('heading').allTextContents();

interface Moved {
  readonly row: string;
  readonly isNew: boolean;
}

/** Notes each row that is moved from here on. */
function noteMoves(): void {
  const { animate } = Element.prototype;
  const moved: Moved[] = [];
  Object.assign(window, { moved });
  Element.prototype.animate = function (this: HTMLElement, frames, options) {
    const [start] = frames as Keyframe[];
    if (this.dataset.homeRowKey) moved.push({ row: this.querySelector('h2')?.textContent ?? '', isNew: start?.opacity === 0 });
    return animate.call(this, frames, options);
  };
}

it('keeps the list still until the user asks for what is new, which then comes in from above', async () => {
  const routine = await idOfRoutine(page, 'To-dos');
  await addResults(journey.service, routine, [{ text: 'The first result\n\nIt has **two** lines.' }]);
  await expect.poll(titles).toEqual(['The first result']);
  await addResults(journey.service, routine, [{ text: 'The second result' }]);
  const newContent = home().getByRole('button', { name: 'New content' });
  await newContent.waitFor();
  expect(await titles()).toEqual(['The first result']);
  await shoot(page, 'home-new-content');

  await page.evaluate(noteMoves);
  await newContent.click();
  await expect.poll(titles).toEqual(['The second result', 'The first result']);
  const moved = await page.evaluate(() => (window as unknown as { moved: Moved[] }).moved);
  expect(moved.filter(({ row }) => row)).toEqual([
    { row: 'The second result', isNew: true },
    { row: 'The first result', isNew: false },
  ]);
  await newContent.waitFor({ state: 'detached' });
  // Its keys now mean the list.
  await page.keyboard.press('Tab');
  await home().getByRole('article').first().locator(':focus').waitFor();
});

it('reads on by itself until the list ends, and keeps its place while another page is shown', async () => {
  const routine = await idOfRoutine(page, 'To-dos');
  const results = Array.from({ length: 60 }, (_, index) => ({ text: `Result ${index}` }));
  await addResults(journey.service, routine, results);
  await home().getByRole('button', { name: 'New content' }).click();
  await expect.poll(async () => (await titles()).length).toBeGreaterThan(2);
  expect((await titles()).length).toBeLessThan(62);

  const end = home().getByText('No more content');
  await page.mouse.move(700, 75);
  await expect
    .poll(async () => {
      // Above the list, the wheel moves it as well.
      await page.mouse.wheel(0, 2000);
      return end.isVisible();
    })
    .toBe(true);
  expect(await titles()).toHaveLength(62);
  const last = home().getByRole('article').filter({ hasText: 'The first result' });
  const place = await placeAtRest(last);
  await shoot(page, 'home-end');

  const navigation = page.getByRole('navigation');
  await navigation.getByText('Routines').click();
  await last.waitFor({ state: 'hidden' });
  await navigation.getByText('For you').click();
  await last.waitFor();
  await expect.poll(() => placeAtRest(last)).toEqual(place);
});

it('shows what a single routine has found', async () => {
  const { routine } = await startSignedInClient(journey, `${journey.home.userData}-other`);
  await routine.enableRoutineTemplate({ templateId: 'weekly-review', enableRequestId: 'once' });
  await addResults(journey.service, await idOfRoutine(page, 'Weekly review'), [{ text: 'A good week' }]);
  await home().getByRole('button', { name: 'New content' }).click();
  const result = home().getByRole('article').filter({ hasText: 'A good week' });
  await result.waitFor();

  const filter = home().getByRole('button', { name: 'Filter home' });
  await filter.click();
  await shoot(page, 'home-filter');
  await page.getByRole('menuitemradio', { name: 'Weekly review' }).click();
  await expect.poll(titles).toEqual(['A good week']);
  await filter.getByText('Weekly review').waitFor();
  await shoot(page, 'home-filtered');
});

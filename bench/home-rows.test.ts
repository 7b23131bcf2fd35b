import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { addResults } from '../tests/support/home.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { leaveListeningPage } from '../tests/support/listening-page.ts';
import { idOfRoutine } from '../tests/support/routines.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { longestTaskWhile, report, styledElementsWhile, timeOfFixedWork, workWhile } from './support.ts';

const journey = prepareJourneys({ withService: true });
prepareSound();

const ROWS = 1000;
/** Long ago, so that no row has another time to tell meanwhile. */
const START = 1_700_000_000;

const text = (index: number) => `Result ${index}\n\n${'- **Ana** asked for the numbers of March\n'.repeat(index % 8)}`;

/** Counts the changes of the list's elements from here on. */
function countChanges(): void {
  const counted = { changes: 0 };
  Object.assign(window, { counted });
  const observer = new MutationObserver((changes) => (counted.changes += changes.length));
  for (const row of document.querySelectorAll('[data-home-item-id]'))
    observer.observe(row, { subtree: true, childList: true, characterData: true, attributes: true });
}

/** Goes to the end of the list until there are so many rows. Runs in the page. */
async function showRows(count: number): Promise<void> {
  const rows = document.querySelectorAll.bind(document, '[data-home-feed] article');
  while (rows().length < count) {
    [...rows()].at(-1)?.scrollIntoView();
    await new Promise(requestAnimationFrame);
  }
}

/** Opens the choice of routines, and closes it. Runs in the page. */
async function openAndCloseMenu(): Promise<void> {
  const until = async (isOpen: boolean) => {
    while ((document.querySelector('[role=menu]') !== null) !== isOpen) await new Promise((resolve) => setTimeout(resolve, 20));
    await new Promise(requestAnimationFrame);
  };
  const button = document.querySelector('[data-home-feed] [aria-haspopup=menu]');
  button?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, button: 0 }));
  await until(true);
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  await until(false);
}

/** Lets a test say whether anybody looks at which rows the user sees, from the next time on that the page is shown. Runs in the page. */
function makeWatchingOptional(): void {
  const { observe } = IntersectionObserver.prototype;
  IntersectionObserver.prototype.observe = function (target) {
    if (!document.body.dataset.isUnwatched || !target.matches('[data-home-item-id]')) observe.call(this, target);
  };
  const { observe: follow } = MutationObserver.prototype;
  MutationObserver.prototype.observe = function (target, options) {
    if (!document.body.dataset.isUnwatched || target !== document.body) follow.call(this, target, options);
  };
}

const REST_MS = 10_000;

it('rests with 1,000 rows of home while it listens', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  const fixedWork = await timeOfFixedWork(page);
  const results = Array.from({ length: ROWS }, (_, index) => ({ text: text(index), time: START + index * 60 }));
  await addResults(journey.service, await idOfRoutine(page, 'To-dos'), results);
  await page.locator('[data-home-feed]').getByText('Result 999').waitFor();
  await page.evaluate(showRows, ROWS);
  const styled = await styledElementsWhile(page, () => page.evaluate(openAndCloseMenu));
  report({ name: 'elements styled for a menu above 1,000 rows of home', value: styled, unit: '', most: 500 });

  await page.locator('[data-home-feed]').getByRole('button', { name: 'Start listening' }).click();
  await leaveListeningPage(page);
  await page.waitForTimeout(3000);

  await page.evaluate(countChanges);
  const value = await longestTaskWhile(page, () => page.waitForTimeout(REST_MS), 'tdur');
  const changes = await page.evaluate(() => (window as unknown as { counted: { changes: number } }).counted.changes);
  report({ name: 'longest task in ten seconds at rest with 1,000 rows of home, listening', value, unit: 'ms', most: 50, fixedWork });
  report({ name: 'changes of 1,000 rows of home at rest', value: changes, unit: '', most: 0 });

  const workAtRest = async (isUnwatched: string) => {
    await page.evaluate((value) => Object.assign(document.body.dataset, { isUnwatched: value }), isUnwatched);
    const navigation = page.getByRole('navigation');
    for (const name of ['Routines', 'For you']) await navigation.getByText(name, { exact: true }).click();
    await page.evaluate(showRows, ROWS);
    await page.waitForTimeout(3000);
    return workWhile(page, () => page.waitForTimeout(REST_MS));
  };
  await page.evaluate(makeWatchingOptional);
  // What is measured first has more to do.
  const before = await workAtRest('yes');
  const watched = await workAtRest('');
  const after = await workAtRest('yes');
  const name = 'work at rest with 1,000 rows of home while it notes which are seen, against without that';
  report({ name, value: (2 * watched) / (before + after), unit: 'times', most: 1.2 });
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows, sendMessage } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { listeningOverlay } from '../../support/listening-page.ts';
import { MEETING } from '../../support/meeting.ts';
import { shoot } from '../../support/shots.ts';
import { prepareSound } from '../../support/sound.ts';

/** From templates and sentences to routines that work. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
prepareSound();
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
  for (const each of [page, other]) each.setDefaultTimeout(9000);
});

const setSwitch = (values: object) => journey.service.control('switch', values);
const openRoutines = (window: Page) =>
  window
    .locator('[data-shell-part="zelu-shell"] nav')
    .getByRole('button', { name: /^Routines/ })
    .click();
const directory = (window = page) => window.locator('[data-routine-directory]:visible');
const template = (name: string) => directory().locator('[data-template-card]', { hasText: name });
const own = (name: string, window = page) => directory(window).getByRole('button', { name: new RegExp(`^${name}`) });
const chatRow = (name: string, window = page) => window.locator('[data-chat-session-type="routine_chat"]', { hasText: name });

/** Describes a routine in the dialog of the routines' page. */
async function describe(sentence: string): Promise<void> {
  await openRoutines(page);
  await directory().getByRole('button', { name: 'Create', exact: true }).click();
  const field = page.getByRole('dialog', { name: 'New routine' }).getByRole('textbox');
  await field.fill(sentence);
  await field.press('Enter');
  await page.locator('main').getByText(sentence).first().waitFor();
}

/** Lets the time of a routine come, by its place among those that were made. */
const letRun = (id: number) => journey.service.control('routine', { account: 1, id: String(id), next_at: Math.floor(Date.now() / 1000) });

it('turns a template on, which then leaves its shelf', async () => {
  await openRoutines(page);
  await template('Morning brief').getByRole('button', { name: 'Create Morning brief' }).click();
  const sheet = page.getByRole('dialog', { name: 'Morning brief' });
  await sheet.getByText('All people and events in these examples are fictional.').waitFor();
  expect(await faintTexts(sheet)).toEqual([]);
  await sheet.getByRole('button', { name: 'Enable' }).click();
  await page.getByText('Routine enabled').waitFor();
  await own('Morning brief, Next: ').waitFor();
  await template('Morning brief').waitFor({ state: 'detached' });
  expect(await faintTexts(directory())).toEqual([]);
  await shoot(page, 'routines');
});

it('lets the tabs lead to their shelves, and follow the scrolling', async () => {
  await page.setViewportSize({ width: 1000, height: 600 });
  const chosen = () => directory().locator('[aria-pressed="true"]').textContent();
  await directory().getByRole('button', { name: 'Your day', exact: true }).click();
  const topOf = () =>
    directory()
      .getByRole('heading', { name: 'Your day' })
      .evaluate((title) => title.getBoundingClientRect().top);
  await expect.poll(topOf).toBeLessThan(150);
  expect(await chosen()).toBe('Your day');
  await directory().evaluate((page) => void page.scrollTo({ top: 0, behavior: 'instant' }));
  await expect.poll(chosen).toBe('After a meeting');
  await page.setViewportSize({ width: 1440, height: 900 });
});

it('makes a routine of a sentence, and marks it in every window once it has found something', async () => {
  await page.getByRole('button', { name: 'New chat' }).click();
  await sendMessage(page, 'Remind me today at 11:59 pm to order the badges');
  await page.getByRole('checkbox').first().waitFor();
  await describe('Every weekday at 9 list my to-dos');
  await page.locator('main article').getByText('Weekdays at 9:00 am').waitFor();
  await shoot(page, 'created');
  await openRoutines(page);
  await openRoutines(other);
  await directory()
    .getByRole('button', { name: /to-dos/i })
    .first()
    .waitFor();
  await letRun(2);
  for (const window of [page, other])
    await directory(window)
      .getByRole('button', { name: /to-dos.*, New update, /i })
      .waitFor();
  await directory()
    .getByRole('button', { name: /New update/ })
    .click();
  await page.locator('main').getByText('order the badges', { exact: false }).first().waitFor();
  await shoot(page, 'result');
  await directory(other)
    .getByRole('button', { name: /New update/ })
    .waitFor({ state: 'detached' });
});

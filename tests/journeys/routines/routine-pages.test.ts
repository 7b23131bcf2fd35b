import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { openTwoWindows } from '../../support/chat-windows.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';

/** The pages of the routines, from an empty one on. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
let other: Page;

beforeAll(async () => {
  [page, other] = await openTwoWindows(journey);
  await page.setViewportSize({ width: 1440, height: 900 });
});

const openRoutines = (window: Page) => window.getByRole('button', { name: /^Routines/ }).click();
const directory = (window = page) => window.locator('[data-routine-directory]:visible');
const shelf = (title: string) => directory().getByRole('region', { name: title });
const template = (name: string) => directory().locator('[data-template-card]', { hasText: name });

async function both(name: string): Promise<void> {
  for (const theme of ['light', 'dark'] as const) {
    await page.evaluate((theme) => window.zelu?.appearance.setTheme(theme), theme);
    await page.waitForTimeout(400);
    await shoot(page, `${name}-${theme}`);
  }
}

it('turns a template on', async () => {
  page.on('console', (m) => m.type() === 'error' && console.log('PAGE', m.text().slice(0, 1500)));
  page.on('pageerror', (m) => console.log('PAGEERROR', String(m.stack).slice(0, 1500)));
  await openRoutines(page);
  await shelf('Your day').waitFor();
  expect(await faintTexts(directory())).toEqual([]);
  await both('home-new');
  await template('Morning brief').getByRole('button', { name: 'Create Morning brief' }).click();
  const sheet = page.getByRole('dialog', { name: 'Morning brief' });
  await sheet.getByText('fictional').waitFor();
  await both('sheet');
  await sheet.getByRole('button', { name: 'Enable' }).click();
  await page.getByText('Routine enabled').waitFor();
  await directory()
    .getByRole('button', { name: /^Morning brief, Next: / })
    .waitFor();
  await template('Morning brief').waitFor({ state: 'detached' });
  await both('home-one');
  await page.getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('Every weekday at 9 list my to-dos');
  await both('dialog');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'All', exact: true }).click();
  await directory().getByRole('heading', { name: 'Active' }).waitFor();
  await both('all');
  await page.setViewportSize({ width: 700, height: 600 });
  await both('all-small');
  await page.getByRole('button', { name: 'Back' }).click();
  await both('home-small');
  console.log(other.url());
});

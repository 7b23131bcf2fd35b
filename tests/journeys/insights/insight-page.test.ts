import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot, shootAll } from '../../support/shots.ts';
import { TestWindows } from '../../support/test-windows.ts';

/** Insights with what the service doesn't send yet, and many of them beside each other. */

const journey = prepareJourneys({ isContinued: true });
let windows: TestWindows;
let page: Page;

beforeAll(async () => {
  windows = await TestWindows.prepare(journey, 'insights', resolveServerRuntimeConfig(null));
  page = await windows.open();
  await page.getByRole('heading', { level: 1 }).waitFor();
});

it('frames its picture, numbers what belongs together, and shows every text clearly', async () => {
  const frame = page.locator('figure > div');
  await expect.poll(async () => ((await frame.boundingBox())?.width ?? 0) / ((await frame.boundingBox())?.height ?? 1)).toBeCloseTo(2, 1);
  await page.getByText('Flights cost ~~400~~ ~350').waitFor();
  await shootAll(page, 'insight-full');
  await page.getByText('Who decides?').scrollIntoViewIfNeeded();
  await shootAll(page, 'insight-full-end');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('lays cards in columns that end together, and opens the pressed one by mouse and keys', async () => {
  page = await windows.open('?cards=40');
  await page.locator('article').nth(39).waitFor();
  const columns = page.locator('[data-masonry-column]');
  for (const [width, count] of [
    [1200, 3],
    [640, 2],
    [400, 1],
  ] as const) {
    await page.setViewportSize({ width, height: 900 });
    await expect.poll(() => columns.count()).toBe(count);
    await shoot(page, `insight-columns-${width}`);
    const ends = () => columns.evaluateAll((all) => all.map((column) => column.lastElementChild?.getBoundingClientRect().bottom ?? 0));
    await expect.poll(async () => Math.max(...(await ends())) - Math.min(...(await ends()))).toBeLessThan(250);
  }
  const did = () => page.evaluate('did');
  const second = page.locator('article').filter({ hasText: 'came up in 1 meetings' });
  await second.getByText('taken').click();
  await second.getByRole('link').click();
  await second.getByRole('button').press('Enter');
  expect(await did()).toEqual(['1', '1']);
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { TestWindows } from '../../support/test-windows.ts';

/** The home page with items of every kind, also of those that the service doesn't send yet. */

const journey = prepareJourneys({ isContinued: true });
let page: Page;

/** Shows everything that a week can bring. */
function showWeek(): void {
  const { change, snapshotOf, meetings, week } = (window as unknown as { scene: Record<string, (...args: unknown[]) => object[]> }).scene;
  const need_you = [{ reminder_id: 'r', title: 'Pick one of two hotels near the Lisbon office' }];
  const items = [...(meetings?.() ?? []), ...(week?.() ?? [])];
  change?.({ loading: false, hasNewContent: true, snapshot: snapshotOf?.({ items, pinned: { need_you, dismiss_scope: 'all' } }) });
}

beforeAll(async () => {
  const windows = await TestWindows.prepare(journey, 'home', resolveServerRuntimeConfig(null));
  page = await windows.open();
  await page.waitForFunction(() => 'scene' in window);
  await page.evaluate(showWeek);
  await page.getByText('No more content').waitFor();
});

it('shows every text clearly in both themes', async () => {
  await page.setViewportSize({ width: 1192, height: 900 });
  await shoot(page, 'home-week');
  expect(await faintTexts(page.locator('body'))).toEqual([]);
});

it('has the rail beside the list, or above it where there is no room', async () => {
  const left = async (text: string) => (await page.getByText(text, { exact: true }).first().boundingBox())?.x ?? 0;
  const isBeside = async () => (await left('Start listening')) > (await left('View all'));
  await page.setViewportSize({ width: 956, height: 900 });
  await expect.poll(isBeside).toBe(true);
  await page.setViewportSize({ width: 955, height: 900 });
  await expect.poll(isBeside).toBe(false);
  await shoot(page, 'home-week-narrow');
});

import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { faintTexts } from '../../support/colors.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { shoot } from '../../support/shots.ts';
import { TestWindows } from '../../support/test-windows.ts';

/** The day's card on the home page, with days that hold nothing, little or much. */

const journey = prepareJourneys({ isContinued: true });
let page: Page;

type Scene = Record<'showDay' | 'change' | 'snapshotOf' | 'week', (...args: unknown[]) => object> & { actions: object[] };

const showDay = (name: string, isToday = true) =>
  page.evaluate(([name, isToday]) => (window as unknown as { scene: Scene }).scene.showDay(name, isToday), [name, isToday] as const);
const lastAction = () => page.evaluate(() => (window as unknown as { scene: Scene }).scene.actions.at(-1));

beforeAll(async () => {
  const windows = await TestWindows.prepare(journey, 'home', resolveServerRuntimeConfig(null));
  page = await windows.open();
  await page.waitForFunction(() => 'scene' in window);
  await page.evaluate(() => {
    const { change, snapshotOf, week } = (window as unknown as { scene: Scene }).scene;
    change({ loading: false, snapshot: snapshotOf({ items: week() }) });
  });
  await page.setViewportSize({ width: 1440, height: 900 });
  await showDay('usual');
  await page.getByRole('region', { name: 'May 6' }).waitFor();
});

const hours = () => page.getByText('11 am', { exact: true });
const isInView = () => hours().evaluate((hour) => hour.getBoundingClientRect().top > 100 && hour.getBoundingClientRect().bottom < 800);

it('shows each day clearly, beside the list and above it', async () => {
  for (const name of ['usual', 'empty', 'crowded', 'short', 'unconnected', 'loading', 'failed']) {
    await showDay(name);
    await shoot(page, `home-day-${name}`);
    expect(await faintTexts(page.getByRole('region', { name: 'May 6' }))).toEqual([]);
  }
  await page.getByRole('region', { name: 'May 6' }).getByRole('button', { name: 'Retry' }).click();
  expect(await lastAction()).toEqual({ type: 'retryCalendar' });
  await showDay('usual');
  await page.evaluate(() => (window as unknown as { scene: Scene }).scene.change({ hasNewContent: true }));
  for (const [height, layout] of [
    [600, 'low'],
    [900, 'inline'],
  ] as const) {
    await page.setViewportSize({ width: 680, height });
    await expect.poll(() => page.locator(`[data-layout="${layout}"]`).count()).toBe(1);
    await shoot(page, `home-day-${layout}`);
    const [button, words] = [page.getByRole('button', { name: 'New content' }), page.getByText('Meeting', { exact: true })];
    const [above, below] = [await button.boundingBox(), await words.boundingBox()];
    expect((above?.y ?? 0) + (above?.height ?? 0)).toBeLessThanOrEqual(below?.y ?? 0);
  }
  await page.evaluate(() => (window as unknown as { scene: Scene }).scene.change({ hasNewContent: false }));
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.emulateMedia({ colorScheme: 'dark' });
  await shoot(page, 'home-day-dark');
  await page.emulateMedia({ colorScheme: 'light' });
});

it('comes back to the present when the user asks for today', async () => {
  await expect.poll(isInView).toBe(true);
  await hours().hover();
  await page.mouse.wheel(0, 3000);
  await expect.poll(isInView).toBe(false);
  await page.getByRole('button', { name: 'Today' }).click();
  await expect.poll(isInView).toBe(true);
  expect(await lastAction()).toEqual({ type: 'calendarToday' });
});

it('offers what can be opened at a block while the pointer is there, and takes no focus for it', async () => {
  const next = page.getByRole('button', { name: 'Next day' });
  await next.focus();
  const block = page.getByRole('button', { name: 'Stand-up' }).last();
  await block.hover();
  const menu = page.getByRole('menu', { name: 'Stand-up' });
  await menu.waitFor();
  await expect.poll(() => next.evaluate((button) => button === document.activeElement)).toBe(true);
  await shoot(page, 'home-day-menu');
  await menu.getByText('The printer').click();
  expect(await lastAction()).toMatchObject({ type: 'openCalendarEvent', eventId: 'recap:listening:The printer:b' });
  await menu.waitFor({ state: 'detached' });
  await expect.poll(() => next.evaluate((button) => button === document.activeElement)).toBe(true);

  await page.mouse.move(300, 400);
  const unprepared = page.getByRole('button', { name: /^Jonas and Mara/ });
  await unprepared.hover();
  await page.locator('body > [aria-hidden]').getByText('Jonas and Mara about the budget of the coming year').waitFor();
  await shoot(page, 'home-day-hint');
  await page.getByRole('menuitem', { name: 'Prep with Zelu' }).click();
  expect(await lastAction()).toMatchObject({ type: 'openCalendarEvent', eventId: expect.stringMatching(/^Jonas/) });
});

it('can be used by keys', async () => {
  await page.mouse.move(300, 400);
  const block = page.getByRole('button', { name: 'Stand-up' }).last();
  await block.focus();
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem').first().locator(':scope:focus').waitFor();
  await page.keyboard.press('Escape');
  await block.locator(':scope:focus').waitFor();
});

import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { resolveServerRuntimeConfig } from '../../../main/shell/server-config.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { placeAtRest } from '../../support/rest.ts';
import { shootAll } from '../../support/shots.ts';
import { TestWindows } from '../../support/test-windows.ts';

/** The round marks of the routines, in the column of the listening page alone. */

const journey = prepareJourneys();

interface SceneWindow {
  readonly scene?: { change(changes: object): void };
  opened?: string;
}

async function openColumn(): Promise<Page> {
  const windows = await TestWindows.prepare(journey, 'timeline', resolveServerRuntimeConfig(null));
  const page = await windows.open();
  await page.setViewportSize({ width: 680, height: 700 });
  await page.waitForFunction(() => 'scene' in window);
  return page;
}

const marksOf = (page: Page) => page.getByRole('group', { name: 'Routines' });

/** Shows so many paused routines, and notes which one is opened. */
function showRoutines(count: number): void {
  const page = window as unknown as SceneWindow;
  const routines = Array.from({ length: count }, (_, index) => ({
    id: `${index}`,
    name: `Routine ${index}`,
    icon: '',
    iconUrl: '',
    status: 'paused',
  }));
  const onOpenRoutinesPage = (id: string) => {
    page.opened = id;
  };
  page.scene?.change({ roster: { routines, onOpenRoutinesPage } });
}

it('keeps the icons of many routines in a narrow column, and opens the one whose name shows', async () => {
  const page = await openColumn();
  await page.evaluate(showRoutines, 20);
  const dock = marksOf(page);
  const edge = async () => {
    const { x = 0, width = 0 } = (await dock.boundingBox()) ?? {};
    return x + width;
  };
  const column = await page.getByRole('region', { name: 'Timeline' }).locator('[role=status]').boundingBox();
  expect(await edge()).toBeLessThanOrEqual((column?.x ?? 0) + (column?.width ?? 0));

  const { x, y, width } = await placeAtRest(dock);
  for (const share of [0.1, 0.45, 0.9]) {
    await page.mouse.move(x + width * share, y + 14);
    await dock.locator('[data-focused]').waitFor();
    const name = await dock.locator('[data-focused]').getAttribute('aria-label');
    await page.mouse.down();
    await page.mouse.up();
    expect(`Routine ${await page.evaluate(() => (window as unknown as SceneWindow).opened)}`).toBe(name);
  }
});

it('lets them stay where they are when a banner comes below', async () => {
  const page = await openColumn();
  const before = await placeAtRest(marksOf(page));
  await page.evaluate(() => (window as unknown as SceneWindow).scene?.change({ weakNetwork: true }));
  await page.getByText('Your network connection is unstable').waitFor();
  await shootAll(page, 'marks-and-banner');
  expect(await placeAtRest(marksOf(page))).toEqual(before);
});

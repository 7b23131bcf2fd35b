import { readFileSync, writeFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { storeSession } from './account.ts';
import type { TestHome } from './application.ts';
import type { Journey } from './journey.ts';
import { placeAtRest } from './rest.ts';
import { until } from './wait.ts';

/** Changes preferences before Zelu starts. */
export function prefer({ preferences }: TestHome, patch: object): void {
  writeFileSync(preferences, JSON.stringify({ ...JSON.parse(readFileSync(preferences, 'utf8')), ...patch }));
}

/** Whether a page believes that it always has the focus, as Playwright has it believe. */
export async function emulateFocus(page: Page, enabled: boolean): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setFocusEmulationEnabled', { enabled });
}

/** Waits until the window has the focus that each start brings: whatever got it before would lose it again. */
export async function startIsOver(main: Page): Promise<void> {
  await emulateFocus(main, false);
  await until(() => main.evaluate(() => document.hasFocus()), 'the focus of the main window');
  // Soon after it has appeared, the window asks for the focus once more.
  await sleep(1000);
  await emulateFocus(main, true);
}

/** Starts Zelu for a signed-in user who wants the pill, and answers the page of the main window once that has the focus. */
export async function startWithPill(journey: Journey): Promise<Page> {
  prefer(journey.home, { floatingWindowEnabled: true });
  await storeSession(journey.service, journey.home);
  const main = await journey.start().page();
  await main.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await startIsOver(main);
  return main;
}

/** The pill's page, once there is one. */
export async function pillPage({ application }: Journey): Promise<Page> {
  const pill = await until(async () => (await application.pages()).find((page) => page.url().includes('floating=1')), 'the pill');
  // Playwright makes pages that open later believe that they have the focus.
  await emulateFocus(pill, false);
  return pill;
}

/** Waits until the pill is on the screen, or has left it. */
export const pillShows = (pill: Page, shows = true): Promise<unknown> =>
  until(
    async () => (await pill.evaluate(() => window.zelu?.floatingWindow?.getVisibility())) === shows,
    shows ? 'the pill' : 'the end of the pill',
  );

/** Where the middle of something in the pill is on the screen. */
export async function onScreen(locator: Locator): Promise<readonly [number, number]> {
  const box = await placeAtRest(locator);
  const { left, top } = await locator.page().evaluate(() => ({ left: screenX, top: screenY }));
  return [Math.round(left + box.x + box.width / 2), Math.round(top + box.y + box.height / 2)];
}

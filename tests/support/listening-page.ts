import type { Page } from 'playwright-core';

export const listeningOverlay = (page: Page) => page.locator('[data-shell-part=listening-overlay]');

/** Waits for the page that opens once a session hears something, and goes back to the workspace below it. */
export async function leaveListeningPage(page: Page): Promise<void> {
  await listeningOverlay(page).waitFor();
  await page.keyboard.press('Escape');
  await listeningOverlay(page).waitFor({ state: 'detached' });
}

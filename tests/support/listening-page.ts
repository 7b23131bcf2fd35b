import type { Page } from 'playwright-core';

/** In the sidebar. The home page has one of its own. */
export const startButton = (page: Page) =>
  page.locator('[data-shell-part=sidebar-listening-control]').getByRole('button', { name: 'Start listening' });

export const listeningOverlay = (page: Page) => page.locator('[data-shell-part=listening-overlay]');

/** Waits for the page that opens once a session hears something, and goes back to the workspace below it. */
export async function leaveListeningPage(page: Page): Promise<void> {
  await listeningOverlay(page).waitFor();
  await page.keyboard.press('Escape');
  await listeningOverlay(page).waitFor({ state: 'detached' });
}

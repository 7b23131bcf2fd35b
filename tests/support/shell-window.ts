import type { Page } from 'playwright-core';
import { until } from './wait.ts';

/** The window that the desktop shell has opened beside the application's own, such as a file dialog, once it is drawn. */
export async function shellWindow(page: Page, name = 'the dialog'): Promise<Page> {
  const window = await until(() => {
    const pages = page.context().pages();
    return pages.find((each) => each.url().endsWith('/~blank'));
  }, name);
  // Chromium drops the keys that come sooner.
  await window.waitForFunction(() => performance.getEntriesByType('paint').length > 0);
  return window;
}

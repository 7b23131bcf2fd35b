import type { Page } from 'playwright-core';
import { until } from './wait.ts';

/** The window that the desktop shell has opened beside the application's own, such as a file dialog. */
export const shellWindow = (page: Page, name = 'the dialog'): Promise<Page> =>
  until(() => {
    const pages = page.context().pages();
    return pages.find((each) => each.url().endsWith('/~blank'));
  }, name);

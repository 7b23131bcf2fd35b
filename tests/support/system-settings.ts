import type { Page } from 'playwright-core';
import { until } from './wait.ts';

/** The window that plays the system's settings, if it is open. */
export const openSystemSettings = (page: Page): Page | undefined =>
  page
    .context()
    .pages()
    .find((each) => each.url().endsWith('/~blank'));

/** Waits until Zelu has opened it. */
export const systemSettings = (page: Page): Promise<Page> => until(() => openSystemSettings(page), "the system's settings");

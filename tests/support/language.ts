import type { Page } from 'playwright-core';

/**
 * Chooses a language as the settings do, or none. Chromium may end before it has written what pages have stored, so the main
 * process gets its copy.
 */
export const chooseLanguage = (page: Page, choice: string | null): Promise<void> =>
  page.evaluate(async (value) => {
    const key = 'zelu.uiLanguageChoice';
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    await window.zelu?.storageCopies.keep({ key, value, changedAt: Date.now() });
  }, choice);

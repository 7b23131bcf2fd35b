import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { chooseLanguage } from '../../support/language.ts';

const ENGLISH = 'Continue with email';
const GERMAN = 'Weiter mit E-Mail';

const journey = prepareJourneys();

/** Starts Zelu with two windows, after ending the one that runs. */
async function restart(systemLanguage: string): Promise<[Page, Page]> {
  const application = await journey.restart({ LANG: systemLanguage, ZELU_DEV_PAGE: '/' });
  return (await application.pages(2)) as [Page, Page];
}

/** Waits until the page shows the text, and its document and the main process have the language. */
async function expectLanguage(page: Page, language: string, text: string): Promise<void> {
  await page.getByText(text).waitFor();
  expect(await page.evaluate(() => document.documentElement.lang)).toBe(language);
  await expect.poll(() => page.evaluate(() => window.zelu?.i18n.getLanguage())).toEqual({ language });
}

it('follows a system only into a language with all texts, and speaks a chosen one from the first text on', async () => {
  const [page, other] = await restart('nl_NL.UTF-8');
  await expectLanguage(page, 'en', ENGLISH);
  await chooseLanguage(other, 'de');
  await expectLanguage(page, 'de', GERMAN);
  await page.addInitScript(() => {
    const shown = new Set<string>();
    Object.assign(window, { shown });
    new MutationObserver(() => shown.add(document.querySelector('main')?.textContent ?? '')).observe(document, {
      childList: true,
      subtree: true,
      characterData: true,
    });
  });
  await page.reload();
  await page.getByText(GERMAN).waitFor();
  const shown = await page.evaluate(() => [...(window as unknown as { shown: Set<string> }).shown].filter(Boolean));
  expect(shown).toEqual([expect.stringContaining(GERMAN)]);
});

it('follows a choice in all windows at once, keeps it over a restart, and returns to the system without one', async () => {
  let [first, second] = await restart('en_US.UTF-8');
  await expectLanguage(second, 'en', ENGLISH);
  await chooseLanguage(first, 'de');
  await expectLanguage(second, 'de', GERMAN);

  [first, second] = await restart('en_US.UTF-8');
  await expectLanguage(first, 'de', GERMAN);
  // No language has this code: its letter case is wrong.
  await chooseLanguage(first, 'zh-hant');
  await expectLanguage(second, 'en', ENGLISH);

  await chooseLanguage(first, 'de');
  await expectLanguage(second, 'de', GERMAN);
  await chooseLanguage(first, null);
  [first] = await restart('en_US.UTF-8');
  await expectLanguage(first, 'en', ENGLISH);
});

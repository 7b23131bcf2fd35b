import type { Page } from 'playwright-core';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';

type Tables = Readonly<Record<string, Readonly<Record<string, string>>>>;

const TABLES: Tables = import.meta.glob(['/common/i18n/tables/*.json', '/service/i18n/tables/*.json'], { eager: true, import: 'default' });
const textsIn = (language: UiLanguageCode) =>
  Object.entries(TABLES).flatMap(([file, table]) => (file.endsWith(`/${language}.json`) ? Object.values(table) : []));

/** What a page says in English, although there are other words for it in the user's language. What people have said stands in no table. */
export async function leftInEnglish(page: Page, language: UiLanguageCode): Promise<string[]> {
  const own = new Set(textsIn(language));
  const english = new Set(textsIn('en').filter((text) => !own.has(text)));
  const lines = await page.locator('body').innerText();
  return lines.split('\n').filter((line) => english.has(line.trim()));
}

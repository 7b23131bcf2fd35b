import { normalizeUiLanguage, type UiLanguageCode } from '../../common/i18n/languages.ts';

/** The languages in which the consent to a content review is written, as the server names them. */
const COPY_LANGUAGES: ReadonlyMap<UiLanguageCode, string> = new Map([
  ['en', 'en'],
  ['zh-Hans', 'zh'],
  ['zh-Hant', 'zh-hant'],
  ['zh-Hant-HK', 'zh-hant-hk'],
  ['ja', 'ja'],
  ['es', 'es'],
  ['de', 'de'],
  ['fr', 'fr'],
  ['ko', 'ko'],
  ['pt-BR', 'pt'],
]);

/**
 * The language of the consent's texts, and its name for the server. Without a consent text in the user's language, it is the
 * English one.
 */
export function contentReviewCopy(uiLanguage: string): { readonly textLanguage: UiLanguageCode; readonly copyLanguage: string } {
  const textLanguage = normalizeUiLanguage(uiLanguage);
  const copyLanguage = COPY_LANGUAGES.get(textLanguage);
  return copyLanguage ? { textLanguage, copyLanguage } : { textLanguage: 'en', copyLanguage: 'en' };
}

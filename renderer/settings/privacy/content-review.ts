import { i18n } from '../../../common/i18n/i18n.ts';
import { normalizeUiLanguage, type UiLanguageCode } from '../../../common/i18n/languages.ts';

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

export interface ContentReviewCopy {
  /** Names the language of the texts for the server, so that it knows what was agreed to. */
  readonly copyLanguage: string;
  readonly title: string;
  readonly description: string;
  readonly confirmLabel: string;
  readonly cancelLabel: string;
}

/** The question behind the consent. Without one in the user's language, it is the English one. */
export function contentReviewConfirmationCopy(): ContentReviewCopy {
  const language = normalizeUiLanguage(i18n.resolvedLanguage || i18n.language);
  const copyLanguage = COPY_LANGUAGES.get(language);
  const t = i18n.getFixedT(copyLanguage ? language : 'en');
  return {
    copyLanguage: copyLanguage ?? 'en',
    title: t('settings.privacy.contentReview.confirmTitle'),
    description: t('settings.privacy.contentReview.confirmBody'),
    confirmLabel: t('settings.privacy.contentReview.turnOn'),
    cancelLabel: t('common.cancel'),
  };
}

import { expect, it } from 'vitest';
import { isUiLanguageCode, normalizeUiLanguage, UI_LANGUAGE_CODES } from './languages.ts';

it.each([
  ['en', undefined, null, '', 'de_DE', 'en-GB', 'nl-NL', 'ru', 'ar', 'und'],
  ['de', 'de-AT'],
  ['fr', 'fr-CA'],
  ['es', 'es-419'],
  ['it', 'it-CH'],
  ['ja', 'ja-JP'],
  ['ko', 'ko-KR'],
  ['pt-BR', 'pt', 'pt-PT'],
  ['zh-Hans', 'zh', 'zh-CN', 'zh-SG', 'zh-Hans-HK'],
  ['zh-Hant', 'zh-TW', 'zh-Hant-CN'],
  ['zh-Hant-HK', 'zh-HK', 'zh-MO', 'zh-Hant-MO', 'ZH-hk'],
])('speaks %s where the locale asks for it', (code, ...locales) => {
  expect(locales.map(normalizeUiLanguage)).toEqual(locales.map(() => code));
});

it('maps every language to itself', () => {
  expect(UI_LANGUAGE_CODES.map(normalizeUiLanguage)).toEqual(UI_LANGUAGE_CODES);
});

it('knows languages by their exact codes only', () => {
  expect(['zh-hans', 'pt', 'en-US', 'constructor'].filter(isUiLanguageCode)).toEqual([]);
});

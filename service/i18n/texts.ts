import { createInstance } from 'i18next';
import { HOW_TEXTS_ARE_LOOKED_UP, setupI18n } from '../../common/i18n/i18n.ts';
import { tableIn, type UiLanguageCode } from '../../common/i18n/languages.ts';
import type pages from '../../common/i18n/tables/en.json';
import { spokenLanguage } from './spoken-language.ts';
import de from './tables/de.json?raw';
import type english from './tables/en.json';
import en from './tables/en.json?raw';
import es from './tables/es.json?raw';
import fr from './tables/fr.json?raw';
import it from './tables/it.json?raw';
import ja from './tables/ja.json?raw';
import ko from './tables/ko.json?raw';
import ptBr from './tables/pt-BR.json?raw';
import zhHans from './tables/zh-Hans.json?raw';
import zhHant from './tables/zh-Hant.json?raw';
import zhHantHk from './tables/zh-Hant-HK.json?raw';

/**
 * The fixed texts of the service, in the language of whoever they are for. What the assistant writes is English and stands in the code.
 */

const TABLES: Readonly<Record<UiLanguageCode, { toString(): string }>> = {
  en,
  de,
  es,
  fr,
  it,
  ja,
  ko,
  'pt-BR': ptBr,
  'zh-Hans': zhHans,
  'zh-Hant': zhHant,
  'zh-Hant-HK': zhHantHk,
};

/** In the form of the pages' tables. */
const TEXTS_BY_LANGUAGE = Object.fromEntries(Object.entries(TABLES).map(([code, file]) => [code, tableIn(file)]));

const texts = createInstance();
void texts.init({ ...HOW_TEXTS_ARE_LOOKED_UP, resources: TEXTS_BY_LANGUAGE, lng: 'en' });

/** Plural forms go by the key without their suffix, and with a `count`. */
type TextKey<Table> = { [K in keyof Table]: K extends `${infer Base}_${'one' | 'other'}` ? Base : K }[keyof Table];
type Values = Readonly<Record<string, string | number>>;

export type ServiceText = TextKey<typeof english>;

/** A text in the language that is spoken now, or in another one. */
export const say = (key: ServiceText, values?: Values, language: UiLanguageCode = spokenLanguage()): string =>
  texts.t(key as never, { ...values, lng: language }) as string;

/** A text of the pages, where the service has to write the very same. */
export const sayAsPages = (key: TextKey<typeof pages>, values?: Values, language: UiLanguageCode = spokenLanguage()): string =>
  setupI18n().t(key as never, { ...values, lng: language }) as string;

/** A text in all languages, to find again what was written in any of them. */
export const sayInAll = (key: ServiceText, values?: Values): ReadonlySet<string> =>
  new Set((Object.keys(TABLES) as UiLanguageCode[]).map((language) => say(key, values, language)));

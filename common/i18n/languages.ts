import de from './tables/de.json?raw';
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

/** The languages that Zelu speaks, and how any locale maps to one of them. */

/** Texts by their flat keys. */
export type LanguageTable = Readonly<Record<string, string>>;

/** Only a language in use is parsed: all of them would delay the first page. */
export function tableIn(file: { toString(): string }): { readonly translation: LanguageTable } {
  let translation: LanguageTable | undefined;
  return {
    get translation(): LanguageTable {
      translation ??= JSON.parse(file.toString()) as LanguageTable;
      return translation;
    },
  };
}

export interface UiLanguage {
  /** A BCP 47 tag, the same as the entry's key. */
  readonly code: string;
  /** In English. */
  readonly name: string;
  /** In the language itself, as the language menu shows it. */
  readonly nativeName: string;
  readonly direction: 'ltr' | 'rtl';
  readonly resources: { readonly translation: LanguageTable };
}

function language<C extends string>(code: C, name: string, nativeName: string, table: { toString(): string }) {
  return { code, name, nativeName, direction: 'ltr', resources: tableIn(table) } satisfies UiLanguage;
}

/** In the order in which the language menu lists them. */
export const UI_LANGUAGE_REGISTRY = {
  en: language('en', 'English', 'English', en),
  'zh-Hans': language('zh-Hans', 'Chinese (Simplified)', '简体中文', zhHans),
  'zh-Hant': language('zh-Hant', 'Chinese (Traditional)', '繁體中文', zhHant),
  'zh-Hant-HK': language('zh-Hant-HK', 'Chinese (Traditional, Hong Kong)', '繁體中文（香港）', zhHantHk),
  ja: language('ja', 'Japanese', '日本語', ja),
  de: language('de', 'German', 'Deutsch', de),
  es: language('es', 'Spanish', 'Español', es),
  fr: language('fr', 'French', 'Français', fr),
  it: language('it', 'Italian', 'Italiano', it),
  ko: language('ko', 'Korean', '한국어', ko),
  'pt-BR': language('pt-BR', 'Portuguese (Brazil)', 'Português (Brasil)', ptBr),
} satisfies Record<string, UiLanguage>;

export type UiLanguageCode = keyof typeof UI_LANGUAGE_REGISTRY;

export const DEFAULT_UI_LANGUAGE = 'en' satisfies UiLanguageCode;
export const SUPPORTED_UI_LANGUAGES = Object.values(UI_LANGUAGE_REGISTRY);
export const UI_LANGUAGE_CODES: readonly UiLanguageCode[] = SUPPORTED_UI_LANGUAGES.map(({ code }) => code);

export function isUiLanguageCode(value: string): value is UiLanguageCode {
  return Object.hasOwn(UI_LANGUAGE_REGISTRY, value);
}

/** The language for any locale. What is no valid language tag, or names a language that Zelu lacks, gives English. */
export function normalizeUiLanguage(value: string | null | undefined): UiLanguageCode {
  const locale = likelyLocale(value);
  if (locale?.language === 'zh') {
    if (locale.script !== 'Hant') return 'zh-Hans';
    return locale.region === 'HK' || locale.region === 'MO' ? 'zh-Hant-HK' : 'zh-Hant';
  }
  if (locale?.language === 'pt') return 'pt-BR';
  return locale && isUiLanguageCode(locale.language) ? locale.language : DEFAULT_UI_LANGUAGE;
}

/** What stands between two words: nothing in Chinese and Japanese. */
export const wordGap = (language: string): string => (/^(zh|ja)\b/.test(language) ? '' : ' ');

/** The size of a file, such as "50 MB", as the language writes its unit: French counts in octets. */
export const localSize = (size: string, language = ''): string => (/^fr\b/.test(language) ? size.replace(/B$/, 'o') : size);

export function uiLanguageDirection(language: string | null | undefined): UiLanguage['direction'] {
  return UI_LANGUAGE_REGISTRY[normalizeUiLanguage(language)].direction;
}

/** The locale with the script and region that it implies: "zh-TW" is written in traditional characters. */
function likelyLocale(value: string | null | undefined): Intl.Locale | undefined {
  try {
    const locale = value ? new Intl.Locale(value) : undefined;
    // The first look at what is likely takes some milliseconds, which only Chinese is worth.
    return locale?.language === 'zh' ? locale.maximize() : locale;
  } catch {
    return undefined;
  }
}

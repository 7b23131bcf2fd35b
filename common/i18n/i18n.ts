import { createInstance, type InitOptions, type Module } from 'i18next';
import type { Disposer } from '../concurrency/disposers.ts';
import { createLogger } from '../logger.ts';
import { DEFAULT_UI_LANGUAGE, UI_LANGUAGE_CODES, UI_LANGUAGE_REGISTRY, type UiLanguageCode } from './languages.ts';
import type en from './tables/en.json';

declare module 'i18next' {
  /** Lookups take only keys of the English table; a plural key goes without its suffix, and with a `count`. */
  interface CustomTypeOptions {
    keySeparator: false;
    nsSeparator: false;
    returnNull: false;
    resources: { translation: typeof en };
  }
}

const logger = createLogger('i18n');

/** For every set of tables, that of the service too. */
export const HOW_TEXTS_ARE_LOOKED_UP = {
  fallbackLng: DEFAULT_UI_LANGUAGE,
  supportedLngs: UI_LANGUAGE_CODES,
  // Keys are flat: "menu.edit" is a text, and so is "menu.edit.copy".
  keySeparator: false,
  nsSeparator: false,
  // Texts never become raw HTML, so values go in as they are.
  interpolation: { escapeValue: false },
  returnNull: false,
  initAsync: false,
} satisfies InitOptions;

/** The one source of visible texts in this process. */
export const i18n = createInstance();

/** For texts that were looked up outside the components, which draw themselves anew. */
export function onLanguageChange(listener: () => void): Disposer {
  i18n.on('languageChanged', listener);
  return () => i18n.off('languageChanged', listener);
}

export interface I18nOptions {
  readonly language?: UiLanguageCode;
}

/** Lookups work as soon as this returns. A second call only changes the language. */
export function setupI18n(plugins: readonly Module[] = [], { language }: I18nOptions = {}): typeof i18n {
  if (i18n.isInitialized) {
    if (plugins.length > 0) logger.warn('setupI18n called with plugins after init; plugins ignored');
    if (language && language !== i18n.language) void i18n.changeLanguage(language);
    return i18n;
  }
  for (const plugin of plugins) i18n.use(plugin);
  void i18n.init({
    ...HOW_TEXTS_ARE_LOOKED_UP,
    resources: Object.fromEntries(Object.entries(UI_LANGUAGE_REGISTRY).map(([code, { resources }]) => [code, resources])),
    lng: language,
  });
  return i18n;
}

import { initReactI18next } from 'react-i18next';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { i18n, setupI18n } from '../../common/i18n/i18n.ts';
import { isUiLanguageCode, normalizeUiLanguage, type UiLanguageCode, uiLanguageDirection } from '../../common/i18n/languages.ts';
import { createLogger } from '../../common/logger.ts';
import { readMountedQueries } from '../server/query-state.ts';
import { keepStorageCopy } from '../storage-copies.ts';

/** The user's choice of language, and what follows the language of this page: the document, the main process, the other windows. */

export const FOLLOW_SYSTEM_UI_LANGUAGE = 'system';
export const UI_LANGUAGE_CHOICE_STORAGE_KEY = 'zelu.uiLanguageChoice';

export type UiLanguageChoice = UiLanguageCode | typeof FOLLOW_SYSTEM_UI_LANGUAGE;

export function normalizeUiLanguageChoice(value: string | null | undefined): UiLanguageChoice {
  return value && isUiLanguageCode(value) ? value : FOLLOW_SYSTEM_UI_LANGUAGE;
}

export function resolveUiLanguageChoice(choice: UiLanguageChoice, systemLocale: string): UiLanguageCode {
  return choice === FOLLOW_SYSTEM_UI_LANGUAGE ? normalizeUiLanguage(systemLocale) : choice;
}

export function currentUiLanguageChoice(): UiLanguageChoice {
  return normalizeUiLanguageChoice(localStorage.getItem(UI_LANGUAGE_CHOICE_STORAGE_KEY));
}

/** Stores the choice and switches this page to it; the other windows hear of it through the storage. */
export function applyUiLanguageChoice(choice: UiLanguageChoice): void {
  if (choice === FOLLOW_SYSTEM_UI_LANGUAGE) localStorage.removeItem(UI_LANGUAGE_CHOICE_STORAGE_KEY);
  else localStorage.setItem(UI_LANGUAGE_CHOICE_STORAGE_KEY, choice);
  keepStorageCopy(UI_LANGUAGE_CHOICE_STORAGE_KEY);
  void i18n.changeLanguage(resolveUiLanguageChoice(choice, navigator.language));
}

const logger = createLogger('i18n');
const handOffs = new SerialQueue();
let lastLanguage: UiLanguageCode | undefined;
const changes = new Listeners<[]>((failure) => logger.error('A listener to the language failed:', failure));

/** Hears of each change once the main process knows of it too. What the servers have said in the old language can then be asked again. */
export const onLanguageSynced = (listener: () => void): Disposer => changes.add(listener);

/** Tells the document at once and the main process in turn, so that it ends with the page's last language. */
export function syncLanguage(language: string): void {
  const code = normalizeUiLanguage(language);
  document.documentElement.lang = code;
  document.documentElement.dir = uiLanguageDirection(code);
  const isOther = lastLanguage !== undefined && lastLanguage !== code;
  lastLanguage = code;
  // The main process keeps its language when this fails.
  const handOff = handOffs.run(() => window.zelu?.i18n.setLanguage(code)).catch(() => {});
  if (isOther) void handOff.then(() => changes.emit());
}

/** Resolves when the main process has heard of every change so far. Wait for it before a request whose answer it words. */
export function whenUiLanguageSynced(): Promise<void> {
  return handOffs.idle();
}

/** Sets up the texts of this page. Call it before the first one is shown. */
export function startI18n(): void {
  const chosenLanguage = () => resolveUiLanguageChoice(currentUiLanguageChoice(), navigator.language);
  i18n.on('languageChanged', syncLanguage);
  onLanguageSynced(readMountedQueries);
  setupI18n([initReactI18next], { language: chosenLanguage() });
  window.addEventListener('storage', ({ key }) => {
    // Without a key, the whole storage has been emptied.
    if (key === UI_LANGUAGE_CHOICE_STORAGE_KEY || key === null) void i18n.changeLanguage(chosenLanguage());
  });
}

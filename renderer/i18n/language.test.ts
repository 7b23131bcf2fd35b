// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { i18n } from '../../common/i18n/i18n.ts';
import { applyUiLanguageChoice, currentUiLanguageChoice, startI18n, syncLanguage, whenUiLanguageSynced } from './language.ts';

const setLanguage = vi.fn<(language: string) => Promise<void>>();
Object.assign(window, { zelu: { i18n: { setLanguage } } });
vi.spyOn(navigator, 'language', 'get').mockReturnValue('zh-TW');
startI18n();

beforeEach(async () => {
  await whenUiLanguageSynced();
  setLanguage.mockReset().mockResolvedValue();
});

const handedOver = () => setLanguage.mock.calls.map(([language]) => language);

it('stores a chosen language, and nothing for the one of the system', () => {
  applyUiLanguageChoice('fr');
  expect([localStorage.getItem('zelu.uiLanguageChoice'), i18n.language]).toEqual(['fr', 'fr']);
  applyUiLanguageChoice('system');
  expect([localStorage.getItem('zelu.uiLanguageChoice'), i18n.language]).toEqual([null, 'zh-Hant']);
});

it.each([
  ['pt-BR', 'pt-BR'],
  ['zh-hant', 'system'],
  ['system', 'system'],
  ['constructor', 'system'],
])('reads the stored choice "%s" as "%s"', (stored, choice) => {
  localStorage.setItem('zelu.uiLanguageChoice', stored);
  expect(currentUiLanguageChoice()).toBe(choice);
});

it('changes the document at once, and hands changes to the main process one after another, also past a refused one', async () => {
  let refuse = (_: Error) => {};
  setLanguage.mockReturnValueOnce(new Promise((_, reject) => (refuse = reject)));
  syncLanguage('zh-HK');
  syncLanguage('de');
  syncLanguage('ja');
  expect([document.documentElement.lang, document.documentElement.dir]).toEqual(['ja', 'ltr']);
  await vi.waitFor(() => expect(handedOver()).toEqual(['zh-Hant-HK']));
  refuse(new Error('Nothing answers'));
  await whenUiLanguageSynced();
  expect(handedOver()).toEqual(['zh-Hant-HK', 'de', 'ja']);
});

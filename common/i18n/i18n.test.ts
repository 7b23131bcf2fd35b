import { beforeAll, expect, it, vi } from 'vitest';
import { i18n, setupI18n } from './i18n.ts';
import { UI_LANGUAGE_REGISTRY, type UiLanguageCode } from './languages.ts';

/** Texts of the test's own, beside those of the real tables. */
const TEXTS = {
  en: {
    greeting: 'Hello {{name}}',
    replies_one: '{{count}} reply',
    replies_other: '{{count}} replies',
    prefix: 'Edit',
    'prefix.copy': 'Copy',
  },
  'zh-Hant': { greeting: '你好 {{name}}' },
  fr: { replies_one: '{{count}} réponse', replies_many: '{{count}} de réponses', replies_other: '{{count}} réponses' },
  es: { replies: 'respuestas: {{count}}', replies_one: '{{count}} respuesta' },
  ja: { replies_other: '返信{{count}}件' },
};

beforeAll(() => {
  setupI18n([], { language: 'en' });
  for (const [language, texts] of Object.entries(TEXTS))
    Object.assign(UI_LANGUAGE_REGISTRY[language as UiLanguageCode].resources.translation, texts);
});

it.each<[string, Record<string, unknown>, string]>([
  ['nowhere.to.be.found', {}, 'nowhere.to.be.found'],
  ['nowhere.to.be.found', { defaultValue: 'Hi {{name}}', name: 'Ada' }, 'Hi Ada'],
  ['prefix', {}, 'Edit'],
  ['prefix.copy', {}, 'Copy'],
  // The chain of languages
  ['greeting', { lng: 'zh-Hant-HK', name: 'Ada' }, '你好 Ada'],
  ['greeting', { lng: 'zh-Hans', name: 'Ada' }, 'Hello Ada'],
  ['greeting', { lng: 'nl-NL', name: 'Ada' }, 'Hello Ada'],
  ['replies', { lng: 'fr-CA', count: 2 }, '2 réponses'],
  // Values
  ['greeting', {}, 'Hello {{name}}'],
  ['greeting', { name: undefined }, 'Hello '],
  ['greeting', { name: '{{name}}' }, 'Hello {{name}}'],
  ['greeting', { name: '<b>$t(prefix) $& $1</b>' }, 'Hello <b>$t(prefix) $& $1</b>'],
  // Plural forms
  ['replies', { count: 0 }, '0 replies'],
  ['replies', { count: 1 }, '1 reply'],
  ['replies', { lng: 'fr', count: 0 }, '0 réponse'],
  ['replies', { lng: 'fr', count: 1_000_000 }, '1000000 de réponses'],
  ['replies', { lng: 'es', count: 5 }, 'respuestas: 5'],
  ['replies', { lng: 'ja', count: 1 }, '返信1件'],
  ['replies', { lng: 'ko', count: 1 }, '1 reply'],
])('looks up %s with %o', (key, values, text) => {
  expect(i18n.t(key, values as { defaultValue: string })).toBe(text);
});

it('is set up once: a second call changes the language and ignores plugins', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const plugin = { type: '3rdParty', init: vi.fn() } as const;
  setupI18n([plugin], { language: 'ja' });
  expect(i18n.language).toBe('ja');
  expect(plugin.init).not.toHaveBeenCalled();
  expect(warn).toHaveBeenCalledWith('[zelu:i18n] setupI18n called with plugins after init; plugins ignored');
});

it('takes no key that the English table lacks', () => {
  // @ts-expect-error "cancle" is misspelled.
  expect(i18n.t('common.cancle')).toBe('common.cancle');
});

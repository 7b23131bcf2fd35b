import { renderToStaticMarkup } from 'react-dom/server';
import { initReactI18next } from 'react-i18next';
import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { DayTitle } from './day-title.tsx';

beforeAll(() => void setupI18n([initReactI18next]));

it.each<[UiLanguageCode, string, string, string]>([
  ['fr', '1', 'janvier', '<strong>1er</strong> janvier'],
  ['fr', '11', 'janvier', '<strong>11</strong> janvier'],
  ['pt-BR', '1', 'janeiro', '<strong>1º</strong> de janeiro'],
  ['de', '1', 'Januar', '<strong>1.</strong> Januar'],
])('writes in %s the day %s of %s', (language, day, month, title) => {
  setupI18n([], { language });
  expect(renderToStaticMarkup(<DayTitle day={day} month={month} />)).toBe(title);
});

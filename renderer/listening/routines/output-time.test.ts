// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { outputTimeLabel } from './output-time.ts';

startI18n();
const now = new Date(2026, 4, 6, 9, 30).getTime();

it.each([
  ['under a minute ago', new Date(2026, 4, 6, 9, 29, 30), 'Just now'],
  ['in the future, by another clock', new Date(2026, 4, 6, 9, 40), 'Just now'],
  ['earlier today', new Date(2026, 4, 6, 0, 5), '12:05 am'],
  ['the day before', new Date(2026, 4, 5, 0, 5), 'Yesterday'],
  ['longer ago', new Date(2026, 4, 4, 23, 59), 'May 4'],
])('says when something was found: %s', (_, date, label) => {
  expect(outputTimeLabel(date.getTime() / 1000, 'en', now)).toBe(label);
});

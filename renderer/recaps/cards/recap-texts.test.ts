import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { durationRecapStat, recapStatFromVM, truncateRecapSummary } from './recap-texts.ts';

beforeAll(() => void setupI18n());

it('cuts a summary by what can be seen, not by how it is stored', () => {
  const whole = '😀'.repeat(240);
  expect(truncateRecapSummary(whole)).toBe(whole);
  expect(truncateRecapSummary(`${whole}!`)).toBe(`${'😀'.repeat(239)}…`);
  expect([...truncateRecapSummary('会'.repeat(111))]).toHaveLength(110);
});

it.each([
  [1, '1 min'],
  [59.4, '59 mins'],
  [59.5, '1 hr'],
  [120, '2 hrs'],
  [125, '2h 5m'],
])('says how long %d minutes are', (minutes, text) => expect(durationRecapStat(minutes)).toBe(text));

it('counts what a recap holds', () => {
  expect([recapStatFromVM({ kind: 'topics', value: 1 }), recapStatFromVM({ kind: 'tasks', value: 3 })]).toEqual(['1 topic', '3 tasks']);
});

/*
 * Checks how a routine's schedule turns into actual times and into words. The first two tests feed
 * moments and a time zone to `nextTime`, `lastTime` and `begun`, with both functions for finding
 * times held against each other. The other two compare the sentences of `describeWhen`, in
 * English, and of `whenIn`, in a given language, letter for letter. The tables share the constants
 * below, and no case depends on another or on the real clock.
 */
import { expect, it } from 'vitest';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { describeWhen, type When, whenIn } from './plan.ts';
import { begun, lastTime, nextTime, type Schedule } from './schedule.ts';

/**
 * Equal to UTC in winter and an hour ahead in summer, so 8:00 there is 08:00Z in January but
 * 07:00Z after the change in March.
 */
const ZONE = 'Europe/Lisbon';
/**
 * Weekdays count from 0 for Sunday, and times are minutes after midnight: 480 is 8:00.
 */
const WEEKDAYS: Schedule = { weekdays: [1, 2, 3, 4, 5], times: [480] };
const ALL_DAYS = [0, 1, 2, 3, 4, 5, 6];
/**
 * The end is left out: `every(60, 540, 1020)` gives eight times, 540 to 960, which is why the
 * texts end at 4:00 pm and not at 5:00 pm.
 */
const every = (minutes: number, from = 0, to = 1440) => Array.from({ length: (to - from) / minutes }, (_, at) => from + at * minutes);

it.each<[string, Schedule, after: string, next: string]>([
  ['later on the same day', WEEKDAYS, '2026-12-30T07:00Z', '2026-12-30T08:00Z'],
  ['on the next day when the hour has passed', WEEKDAYS, '2026-12-30T08:00Z', '2026-12-31T08:00Z'],
  ['after the weekend', WEEKDAYS, '2027-01-01T09:00Z', '2027-01-04T08:00Z'],
  ['at the same hour after the change to summer time', WEEKDAYS, '2027-03-26T12:00Z', '2027-03-29T07:00Z'],
  ['at the next of several times', { weekdays: ALL_DAYS, times: [480, 1110] }, '2026-12-30T08:00Z', '2026-12-30T18:30Z'],
  ['on the first of the next month', { monthDays: [1], times: [480] }, '2027-01-01T08:00Z', '2027-02-01T08:00Z'],
  ['on the last day of a short month', { monthDays: [31], times: [480] }, '2027-01-31T08:00Z', '2027-02-28T08:00Z'],
  ['an hour later where the clocks leave its hour out', { weekdays: [0], times: [90] }, '2027-03-27T12:00Z', '2027-03-28T01:30Z'],
  ['on the first Monday of the next month', { weekdays: [1], places: [1], times: [480] }, '2027-01-04T08:00Z', '2027-02-01T08:00Z'],
  ['on the last Friday of a month', { weekdays: [5], places: [5], times: [480] }, '2027-01-01T08:00Z', '2027-01-29T08:00Z'],
  ['two weeks later', { weekdays: [5], everyOther: 1, times: [480] }, '2027-01-08T08:00Z', '2027-01-22T08:00Z'],
])('runs next %s', (_, schedule, after, next) => {
  // Schedules reckon in seconds, `Date` in milliseconds.
  const time = nextTime(schedule, Date.parse(after) / 1000, ZONE);
  expect(new Date(time * 1000)).toEqual(new Date(next));
  // A planned time counts as its own last time, whereas `nextTime` looks strictly later.
  expect(lastTime(schedule, time, ZONE)).toBe(time);
  // A second earlier, the last time must not lie after the start, or `nextTime` would have skipped
  // one in between.
  expect(lastTime(schedule, time - 1, ZONE)).toBeLessThanOrEqual(Date.parse(after) / 1000);
});

it('begins with the next day what is done every other week', () => {
  // Two Wednesdays a week apart: a fixed choice of even or odd weeks would fail for one of them.
  for (const day of ['2026-12-30', '2027-01-06']) {
    const now = Date.parse(`${day}T12:00Z`) / 1000;
    const next = nextTime(begun({ weekdays: [5], everyOther: 'next', times: [480] }, now, ZONE), now, ZONE);
    // From Wednesday noon to Friday 8:00 it is 12 + 24 + 8 hours.
    expect(next - now).toBe(44 * 3600);
  }
});

// Day 31 and place 5 read as the last one, and weekdays are told in order even if given as `[4,
// 1]`.
it.each<[string, When]>([
  ['Weekdays at 9:00 am', { weekdays: [1, 2, 3, 4, 5], times: [540] }],
  ['Every day at 12:00 pm', { weekdays: ALL_DAYS, times: [720] }],
  ['Mondays and Thursdays at 8:30 am and 6:00 pm', { weekdays: [4, 1], times: [510, 1080] }],
  ['Every 2 hours', { weekdays: ALL_DAYS, times: every(120) }],
  ['Weekdays every hour from 9:00 am to 4:00 pm', { weekdays: [1, 2, 3, 4, 5], times: every(60, 540, 1020) }],
  ['On the 1st and 22nd of each month at 8:00 am', { monthDays: [1, 22], times: [480] }],
  ['On the last day of each month at 8:00 am', { monthDays: [31], times: [480] }],
  ['Every other Monday and Friday at 8:00 am', { weekdays: [1, 5], everyOther: 0, times: [480] }],
  ['On the second and last Tuesday of each month at 8:00 am', { weekdays: [2], places: [2, 5], times: [480] }],
  ['After each meeting', 'after-meetings'],
  ['10 minutes before each Anna meeting', { side: 'before', about: 'Anna', lead: 10 }],
  ['After each back class', { side: 'after', about: 'back class' }],
  ['', 'while-listening'],
])('says “%s”', (text, when) => {
  expect(describeWhen(when)).toBe(text);
});

// Clock times keep their am and pm in every language here; only the words around them change.
it.each<[UiLanguageCode, When, string]>([
  ['de', { weekdays: [1, 2, 3, 4, 5], times: [540] }, 'Werktags um 9:00 am'],
  ['de', { weekdays: [1, 4], times: [510, 1080] }, 'Jeden Montag und Donnerstag um 8:30 am und 6:00 pm'],
  ['de', { monthDays: [1, 31], times: [480] }, 'Am 1. und letzten Tag jedes Monats um 8:00 am'],
  ['de', { side: 'before', about: 'Anna', lead: 10 }, '10 Minuten vor jedem Meeting zu „Anna“'],
  ['fr', { monthDays: [1], times: [480] }, 'Le 1er de chaque mois à 8:00 am'],
  ['it', { weekdays: [0], places: [1], times: [480] }, 'Ogni mese, prima domenica, 8:00 am'],
  ['pt-BR', { weekdays: [2], places: [2, 5], times: [480] }, 'Todo mês, segunda e última terça-feira, 8:00 am'],
  ['ja', { weekdays: [1], times: [480] }, '毎週月曜日8:00 am'],
  ['ja', { weekdays: ALL_DAYS, times: every(60, 540, 1020) }, '9:00 amから4:00 pmまで1時間ごと'],
  ['zh-Hans', { weekdays: [1, 4], times: [480] }, '每周一和周四8:00 am'],
  ['ko', 'before-meetings', '회의 1시간 전마다'],
  ['ja', 'while-listening', ''],
])('says in %s when it works: %j', (language, when, text) => {
  expect(whenIn(language, when)).toBe(text);
});

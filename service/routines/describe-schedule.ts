/*
 * Puts a schedule into one phrase in the given language. describeSchedule takes the days from
 * describeDays, and tells the times either as a list or, where many lie evenly apart, as an
 * interval with its first and last time. Phrases are nested: a finished piece is handed to say as
 * a value for the next text, so word order stays with the translations. Weekdays count from 0 for
 * Sunday, times in minutes since midnight.
 */
import { writeDay } from '../../common/i18n/day-of-month.ts';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { say } from '../i18n/texts.ts';
import { capitalized } from '../language/wording.ts';
import type { Schedule } from './schedule.ts';

/** When a routine works that goes by the clock, in any language. */

const MOST_TIMES_TOLD = 3;
const DAY_MINUTES = 24 * 60;
/**
 * This date was a Sunday, so adding a weekday's number in days gives a date with that weekday.
 */
const SUNDAY = Date.UTC(2023, 0, 1);
const DAY_MS = DAY_MINUTES * 60_000;

const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });
const ENDINGS: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };

const PLACES = ['routine.when.place1', 'routine.when.place2', 'routine.when.place3', 'routine.when.place4', 'routine.when.place5'] as const;
/** "primo martedì", but "prima domenica" */
const FEMININE_DAYS: Partial<Record<UiLanguageCode, readonly number[]>> = { it: [0], 'pt-BR': [1, 2, 3, 4, 5] };

/** From Sunday on. */
const dayNames = new Map<UiLanguageCode, readonly string[]>();
function dayNamesIn(language: UiLanguageCode): readonly string[] {
  const known = dayNames.get(language);
  if (known) return known;
  // The zone has to be UTC because the sample dates are midnights in UTC; a zone further west
  // would name the day before.
  const format = new Intl.DateTimeFormat(language, { weekday: /^zh/.test(language) ? 'short' : 'long', timeZone: 'UTC' });
  const names = Array.from({ length: 7 }, (_, day) => format.format(SUNDAY + day * DAY_MS));
  dayNames.set(language, names);
  return names;
}

const listIn = (language: UiLanguageCode, parts: readonly string[]): string => new Intl.ListFormat(language).format(parts);

function describeMonthDay(day: number, language: UiLanguageCode): string {
  if (day === 31) return say('routine.when.lastDay', {}, language);
  // English endings follow the plural rules: 21 is “one” and gets “st”, while 11 is “other” and
  // gets “th”.
  const number = language === 'en' ? `${day}${ENDINGS[ordinals.select(day)] ?? 'th'}` : writeDay(day, language);
  return say('routine.when.dayOfMonth', { day: number }, language);
}

function describePlace(place: number, weekdays: readonly number[], language: UiLanguageCode): string {
  const key = PLACES[place - 1];
  // A text may hold two forms parted by a slash; without one, the single form serves for both. The
  // first of the sorted weekdays decides between them.
  const [masculine = '', feminine = masculine] = key ? say(key, {}, language).split('/') : [];
  return FEMININE_DAYS[language]?.includes(weekdays[0] ?? -1) ? feminine : masculine;
}

function describeDays({ weekdays, monthDays = [], places, everyOther }: Schedule, language: UiLanguageCode): string {
  const list = (parts: readonly string[]) => listIn(language, parts);
  if (!weekdays) return say('routine.when.ofMonth', { days: list(monthDays.map((day) => describeMonthDay(day, language))) }, language);
  // Puts Monday first and Sunday last: 1 is ranked 0, and 0 is ranked 6. The keys of known rely on
  // this order, so the weekdays 0 and 6 read “60”.
  const sorted = weekdays.toSorted((a, b) => ((a + 6) % 7) - ((b + 6) % 7));
  const names = sorted.map((day) => dayNamesIn(language)[day] ?? '');
  const days = list(names);
  if (places) {
    const placed = { places: list(places.map((place) => describePlace(place, sorted, language))), days };
    return say('routine.when.ofMonth', { days: say('routine.when.placedDay', placed, language) }, language);
  }
  if (everyOther !== undefined) return say('routine.when.everyOther', { days }, language);
  const known = { '1234560': 'routine.when.everyDay', '12345': 'routine.when.weekdays', '60': 'routine.when.weekends' } as const;
  const key = known[sorted.join('') as keyof typeof known];
  return key
    ? say(key, {}, language)
    : say('routine.when.everyWeek', { days: list(names.map((day) => say('routine.when.day', { day }, language))) }, language);
}

/** The same in all languages, as on all pages. */
function describeTime(minutes: number): string {
  // 0 gives 12:00 am and 810 gives 1:30 pm. The remainder is 0 at midnight and at noon, where 12
  // takes its place.
  const hour = Math.floor(minutes / 60);
  return `${hour % 12 || 12}:${String(minutes % 60).padStart(2, '0')} ${hour < 12 ? 'am' : 'pm'}`;
}

/** The minutes between many times, where these are always the same. */
function stepOf(times: readonly number[]): number | undefined {
  const [first = 0, second = 0] = times;
  // The first two times set the step that the others must keep: 540, 600, 660 and 720 give 60.
  // Three times or fewer give no step and are listed singly.
  const step = second - first;
  return times.length > MOST_TIMES_TOLD && times.every((time, index) => time === first + index * step) ? step : undefined;
}

/** "Weekdays at 9:00 am" */
export function describeSchedule(schedule: Schedule, language: UiLanguageCode): string {
  const { times } = schedule;
  const days = describeDays(schedule, language);
  const onDays = (times: string) => capitalized(say('routine.when.daysAndTimes', { days, times }, language));
  const step = stepOf(times);
  if (step === undefined) return onDays(say('routine.when.at', { times: listIn(language, times.map(describeTime)) }, language));
  const every =
    step % 60
      ? say('routine.when.everyMinutes', { count: step }, language)
      : say('routine.when.everyHours', { count: step / 60 }, language);
  // Eight times that lie 180 minutes apart fill the 1440 of a day, so the span with its first and
  // last time is left out.
  const isAroundClock = times.length * step === DAY_MINUTES;
  const span = { every, from: describeTime(times[0] ?? 0), until: describeTime(times.at(-1) ?? 0) };
  const told = isAroundClock ? every : say('routine.when.span', span, language);
  // An interval that holds every day is told without the days.
  return days === say('routine.when.everyDay', {}, language) ? capitalized(told) : onDays(told);
}

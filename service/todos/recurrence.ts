import { anyOf, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { capitalized, listed } from '../language/wording.ts';

/**
 * How often a to-do comes again, in the words that people read: "weekly", "Every 3 months", "Every other Friday", "Tuesdays and Fridays",
 * "First Monday of the month". They are stored so, and read back here. The dialog of the pages offers the plainest of them, and leaves the
 * others as they are.
 */

interface Rule {
  /** How far it is from one time to the next that may count. */
  readonly months: number;
  readonly days: number;
  /** Whether it comes on such a day. */
  readonly isOn?: (day: Date) => boolean;
  /** Whether it comes so many days after another time, which may have been moved by a few. */
  readonly isFar?: (days: number) => boolean;
}

type Groups = Readonly<Record<string, string | undefined>>;

const UNITS: Readonly<Record<string, Rule>> = {
  ...{ day: { months: 0, days: 1 }, week: { months: 0, days: 7 }, month: { months: 1, days: 0 }, year: { months: 12, days: 0 } },
};
const PLAIN: Readonly<Record<string, string>> = { day: 'daily', week: 'weekly', month: 'monthly', year: 'yearly' };
const PLACES = [...ORDINALS.slice(0, 4), 'last'];
const DAY = anyOf(WEEKDAYS);
const EACH_WEEK = ['other', ...ORDINALS.slice(2, 4)];

const numberOf = (weekday = '') => WEEKDAYS.indexOf(weekday.toLowerCase().replace(/s$/, ''));
/** As people count them, from Monday on. */
const fromMonday = (weekday: number) => (weekday + 6) % 7;

const isAtPlace = (day: Date, place: string) =>
  place === 'last'
    ? new Date(day.getFullYear(), day.getMonth(), day.getDate() + 7).getMonth() !== day.getMonth()
    : Math.ceil(day.getDate() / 7) === PLACES.indexOf(place) + 1;

/** "Mondays to Saturdays", "Tuesdays and Fridays" */
function weekdaysIn(words: string): readonly number[] {
  const named = words.split(/, | and | to /).map(numberOf);
  const [first = 0, last = 0] = named;
  return words.includes(' to ') ? Array.from({ length: ((last - first + 7) % 7) + 1 }, (_, more) => (first + more) % 7) : named;
}

const onDays = (weekdays: readonly number[]): Rule => ({ months: 0, days: 1, isOn: (day) => weekdays.includes(day.getDay()) });

const RULES: readonly (readonly [words: RegExp, rule: (groups: Groups) => Rule | undefined])[] = [
  ...Object.entries(PLAIN).map(([unit, words]) => [new RegExp(`^${words}$`), () => UNITS[unit]] as const),
  [/^weekdays$/, () => onDays([1, 2, 3, 4, 5])],
  [
    /^every (?<count>[1-9]\d{0,2}) (?<unit>day|week|month|year)s$/i,
    ({ count, unit = '' }) => {
      const { months = 0, days = 0 } = UNITS[unit] ?? {};
      return { months: months * Number(count), days: days * Number(count) };
    },
  ],
  [
    new RegExp(`^every (?<which>${anyOf(EACH_WEEK)}) (?<day>${DAY})$`, 'i'),
    ({ which = '', day }) => {
      const weeks = EACH_WEEK.indexOf(which) + 2;
      return { ...onDays([numberOf(day)]), isFar: (days) => days > 3 && Math.round(days / 7) % weeks === 0 };
    },
  ],
  [
    new RegExp(`^(?<place>${anyOf(PLACES)}) (?<day>${DAY}) of the month$`, 'i'),
    ({ place = '', day }) => ({
      ...{ months: 0, days: 1, isFar: (days) => days > 14 },
      isOn: (date) => date.getDay() === numberOf(day) && isAtPlace(date, place.toLowerCase()),
    }),
  ],
  [new RegExp(`^(?<days>${DAY}s(?:(?:, ${DAY}s)* and ${DAY}s| to ${DAY}s)?)$`, 'i'), ({ days = '' }) => onDays(weekdaysIn(days))],
];

function ruleOf(recurrence: string): Rule | undefined {
  for (const [words, rule] of RULES) {
    const match = words.exec(recurrence);
    if (match) return rule(match.groups ?? {});
  }
  return undefined;
}

/** "Every 2 weeks"; "weekly" for every one of them. */
export const everySo = (count: number, unit: string): string => (count === 1 && PLAIN[unit]) || `Every ${count} ${unit}s`;

/** "Every other Friday"; nothing for more weeks than anybody says so. */
export function everyFew(weeks: number, weekday: string): string | undefined {
  const which = EACH_WEEK[weeks - 2];
  return which && `Every ${which} ${capitalized(weekday.toLowerCase())}`;
}

/** "First Monday of the month" */
export const onceAMonth = (place: string, weekday: string): string =>
  `${capitalized(place.toLowerCase())} ${capitalized(weekday.toLowerCase())} of the month`;

/** "Tuesdays and Fridays", "Mondays to Saturdays", in the order of the week. */
export function onWeekdays(names: readonly string[]): string {
  const days = [...new Set(names.map(numberOf))].toSorted((one, other) => fromMonday(one) - fromMonday(other));
  const [first = 0, last = 0] = [days[0], days.at(-1)];
  const isRow = days.length > 2 && fromMonday(last) - fromMonday(first) === days.length - 1;
  if (days.length === 7) return 'daily';
  if (isRow && days.length === 5 && first === 1) return 'weekdays';
  const said = (isRow ? [first, last] : days).map((day) => `${capitalized(WEEKDAYS[day] ?? '')}s`);
  return isRow ? said.join(' to ') : listed(said);
}

/** A to-do that was missed for longer doesn't come again. */
const MOST_MISSED = 10_000;

/** At the same time of the day. The 31st becomes the last day of a shorter month. */
function later(first: Date, months: number, days: number): Date {
  const [year, month] = [first.getFullYear(), first.getMonth() + months];
  const day = Math.min(first.getDate(), new Date(year, month + 1, 0).getDate()) + days;
  return new Date(year, month, day, first.getHours(), first.getMinutes(), first.getSeconds());
}

/** The times at which something that repeats is due after its first deadline, at the same time of the day. All in seconds. */
function* timesAfter(deadline: number, recurrence: string): Generator<number> {
  const rule = ruleOf(recurrence);
  if (!rule) return;
  const { months, days, isOn = () => true, isFar = () => true } = rule;
  const first = new Date(deadline * 1000);
  for (let count = 1; count <= MOST_MISSED; count++) {
    const time = later(first, months * count, days * count);
    if (isOn(time) && isFar(days * count)) yield time.getTime() / 1000;
  }
}

/** When something that repeats is due again: the first time after `after`. */
export function nextDeadline(deadline: number, recurrence: string, after: number): number | undefined {
  for (const time of timesAfter(deadline, recurrence)) if (time > after) return time;
  return undefined;
}

/** When something was due last, up to `until`. */
export function lastDeadline(deadline: number, recurrence: string, until: number): number {
  let last = deadline;
  for (const time of timesAfter(deadline, recurrence)) {
    if (time > until) break;
    last = time;
  }
  return last;
}

/** No weekday of a month is further away. */
const LONGEST_WAIT = 35;

/** "Every weekday at 9", said on a Friday evening, begins on Monday. */
export function firstDeadline(deadline: number, recurrence: string): number {
  const { isOn } = ruleOf(recurrence) ?? {};
  const days = Array.from({ length: isOn ? LONGEST_WAIT + 1 : 0 }, (_, wait) => later(new Date(deadline * 1000), 0, wait));
  return (days.find((day) => isOn?.(day))?.getTime() ?? deadline * 1000) / 1000;
}

/** As a sentence goes on after "It repeats". */
export const inWords = (recurrence: string): string =>
  recurrence
    .replace(/^every/i, 'every')
    .replace(new RegExp(`^(?=weekdays|${DAY}s)`, 'i'), 'on ')
    .replace(new RegExp(`^${anyOf(PLACES)}(?= )`, 'i'), (place) => `on the ${place.toLowerCase()}`);

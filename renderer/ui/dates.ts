import { i18n } from '../../common/i18n/i18n.ts';

/**
 * How Zelu writes times: the clock always in the English 12-hour form, the date around it in the user's language.
 * Moments come as seconds or as milliseconds since 1970.
 */

/** Anything above is in milliseconds: as seconds it would lie beyond any real date. */
const LARGEST_SECONDS = 1e12;

export const toMilliseconds = (timestamp: number) => (timestamp > LARGEST_SECONDS ? timestamp : timestamp * 1000);

/** Some numbers lie beyond every calendar, and can't be written as a time. */
export const isMoment = (timestamp: unknown): timestamp is number =>
  typeof timestamp === 'number' && !Number.isNaN(new Date(toMilliseconds(timestamp)).getTime());

export function formatDurationCompact(totalSeconds: number): string {
  const total = Number.isFinite(totalSeconds) ? Math.max(0, Math.floor(totalSeconds)) : 0;
  const [hours, minutes, seconds] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  if (hours > 0) return minutes > 0 ? `${hours}h ${minutes}m` : `${hours}h`;
  if (minutes > 0) return seconds > 0 ? `${minutes}m ${seconds}s` : `${minutes}m`;
  return `${seconds}s`;
}

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Making a formatter takes twenty times as long as using it, so each is made once. */
export function dateFormatter(locale: string | undefined, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = `${locale}${JSON.stringify(options)}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, options);
    formatters.set(key, formatter);
  }
  return formatter;
}

/** The name of the month alone. */
export function formatMonth(date: Date, locale: string): string {
  // The long form in simplified Chinese spells out the number, which no day in digits may follow.
  const month = locale.startsWith('zh') ? 'short' : 'long';
  return dateFormatter(locale, { month, timeZone: 'UTC' }).format(date);
}

// The clock

export interface ClockOptions {
  /** An IANA name; the local zone without one. */
  readonly timeZone?: string;
}

const inZone = ({ timeZone }: ClockOptions) => ({ timeZone: timeZone || undefined });

export const clockFormatter = (timeZone?: string) =>
  dateFormatter('en-US', { hour: 'numeric', minute: '2-digit', hourCycle: 'h12', ...inZone({ timeZone }) });

export interface ClockParts {
  readonly time: string;
  readonly period: string;
}

export function formatClockParts(date: Date, { timeZone }: ClockOptions = {}): ClockParts {
  const parts = clockFormatter(timeZone).formatToParts(date);
  const partOf = (type: Intl.DateTimeFormatPartTypes) => parts.find((part) => part.type === type)?.value ?? '';
  return { time: `${partOf('hour')}:${partOf('minute')}`, period: partOf('dayPeriod').toLowerCase() };
}

export function formatClock(date: Date, options?: ClockOptions): string {
  const { time, period } = formatClockParts(date, options);
  return `${time} ${period}`;
}

export function formatClockRange(start: Date, end: Date, options?: ClockOptions): string {
  const [from, to] = [formatClockParts(start, options), formatClockParts(end, options)];
  return `${from.time}${from.period === to.period ? '' : ` ${from.period}`} – ${to.time} ${to.period}`;
}

/** The date as the locale writes it before a time, then the clock. */
export function formatDateWithClock(
  date: Date,
  locale?: string,
  dateOptions: Intl.DateTimeFormatOptions = {},
  options: ClockOptions = {},
): string {
  const time: Intl.DateTimeFormatOptions = dateOptions.dateStyle ? { timeStyle: 'short' } : { hour: 'numeric', minute: '2-digit' };
  const parts = dateFormatter(locale, { ...dateOptions, ...inZone(options), ...time }).formatToParts(date);
  const clockAt = parts.findIndex(({ type }) => type === 'hour' || type === 'dayPeriod');
  const day = clockAt < 0 ? parts : parts.slice(0, clockAt);
  return day.map(({ value }) => value).join('') + formatClock(date, options);
}

// Recaps

export interface RecapIntervalOptions extends ClockOptions {
  readonly now?: Date;
  readonly locale?: string;
  /** The word for today in that locale. */
  readonly today: string;
}

export function formatRecapInterval(start: Date | undefined, end: Date | undefined, options: RecapIntervalOptions): string {
  const { now = new Date(), locale, today } = options;
  const dayOf = (date: Date) =>
    dateFormatter('en-US', { year: 'numeric', month: 'numeric', day: 'numeric', ...inZone(options) }).format(date);
  const yearOf = (date: Date) => dateFormatter('en-US', { year: 'numeric', ...inZone(options) }).format(date);
  const isToday = (date: Date) => dayOf(date) === dayOf(now);
  const labelOf = (date: Date) => {
    if (isToday(date)) return today;
    const year = yearOf(date) === yearOf(now) ? undefined : 'numeric';
    return dateFormatter(locale, { month: 'short', day: 'numeric', year, ...inZone(options) }).format(date);
  };
  const clockOf = (date: Date) => formatClock(date, options);
  const withDay = (date: Date) => `${labelOf(date)} ${clockOf(date)}`;
  const withDayUnlessToday = (date: Date) => (isToday(date) ? clockOf(date) : withDay(date));

  const [from, to] = [start, end].map((date) => (date && Number.isFinite(date.getTime()) ? date : undefined));
  if (from && to) return dayOf(from) === dayOf(to) ? `${withDayUnlessToday(from)} - ${clockOf(to)}` : `${withDay(from)} - ${withDay(to)}`;
  const only = from ?? to;
  return only ? withDayUnlessToday(only) : '';
}

// Settings

/** A day in the user's language. What is no date is shown as it is. */
export function formatDate(value: number | string | Date | null | undefined): string {
  if (value === null || value === undefined || value === '') return i18n.t('settings.value.notSet');
  const date = new Date(typeof value === 'number' ? toMilliseconds(value) : value);
  if (Number.isNaN(date.getTime())) return String(value);
  return dateFormatter(i18n.language, { day: 'numeric', month: 'short', year: 'numeric' }).format(date);
}

export type StatusTone = 'danger' | 'warning' | 'neutral' | 'success';

/** The first that matches counts: "inactive" contains "active". */
const STATUS_TONES: readonly [RegExp, StatusTone][] = [
  [/failed|error|cancel/i, 'danger'],
  [/pending|reauth|expired/i, 'warning'],
  [/disconnected|not_connected|inactive/i, 'neutral'],
  [/active|connected|ready|ok/i, 'success'],
];

export function statusTone(status: string | null | undefined): StatusTone {
  return STATUS_TONES.find(([words]) => words.test(status ?? ''))?.[1] ?? 'neutral';
}

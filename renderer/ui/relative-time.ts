import { i18n } from '../../common/i18n/i18n.ts';
import { wordGap } from '../../common/i18n/languages.ts';
import { type ClockOptions, dateFormatter, formatClock, toMilliseconds } from './dates.ts';

/** How long ago something was, or when it will be, in few words. */

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** Earlier times of the same day are told by the clock. */
const CLOCK_AFTER_HOURS = 6;

export interface RelativeTimeOptions extends ClockOptions {
  /** For a missing time, which else is the empty text. */
  readonly fallback?: 'justNow';
}

export function formatRelativeTime(
  timestamp: number,
  locale: string | undefined,
  now = Date.now(),
  { fallback, timeZone }: RelativeTimeOptions = {},
): string {
  if (!Number.isFinite(timestamp) || timestamp <= 0) return fallback === 'justNow' ? i18n.t('common.justNow') : '';
  const date = new Date(toMilliseconds(timestamp));
  const age = now - date.getTime();
  if (age < MINUTE_MS) return i18n.t('common.justNow');
  if (age < HOUR_MS) return formatRelative(-Math.floor(age / MINUTE_MS), 'minute', locale);
  const days = calendarDaysAgo(date, now, timeZone);
  if (days === 1) return i18n.t('common.yesterday');
  if (days > 1) return formatShortDate(date, locale, now, timeZone);
  const hours = Math.floor(age / HOUR_MS);
  return hours < CLOCK_AFTER_HOURS ? formatRelative(-hours, 'hour', locale) : formatClock(date, { timeZone });
}

/** When something is due: the day, in words where it is near, and the clock. */
export function formatDeadline(timestamp: number, locale: string | undefined, now = Date.now()): string {
  const date = new Date(toMilliseconds(timestamp));
  return joinClock(formatNearDay(date, locale, now), date, locale);
}

/** A day and the clock behind it. */
export const joinClock = (day: string, date: Date, locale = ''): string =>
  `${day}${/^(ja|ko|zh)\b/.test(locale) ? '' : ','} ${formatClock(date)}`;

/** The day as a text begins with it, in words where it is near: "Tomorrow", "Mar 4". */
export function formatNearDay(date: Date, locale: string | undefined, now: number, timeZone?: string): string {
  const days = -calendarDaysAgo(date, now, timeZone);
  const day = Math.abs(days) > 1 ? formatShortDate(date, locale, now, timeZone) : formatRelative(days, 'day', locale);
  return `${day.charAt(0).toLocaleUpperCase(locale)}${day.slice(1)}`;
}

/** Month and day, with the year when it isn't this one. */
export function formatShortDate(date: Date, locale: string | undefined, now: number, timeZone?: string): string {
  const isThisYear = dayOf(date, timeZone).getUTCFullYear() === dayOf(now, timeZone).getUTCFullYear();
  const year = isThisYear ? undefined : 'numeric';
  return dateFormatter(locale, { month: 'short', day: 'numeric', year, timeZone }).format(date);
}

/** 0 for today, 1 for yesterday, whatever the time of the day. */
export function calendarDaysAgo(date: Date, now: number, timeZone?: string): number {
  return (dayOf(now, timeZone).getTime() - dayOf(date, timeZone).getTime()) / DAY_MS;
}

/** The calendar day, as the moment at which it begins in UTC. */
export function dayOf(date: Date | number, timeZone?: string): Date {
  // Swedish writes a day as "2025-03-05". The formatter is slow, and only needed for other zones than the computer's.
  if (timeZone) return new Date(dateFormatter('sv', { year: 'numeric', month: '2-digit', day: '2-digit', timeZone }).format(date));
  const local = new Date(date);
  return new Date(Date.UTC(local.getFullYear(), local.getMonth(), local.getDate()));
}

/** "2m ago", "yesterday". The browser sets a blank behind some Chinese and Japanese numbers, where the tables have none. */
export function formatRelative(value: number, unit: Intl.RelativeTimeFormatUnit, locale?: string): string {
  const text = relativeFormatter(locale).format(value, unit);
  return locale && !wordGap(locale) ? text.replaceAll(' ', '') : text;
}

const formatters = new Map<string | undefined, Intl.RelativeTimeFormat>();

function relativeFormatter(locale: string | undefined): Intl.RelativeTimeFormat {
  let formatter = formatters.get(locale);
  if (!formatter) {
    formatter = new Intl.RelativeTimeFormat(locale, { style: relativeStyle(locale), numeric: 'auto' });
    formatters.set(locale, formatter);
  }
  return formatter;
}

/** "5m ago" is plain English, but the shortest form of other languages may be "-5 min". */
const relativeStyle = (locale = '') => (/^en\b/.test(locale) ? 'narrow' : 'short');

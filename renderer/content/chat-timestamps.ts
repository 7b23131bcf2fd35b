import { i18n } from '../../common/i18n/i18n.ts';
import { formatClock, isMoment, toMilliseconds } from '../ui/dates.ts';
import { calendarDaysAgo, formatDeadline, formatRelativeTime, formatShortDate, joinClock } from '../ui/relative-time.ts';

/** When a message was written: the day, unless it is today, and the clock. */
export function formatChatTimestamp(timestamp: number, locale: string | undefined, now = Date.now()): string {
  if (!Number.isFinite(timestamp) || timestamp <= 0) return '';
  const date = new Date(toMilliseconds(timestamp));
  const days = calendarDaysAgo(date, now);
  if (days === 0) return formatClock(date);
  if (days === 1) return `${i18n.t('common.yesterday')} ${formatClock(date)}`;
  return joinClock(formatShortDate(date, locale, now), date, locale);
}

const MINUTE_MS = 60_000;
const NUMERIC_CARD_TIMESTAMP = /^\d{10,13}$/;

/** Cards give a time in seconds or milliseconds, as a number or in digits, or else in words that are shown as they are. */
export function formatChatCardTimestamp(value: unknown, locale: string | undefined, now = Date.now()): string {
  const text = typeof value === 'string' ? value.trim() : '';
  const timestamp = NUMERIC_CARD_TIMESTAMP.test(text) ? Number(text) : value;
  if (!isMoment(timestamp)) return text;
  return toMilliseconds(timestamp) - now < MINUTE_MS ? formatRelativeTime(timestamp, locale, now) : formatDeadline(timestamp, locale, now);
}

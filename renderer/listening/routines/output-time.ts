import { i18n } from '../../../common/i18n/i18n.ts';
import { dateFormatter, formatClock, toMilliseconds } from '../../ui/dates.ts';
import { calendarDaysAgo } from '../../ui/relative-time.ts';

const JUST_NOW_MS = 60_000;

/** When a routine has last found something, in as few letters as say it. */
export function outputTimeLabel(createdAt: number, locale: string, now: number): string {
  const date = new Date(toMilliseconds(createdAt));
  if (now - date.getTime() < JUST_NOW_MS) return i18n.t('common.justNow');
  const days = calendarDaysAgo(date, now);
  if (days === 0) return formatClock(date);
  if (days === 1) return i18n.t('common.yesterday');
  return dateFormatter(locale, { month: 'short', day: 'numeric' }).format(date);
}

import { i18n } from '../../../common/i18n/i18n.ts';
import { dateFormatter, formatClock, toMilliseconds } from '../../ui/dates.ts';

const JUST_NOW_MS = 60_000;

const isSameDay = (a: Date, b: Date) => a.toDateString() === b.toDateString();

/** When a routine has last found something, in as few letters as say it. */
export function outputTimeLabel(createdAt: number, locale: string, now: number): string {
  const date = new Date(toMilliseconds(createdAt));
  const today = new Date(now);
  if (now - date.getTime() < JUST_NOW_MS) return i18n.t('common.justNow');
  if (isSameDay(date, today)) return formatClock(date);
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1);
  if (isSameDay(date, yesterday)) return i18n.t('common.yesterday');
  return dateFormatter(locale, { month: 'short', day: 'numeric' }).format(date);
}

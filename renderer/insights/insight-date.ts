import { i18n } from '../../common/i18n/i18n.ts';
import { textOf } from '../../common/loose-values.ts';
import { dateFormatter } from '../ui/dates.ts';

/** The day on which an insight was found, such as "03/07". The server gives its time in seconds, or else a text of its own. */
export function insightDateLabel(createdAt: unknown, fallback: unknown): string {
  const date = new Date(typeof createdAt === 'number' ? createdAt * 1000 : Number.NaN);
  if (Number.isNaN(date.getTime())) return textOf(fallback);
  const locale = i18n.resolvedLanguage || i18n.language || undefined;
  return dateFormatter(locale, { month: '2-digit', day: '2-digit' }).format(date);
}

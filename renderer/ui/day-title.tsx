import { useTranslation } from 'react-i18next';
import { writeDay } from '../../common/i18n/day-of-month.ts';

/** A day with its month, in the order of the language. The day stands out. */
export function DayTitle({ day, month }: { day: string; month: string }) {
  const { t, i18n } = useTranslation();
  const [before, number, after] = t('forYou.calendar.day', { day: writeDay(day, i18n.language), month }).split('*');
  return (
    <>
      {before}
      <strong>{number}</strong>
      {after}
    </>
  );
}

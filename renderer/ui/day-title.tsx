import { useTranslation } from 'react-i18next';

/** A day with its month, in the order of the language. The day stands out. */
export function DayTitle({ day, month }: { day: string; month: string }) {
  const { t } = useTranslation();
  const [before, number, after] = t('forYou.calendar.day', { day, month }).split('*');
  return (
    <>
      {before}
      <strong>{number}</strong>
      {after}
    </>
  );
}

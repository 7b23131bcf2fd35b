import { useTranslation } from 'react-i18next';

/** Where the first of a month isn't a mere 1, which the browser's own dates don't know. */
const FIRST_DAYS: Readonly<Record<string, string>> = { fr: '1er', 'pt-BR': '1º' };

/** The day of a month, as the language writes it before or behind the month. */
export const writeDay = (day: string, language: string): string => (day === '1' && FIRST_DAYS[language]) || day;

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

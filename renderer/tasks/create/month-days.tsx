import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { dateFormatter } from '../../ui/dates.ts';
import styles from './month-days.module.css';

/** Days have no time zone, and are counted in one without changes of the clock. */
const dayOf = (year: number, month: number, day: number) => new Date(Date.UTC(year, month, day));
const toField = (day: Date) => day.toISOString().slice(0, 10);

/** Not every engine tells it. */
interface LocaleWithWeeks extends Intl.Locale {
  getWeekInfo?(): { readonly firstDay: number };
}

/** From 1 for Monday to 7. */
const firstWeekday = (language: string) => (new Intl.Locale(language) as LocaleWithWeeks).getWeekInfo?.().firstDay ?? 1;

/** One day for each column: the first day of 2024 was a Monday. */
const weekdaysOf = (start: number) => Array.from({ length: 7 }, (_, index) => dayOf(2024, 0, start + index));

/** The days of a month in weeks, with gaps before the first. */
function daysOf(first: Date, start: number): readonly (Date | undefined)[] {
  const [year, month] = [first.getUTCFullYear(), first.getUTCMonth()];
  const gaps = (first.getUTCDay() - start + 7) % 7;
  const length = dayOf(year, month + 1, 0).getUTCDate();
  return [...Array(gaps).fill(undefined), ...Array.from({ length }, (_, index) => dayOf(year, month, index + 1))];
}

export interface MonthDaysProps {
  /** As a field for dates holds it. */
  value: string;
  onChoose(date: string): void;
}

/** Chooses a day by mouse. With the keyboard, the field beside it is quicker than a walk through a month. */
export function MonthDays({ value, onChoose }: MonthDaysProps) {
  const { t, i18n } = useTranslation();
  // A month is turned to only until another day is chosen.
  const [turned, setTurned] = useState({ from: value, months: 0 });
  const months = turned.from === value ? turned.months : 0;
  // While a year is being typed, it is of no use yet.
  const chosen = /^[1-9]\d{3}-/.test(value) ? new Date(value) : new Date();
  const first = dayOf(chosen.getUTCFullYear(), chosen.getUTCMonth() + months, 1);
  const start = firstWeekday(i18n.language);
  const format = (day: Date, options: Intl.DateTimeFormatOptions) =>
    dateFormatter(i18n.language, { ...options, timeZone: 'UTC' }).format(day);
  const turn = (by: number) => setTurned({ from: value, months: months + by });
  return (
    <div className={styles.month}>
      <div className={styles.head}>
        <span className={styles.name}>{format(first, { month: 'long', year: 'numeric' })}</span>
        <IconButton label={t('task.create.previousMonth')} variant="ghost" size="sm" tabIndex={-1} onClick={() => turn(-1)}>
          <ChevronLeft {...iconStroke(16)} aria-hidden />
        </IconButton>
        <IconButton label={t('task.create.nextMonth')} variant="ghost" size="sm" tabIndex={-1} onClick={() => turn(1)}>
          <ChevronRight {...iconStroke(16)} aria-hidden />
        </IconButton>
      </div>
      <div className={styles.days}>
        {weekdaysOf(start).map((day) => (
          <span key={toField(day)} className={styles.weekday} aria-hidden>
            {format(day, { weekday: 'narrow' })}
          </span>
        ))}
        {daysOf(first, start).map((day, index) =>
          day ? (
            <button
              key={toField(day)}
              type="button"
              tabIndex={-1}
              className={styles.day}
              aria-label={format(day, { dateStyle: 'full' })}
              aria-pressed={toField(day) === value}
              onClick={() => onChoose(toField(day))}
            >
              {day.getUTCDate()}
            </button>
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: a gap is known by its place
            <span key={index} />
          ),
        )}
      </div>
    </div>
  );
}

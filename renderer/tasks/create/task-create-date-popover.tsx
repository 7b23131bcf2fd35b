import { type FormEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { Input } from '../../ui/controls/field.tsx';
import { dateFormatter, toMilliseconds } from '../../ui/dates.ts';
import { formatDeadline } from '../../ui/relative-time.ts';
import { MonthDays } from './month-days.tsx';
import styles from './task-create-dialog.module.css';

const MORNING = '09:00';

/** Date and time as the fields hold them, which is how Swedish writes them. */
function toFields(moment: Date): [date: string, time: string] {
  const [date = '', time = ''] = dateFormatter('sv', { dateStyle: 'short', timeStyle: 'short' }).format(moment).split(' ');
  return [date, time];
}

function tomorrow(): Date {
  const date = new Date();
  date.setDate(date.getDate() + 1);
  return date;
}

export interface TaskCreateDatePopoverProps {
  /** Seconds. */
  value: number | undefined;
  onApply(seconds: number, label: string): void;
  onClear(): void;
  onClose(): void;
}

/** What the deadline's panel holds. */
export function TaskCreateDatePopover({ value, onApply, onClear, onClose }: TaskCreateDatePopoverProps) {
  const { t, i18n } = useTranslation();
  const [fields, setFields] = useState(() =>
    value === undefined ? ([toFields(tomorrow())[0], MORNING] as const) : toFields(new Date(toMilliseconds(value))),
  );
  const [date, time] = fields;
  const apply = (event: FormEvent) => {
    event.preventDefault();
    event.stopPropagation();
    const seconds = Math.floor(new Date(`${date}T${time || MORNING}`).getTime() / 1000);
    if (!Number.isFinite(seconds)) return;
    onApply(seconds, formatDeadline(seconds, i18n.language));
    onClose();
  };
  const clear = () => {
    onClear();
    onClose();
  };
  return (
    <form className={styles.deadline} onSubmit={apply}>
      <div className={styles.moment}>
        <Input
          type="date"
          // The field is made before it stands on the page, and would take the order of day and month from the system.
          lang={i18n.language}
          // Else the year takes six digits, and a slip of the finger makes it no date at all.
          max="9999-12-31"
          value={date}
          aria-label={t('task.create.deadline')}
          onChange={({ target }) => setFields([target.value, time])}
        />
        <Input
          type="time"
          lang={i18n.language}
          value={time}
          aria-label={t('task.create.deadlineTime')}
          onChange={({ target }) => setFields([date, target.value])}
        />
      </div>
      <MonthDays value={date} onChoose={(chosen) => setFields([chosen, time])} />
      <div className={styles.buttons}>
        {value !== undefined && <Button onClick={clear}>{t('task.create.deadlineClear')}</Button>}
        <Button type="submit" variant="primary">
          {t('task.create.deadlineApply')}
        </Button>
      </div>
    </form>
  );
}

import Calendar from 'lucide-react/icons/calendar';
import Flag from 'lucide-react/icons/flag';
import Repeat from 'lucide-react/icons/repeat';
import Trash from 'lucide-react/icons/trash-2';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { Checkbox } from '../../ui/controls/checkbox.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import { useDebouncedValue } from '../../ui/use-debounced-value.ts';
import { repeatLabel } from '../repeat-label.ts';
import type { TodoItem } from './todo-items.ts';
import styles from './todo-list.module.css';

export interface TodoRowProps {
  todo: TodoItem;
  checked: boolean;
  /** The tick is on its way. */
  pending?: boolean;
  onToggle: (todo: TodoItem, checked: boolean) => void;
  onEdit?: ((todo: TodoItem) => void) | undefined;
  onDelete?: ((todo: TodoItem) => void) | undefined;
}

/** From then on, a tick that is on its way says so. */
const SLOW_MS = 300;

/** One to-do in a line. There can be thousands, so each is drawn again only when it has changed. */
export const TodoRow = memo(function TodoRow({ todo, checked, pending = false, onToggle, onEdit, onDelete }: TodoRowProps) {
  const { t } = useTranslation();
  const { title, flagged, overdue, date, repeat } = todo;
  // The tick that was just set stays visible, unless the server takes its time.
  const isSlow = useDebouncedValue(pending, SLOW_MS) && pending;
  return (
    <Card
      as="article"
      elevation="none"
      border="none"
      background="transparent"
      hoverBackground="color-mix(in srgb, var(--zelu-foreground) 4%, transparent)"
      interactive={!pending}
      className={styles.row}
      data-moving-row
      data-done={checked || undefined}
      data-pending={pending || undefined}
      aria-disabled={pending || undefined}
      {...(onEdit && { onOpen: () => onEdit(todo), openLabel: title })}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: It only keeps what misses the small box from opening the to-do. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: The same. */}
      <span className={styles.check} onClick={(event) => event.stopPropagation()}>
        <Checkbox checked={checked} pending={isSlow} label={t('task.todo.toggle', { title })} onToggle={() => onToggle(todo, !checked)} />
      </span>
      <span className={styles.title} data-tooltip={title}>
        <span className={styles.text}>{title}</span>
        {flagged && <Flag {...iconStroke(14)} fill="currentColor" aria-hidden />}
      </span>
      {(date || repeat) && (
        <span className={styles.meta}>
          {date && (
            <span data-overdue={overdue}>
              <Calendar {...iconStroke(12)} aria-hidden />
              {date}
              {overdue && ` ${t('task.todo.overdue')}`}
            </span>
          )}
          {repeat && (
            <span>
              <Repeat {...iconStroke(14)} aria-hidden />
              <span className={styles.repeat}>{repeatLabel(repeat, t)}</span>
            </span>
          )}
        </span>
      )}
      {onDelete && (
        <IconButton
          label={t('task.todo.delete', { title })}
          variant="ghost"
          size="sm"
          className={styles.delete}
          disabled={pending}
          onClick={() => onDelete(todo)}
        >
          <Trash {...iconStroke(14)} aria-hidden />
        </IconButton>
      )}
    </Card>
  );
}, isEqual);

import CalendarClock from 'lucide-react/icons/calendar-clock';
import Check from 'lucide-react/icons/check';
import CircleCheck from 'lucide-react/icons/circle-check';
import Ellipsis from 'lucide-react/icons/ellipsis';
import Flag from 'lucide-react/icons/flag';
import Pencil from 'lucide-react/icons/pencil';
import Repeat from 'lucide-react/icons/repeat';
import Sparkle from 'lucide-react/icons/sparkle';
import SquareCheck from 'lucide-react/icons/square-check';
import Trash from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cleanText, firstText, type JsonRecord } from '../../common/loose-values.ts';
import { MAX_TODO_ROWS } from '../../common/todo-card.ts';
import type { CardContext } from '../content/cards/card-context.ts';
import { timestampLabel } from '../content/cards/typed/typed-card.tsx';
import { Button } from '../ui/controls/button.tsx';
import { Checkbox } from '../ui/controls/checkbox.tsx';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { type ActionCommand, ActionMenu } from '../ui/menus/action-menu.tsx';
import { useTodoOptimisticFlag } from './optimistic-flag.ts';
import { repeatLabel } from './repeat-label.ts';
import styles from './todo-list.module.css';
import { waitingTaskOf } from './waiting-task.ts';

const titleOf = (todo: JsonRecord) => firstText(todo, ['content', 'title', 'headline']);

/** Those that say what is to be done. */
export const withTitle = (todos: readonly JsonRecord[]): JsonRecord[] => todos.filter(titleOf);

/** A key for each; to-dos without an id are told apart by their titles, and equal ones by their order. */
function keyed(todos: readonly JsonRecord[]): [key: string, todo: JsonRecord][] {
  const seen = new Map<string, number>();
  return todos.map((todo) => {
    const key = cleanText(todo.id_str) || `todo:${titleOf(todo)}`;
    const count = seen.get(key) ?? 0;
    seen.set(key, count + 1);
    return [count === 0 ? key : `${key}#${count}`, todo];
  });
}

export interface TodoListProps {
  todos: readonly JsonRecord[];
  ctx: CardContext;
  busy?: boolean | undefined;
  emptyText?: string;
}

/** To-dos that the user can work on where they stand. */
export function TodoList({ todos, ctx, busy = false, emptyText }: TodoListProps) {
  const { t } = useTranslation();
  const shown = withTitle(todos).slice(0, MAX_TODO_ROWS);
  return (
    <>
      <ul className={styles.list}>
        {keyed(shown).map(([key, todo]) => (
          <TodoCardRow key={key} todo={todo} ctx={ctx} busy={busy} />
        ))}
      </ul>
      <p className={styles.empty}>{emptyText ?? t('task.empty.noTodos')}</p>
    </>
  );
}

export function TodoCardRow({ todo, ctx, busy }: { todo: JsonRecord; ctx: CardContext; busy: boolean }) {
  const { t } = useTranslation();
  const { onPromoteTodo, onToggleTodo, onFlagTodo, onDeleteTodo, onEditTodo, onNavigate } = ctx;
  const [isCompleted, applyCompleted] = useTodoOptimisticFlag(todo.completed === true);
  const [isFlagged, applyFlagged] = useTodoOptimisticFlag(todo.flagged === true);
  const [isPromoted, applyPromoted] = useTodoOptimisticFlag(todo.stage !== 'suggestion');
  const [isDeleted, applyDeleted] = useTodoOptimisticFlag(false);
  const [wasSuggested, setWasSuggested] = useState(!isPromoted);
  if (isDeleted) return null;

  const id = cleanText(todo.id_str);
  const title = titleOf(todo) || t('task.todo.untitled');
  const deadline = timestampLabel(ctx, todo.deadline_at);
  const recurrence = cleanText(todo.recurrence);
  const taskId = waitingTaskOf(todo);
  const toggle = onToggleTodo && (() => applyCompleted(!isCompleted, () => onToggleTodo(id, !isCompleted)));

  const commands: (ActionCommand | false | undefined)[] = [
    taskId !== undefined &&
      onNavigate && {
        key: 'task',
        label: t('task.action.viewTask'),
        icon: SquareCheck,
        onSelect: () => onNavigate({ kind: 'task', id: taskId }),
      },
    taskId === undefined &&
      onEditTodo && {
        key: 'edit',
        label: t('chat.card.todo.edit'),
        icon: Pencil,
        onSelect: () =>
          onEditTodo({
            id,
            content: title,
            flagged: isFlagged,
            deadlineAt: Number.isFinite(todo.deadline_at) ? Number(todo.deadline_at) : undefined,
            deadlineLabel: deadline || undefined,
            recurrence: recurrence || undefined,
          }),
      },
    onFlagTodo && {
      key: 'flag',
      label: t(isFlagged ? 'chat.card.todo.unflag' : 'chat.card.todo.flag'),
      icon: Flag,
      onSelect: () => applyFlagged(!isFlagged, () => onFlagTodo(id, !isFlagged)),
    },
    toggle && {
      key: 'complete',
      label: t(isCompleted ? 'chat.card.todo.incomplete' : 'chat.card.todo.complete'),
      icon: CircleCheck,
      onSelect: toggle,
    },
    onDeleteTodo && {
      key: 'delete',
      label: t('chat.card.todo.delete'),
      icon: Trash,
      tone: 'danger',
      onSelect: () => applyDeleted(true, () => onDeleteTodo(id)),
    },
  ];
  const items = isPromoted && id ? commands.filter((command) => typeof command === 'object') : [];
  return (
    <li className={styles.row} data-completed={isCompleted || undefined} data-suggested={!isPromoted || undefined}>
      <span className={styles.mark}>
        {!isPromoted ? (
          <Sparkle {...iconStroke(16)} aria-hidden />
        ) : id && toggle ? (
          <Checkbox checked={isCompleted} label={title} onToggle={toggle} />
        ) : (
          <span className={styles.staticMark}>{isCompleted && <Check {...iconStroke(12)} aria-hidden />}</span>
        )}
      </span>
      <div className={styles.body}>
        <span className={styles.title}>
          {title}
          {isPromoted && isFlagged && <Flag {...iconStroke(12)} fill="currentColor" className={styles.flag} aria-hidden />}
        </span>
        {(deadline || recurrence) && (
          <span className={styles.chips}>
            {deadline && (
              <span className={styles.chip} data-overdue={todo.overdue === true || undefined}>
                <CalendarClock {...iconStroke(12)} aria-hidden />
                {deadline}
              </span>
            )}
            {recurrence && (
              <span className={styles.chip}>
                <Repeat {...iconStroke(12)} aria-hidden />
                <span className={styles.recurrence}>{repeatLabel(recurrence, t)}</span>
              </span>
            )}
          </span>
        )}
      </div>
      {!isPromoted && !isCompleted && id && onPromoteTodo && (
        <Button
          size="compact"
          tone="accent-soft"
          className={styles.add}
          disabled={busy}
          onClick={() => applyPromoted(true, () => onPromoteTodo(id))}
        >
          {t('chat.card.todo.add')}
        </Button>
      )}
      {isPromoted && wasSuggested && (
        <Button size="compact" tone="accent-soft" className={styles.added} inert aria-hidden onAnimationEnd={() => setWasSuggested(false)}>
          {t('chat.card.todo.add')}
        </Button>
      )}
      {items.length > 0 && (
        <ActionMenu
          trigger={
            <IconButton label={t('common.moreActions')} variant="ghost" size="sm" className={styles.more}>
              <Ellipsis {...iconStroke(16)} aria-hidden />
            </IconButton>
          }
          items={items}
        />
      )}
    </li>
  );
}

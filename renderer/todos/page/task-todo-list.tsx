/*
 * Draws the groups that have to-dos, each with a header that closes it and, where it is sortable,
 * a button that reverses it. The view hook holds which groups are closed or reversed, and the
 * caller passes its result back in as a prop, so the list keeps no state of its own. Ticks and
 * busy ids come in through the controls and are looked up for each row by the id of its to-do.
 */
import ArrowDownUp from 'lucide-react/icons/arrow-down-up';
import ChevronRight from 'lucide-react/icons/chevron-right';
import { useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { MovingRows } from '../../ui/transitions/moving-rows.tsx';
import type { TodoGroups, TodoItem } from './todo-items.ts';
import styles from './todo-list.module.css';
import { TodoRow, type TodoRowProps } from './todo-row.tsx';
import type { TodoChecks } from './use-todo-checks.ts';

const GROUPS = [
  { id: 'flagged', labelKey: 'task.group.flagged', sortable: true },
  { id: 'inbox', labelKey: 'task.group.inbox', sortable: true },
  { id: 'finished', labelKey: 'task.group.finished', sortable: false },
] as const;

/**
 * Derived from GROUPS, so a group added there is accepted by the view state without a second list
 * of ids.
 */
type GroupId = (typeof GROUPS)[number]['id'];
type GroupIds = ReadonlySet<GroupId>;

/**
 * Makes an updater for a state setter. It builds a new set instead of changing the old one, since
 * React skips an update that returns the same object. Toggling inbox turns {finished} into
 * {finished, inbox}, and toggling it again gives {finished}.
 */
const withToggled = (id: GroupId) => (ids: GroupIds) => new Set(ids.has(id) ? [...ids].filter((each) => each !== id) : [...ids, id]);

/** Which groups are closed, and which stand in reversed order. */
export function useTaskTodoListView() {
  // Only the finished to-dos start closed. The state lives in memory, so a new mount begins with
  // this again.
  const [collapsedTodoGroups, setCollapsed] = useState<GroupIds>(new Set(['finished']));
  const [descendingTodoGroups, setDescending] = useState<GroupIds>(new Set());
  // State setters are stable, so the object changes only when one of the two sets does.
  return useMemo(
    () => ({
      collapsedTodoGroups,
      descendingTodoGroups,
      onToggleTodoGroup: (id: GroupId) => setCollapsed(withToggled(id)),
      onToggleTodoGroupSort: (id: GroupId) => setDescending(withToggled(id)),
    }),
    [collapsedTodoGroups, descendingTodoGroups],
  );
}

/**
 * What is left out changes the row: without onEdit it can't be opened, without onDelete it has no
 * delete button, and without onToggle a click on the box does nothing.
 */
export interface TodoListControls extends Partial<Pick<TodoRowProps, 'onToggle' | 'onEdit' | 'onDelete'>> {
  checkedById?: TodoChecks;
  busyIds?: ReadonlySet<string>;
}

export interface TaskTodoListProps {
  groups: Partial<TodoGroups>;
  view: ReturnType<typeof useTaskTodoListView>;
  controls: TodoListControls;
  emptyLabel: string;
}

/** The user's to-dos in groups that can be closed and reversed. */
export function TaskTodoList({ groups, view, controls, emptyLabel }: TaskTodoListProps) {
  // An empty or absent group loses its header too: flatMap drops the empty array and unwraps the
  // object.
  const shown = GROUPS.flatMap((group) => {
    const todos = groups[group.id] ?? [];
    return todos.length > 0 ? { ...group, todos } : [];
  });
  // Closed groups still count as shown. With nothing but finished to-dos, the user sees their
  // closed header and not the empty label.
  if (shown.length === 0) return <p className={styles.empty}>{emptyLabel}</p>;
  return (
    <MovingRows className={styles.groups} order={groups}>
      {shown.map((group) => (
        <TodoGroup key={group.id} group={group} view={view} controls={controls} />
      ))}
    </MovingRows>
  );
}

interface TodoGroupProps extends Pick<TaskTodoListProps, 'view' | 'controls'> {
  group: (typeof GROUPS)[number] & { readonly todos: readonly TodoItem[] };
}

/**
 * One function for all renders, so the default for onToggle doesn't hand the memoised rows a new
 * prop each time.
 */
const nothing = () => {};

function TodoGroup({ group: { id, labelKey, sortable, todos }, view, controls }: TodoGroupProps) {
  const { t } = useTranslation();
  const labelId = useId();
  const { checkedById, busyIds, onToggle = nothing, onEdit, onDelete } = controls;
  const label = t(labelKey);
  const isOpen = !view.collapsedTodoGroups.has(id);
  // Reversing happens on a copy at render time, so the order in groups stays as mapTodos made it.
  const isReversed = sortable && view.descendingTodoGroups.has(id);
  return (
    <section aria-labelledby={labelId}>
      <header className={styles.header} data-moving-row>
        <button type="button" id={labelId} className={styles.toggle} aria-expanded={isOpen} onClick={() => view.onToggleTodoGroup(id)}>
          <ChevronRight {...iconStroke(14)} aria-hidden />
          {label}
        </button>
        {sortable && (
          <IconButton
            label={t('task.group.sort', { group: label })}
            variant="ghost"
            size="sm"
            aria-pressed={isReversed}
            onClick={() => view.onToggleTodoGroupSort(id)}
          >
            <ArrowDownUp {...iconStroke(14)} aria-hidden />
          </IconButton>
        )}
      </header>
      {isOpen && (
        // biome-ignore lint/a11y/useSemanticElements: A fieldset is for a form.
        <div role="group" aria-labelledby={labelId} className={styles.rows}>
          {(isReversed ? todos.toReversed() : todos).map((todo) => (
            <TodoRow
              key={todo.id}
              todo={todo}
              checked={checkedById?.get(todo.id) ?? todo.done === true}
              pending={busyIds?.has(todo.id) ?? false}
              onToggle={onToggle}
              onEdit={onEdit}
              onDelete={onDelete}
            />
          ))}
        </div>
      )}
    </section>
  );
}

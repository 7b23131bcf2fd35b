import { array, type InferOutput, maxLength, nullish, object, optional, picklist, pipe, unknown } from 'valibot';
import { createLogger } from '../../common/logger.ts';
import { MAX_TODO_ROWS, todoCardData } from '../../common/todo-card.ts';
import type { ServiceContext } from '../context.ts';
import { optionalBoolean, optionalInteger, optionalMoment, optionalText, requiredText } from '../input.ts';
import type { TodoChange, Todos } from './todos.ts';

const logger = createLogger('service');

/**
 * Missing and `null` both end as `undefined`, which lists the to-dos of either stage.
 */
const stage = nullish(picklist(['suggestion', 'formal'], '"%s" is no stage'), () => undefined);

const ListRequest = object({ limit: optionalInteger, offset: optionalInteger, sort: optionalText, stage });

const NewTodo = object({
  content: requiredText,
  todo_type: optionalText,
  flagged: optionalBoolean,
  deadline_at: optionalMoment,
  recurrence: optionalText,
  stage,
});

/**
 * `content` may be left out, but when it is there it has to pass `requiredText`. The two `clear_`
 * fields let any value through, since `toChange` heeds nothing but a literal `true`.
 */
const Edit = object({
  id_str: requiredText,
  content: optional(requiredText),
  flagged: optionalBoolean,
  completed: optionalBoolean,
  deadline_at: optionalMoment,
  clear_deadline: optional(unknown()),
  recurrence: optionalText,
  clear_recurrence: optional(unknown()),
});

/**
 * A request with more ids than that is refused as a whole, not cut short.
 */
const CardRequest = object({ todo_id_strs: pipe(array(requiredText), maxLength(MAX_TODO_ROWS, '"%s" are too many')) });

/**
 * `false` becomes 0 and stays a change; `undefined` stays `undefined`, so that `toChange` can drop
 * it.
 */
const flag = (value: boolean | undefined) => (value === undefined ? undefined : Number(value));

/** Only what the request names; `undefined` must not overwrite anything. */
function toChange({
  content,
  flagged,
  completed,
  deadline_at,
  clear_deadline,
  recurrence,
  clear_recurrence,
}: InferOutput<typeof Edit>): TodoChange {
  // Clearing wins over a new value in the same request: `clear_deadline: true` with `deadline_at:
  // 1000` gives `null`.
  const change: TodoChange = {
    content,
    flagged: flag(flagged),
    completed: flag(completed),
    deadline_at: clear_deadline === true ? null : deadline_at,
    recurrence: clear_recurrence === true ? '' : recurrence,
  };
  // `null`, 0 and '' have to survive here, as they clear or unset something. A body with just
  // `completed: false` becomes `{ completed: 0 }`.
  return Object.fromEntries(Object.entries(change).filter(([, value]) => value !== undefined));
}

const MAX_PAGE = 500;
const REMINDER_CHECK_MS = 1000;
/** After a failure, such as that of a full disk. */
const REMINDER_PAUSE_MS = 60_000;

/** Looks at the clock instead of waiting for a deadline: the computer may sleep, and its clock may be set. */
function keepReminding(todos: Todos): void {
  let pause = REMINDER_CHECK_MS;
  // An error that got out of here would skip the `setTimeout` below, and no reminder would be
  // looked for again.
  try {
    todos.remind();
  } catch (failure) {
    logger.error('Reminders could not be sent:', failure);
    pause = REMINDER_PAUSE_MS;
  }
  // Set after `remind` has returned or thrown, so that the pause counts from the end of a round.
  setTimeout(() => keepReminding(todos), pause);
}

export function todos({ todos, agent }: ServiceContext): void {
  // The first look happens right away, before the routes exist; should it throw, they are still
  // registered.
  keepReminding(todos);
  // Page bounds are clamped, not refused: a limit of 2000 becomes 500, and one of -5 becomes 0. A
  // `sort` other than "created" falls back to the order by deadline.
  agent
    .on('POST /agent/todo-list', ListRequest, ({ account, body: { limit = 100, offset = 0, sort, stage } }) => ({
      todo_list: todos.list(account, {
        limit: Math.min(MAX_PAGE, Math.max(0, limit)),
        offset: Math.max(0, offset),
        order: sort === 'created' ? sort : 'deadline',
        stage,
      }),
    }))
    .on('POST /agent/todo-detail', object({ id_str: requiredText }), ({ account, body }) => todos.find(account, body.id_str))
    .on('POST /agent/todo-card-data', CardRequest, ({ account, body }) => todoCardData(todos.some(account, body.todo_id_strs)))
    .on('POST /agent/todo-create', NewTodo, ({ account, body }) =>
      todos.create(account, {
        content: body.content,
        type: body.todo_type,
        flagged: flag(body.flagged),
        deadline_at: body.deadline_at,
        recurrence: body.recurrence,
        stage: body.stage,
      }),
    )
    .on('POST /agent/todo-update', Edit, ({ account, body }) => todos.update(account, body.id_str, toChange(body)))
    .on('POST /agent/todo-promote', object({ id_str: requiredText }), ({ account, body }) => todos.promote(account, body.id_str))
    .on('POST /agent/todo-delete', object({ id_str: requiredText }), ({ account, body }) => todos.delete(account, body.id_str));
}

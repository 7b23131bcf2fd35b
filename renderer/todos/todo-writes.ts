import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import type { Todo } from '../../common/server/api/tasks.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import type { CardContext } from '../content/cards/card-context.ts';
import { AccountStore } from '../store.ts';

/** What the user does to a to-do on a card. Several cards and pages can show the same one, so the order is kept for all of them. */

export interface TodoWriteHandlers {
  onError(failure: unknown): void;
  /** `todo` as the service has answered it; none when it was deleted. `isNewest` turns false with the next change to it. */
  onCommitted(id: string, todo: Todo | undefined, isNewest: () => boolean): unknown;
}

const queues = new SerialQueues<string>();
/** The last change to each to-do that the user has asked for. */
const newestWrites = new AccountStore<ReadonlyMap<string, symbol>>(new Map());

/** Sends a change when the earlier ones to the same to-do are answered. Answers whether it was accepted. */
export function writeTodo(id: string, send: () => Promise<Todo | null>, { onError, onCommitted }: TodoWriteHandlers): Promise<boolean> {
  const own = Symbol(id);
  const { isCurrent } = newestWrites;
  newestWrites.set(new Map(newestWrites.getSnapshot()).set(id, own));
  return queues.run(id, async () => {
    // What an earlier user has asked for is neither sent in the name of this one nor told to them.
    if (!isCurrent()) return false;
    try {
      const todo = await send();
      if (isCurrent()) onCommitted(id, todo ?? undefined, () => newestWrites.getSnapshot().get(id) === own);
      return true;
    } catch (failure) {
      if (isCurrent()) onError(failure);
      return false;
    }
  });
}

type TodoActions = Required<Pick<CardContext, 'onPromoteTodo' | 'onToggleTodo' | 'onFlagTodo' | 'onDeleteTodo'>>;

/** `onPromoted` hears first of a suggestion that the user has taken over. */
export function createTodoCardActions({
  onPromoted,
  ...handlers
}: TodoWriteHandlers & { readonly onPromoted?: (id: string) => void }): TodoActions {
  const promote = async (id: string) => {
    const todo = await zeluServerSdk.tasks.promoteTodo(id);
    onPromoted?.(id);
    return todo;
  };
  return {
    onPromoteTodo: (id) => writeTodo(id, () => promote(id), handlers),
    onToggleTodo: (id, completed) => writeTodo(id, () => zeluServerSdk.tasks.updateTodo({ id_str: id, completed }), handlers),
    onFlagTodo: (id, flagged) => writeTodo(id, () => zeluServerSdk.tasks.updateTodo({ id_str: id, flagged }), handlers),
    onDeleteTodo: (id) => writeTodo(id, () => zeluServerSdk.tasks.deleteTodo(id), handlers),
  };
}

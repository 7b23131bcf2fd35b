import type { Todo } from '../../common/server/api/tasks.ts';
import { getZeluQueryOperationKey } from '../../common/server/operations.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { type TodoCardData, todoCardData } from '../../common/todo-card.ts';
import { queryCache } from '../server/query-cache.ts';
import { type QueryKey, serializeKey } from '../server/query-keys.ts';
import { revalidateUntilApplied } from '../server/revalidation.ts';

/** Keeps the to-do cards of the page at what was last written, without waiting for the service to tell it. */

/** What a card asks for: the ids alone, or in a request. */
type CardRequest = readonly string[] | { readonly todo_id_strs?: readonly string[] };

function shows(id: string, [, operation, [request]]: QueryKey): boolean {
  if (operation !== getZeluQueryOperationKey(zeluServerSdk.tasks.todoCardData)) return false;
  const asked = request as CardRequest;
  return ('todo_id_strs' in asked ? asked.todo_id_strs : (asked as readonly string[]))?.includes(id) ?? false;
}

/** What the user can change of a to-do. */
const WRITTEN = ['content', 'completed', 'flagged', 'stage', 'deadline_at', 'recurrence'] as const;

/**
 * Shows a to-do in all cards as the service has answered it, or takes a deleted one out of them. Then reads the cards
 * until the service agrees, or until `isNewest` says that the user has changed the to-do again.
 */
async function commit(id: string, todo: Todo | undefined, isNewest: () => boolean): Promise<void> {
  const patch = () =>
    queryCache.patch(
      (key) => shows(id, key),
      (data) => {
        const { todos } = (data as TodoCardData).shell;
        return todoCardData(todos.flatMap((row) => (row.id_str === id ? (todo ?? []) : row)));
      },
    );
  const isApplied = ({ shell: { todos } }: TodoCardData) => {
    const row = todos.find(({ id_str }) => id_str === id);
    // Somebody else may have changed it since.
    return !row || (todo !== undefined && (row.updated_at > todo.updated_at || WRITTEN.every((field) => row[field] === todo[field])));
  };
  const cards = patch();
  const read = async (key: QueryKey) => {
    const fetch = () => zeluServerSdk.tasks.todoCardData(key[2][0] as CardRequest);
    return (await queryCache.read(serializeKey(key), fetch)) as TodoCardData;
  };
  const isSettled = await revalidateUntilApplied(
    async () => (isNewest() ? Promise.all(cards.map(read)) : []),
    (answers) => answers.every(isApplied),
  );
  if (!isSettled && isNewest()) patch();
}

/** What the writes of a page call once they are answered. */
export const useTodoCardCache = () => commit;
